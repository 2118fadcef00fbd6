import type { PushSwitchInfo } from '@/contract/push.ts'
import type { Holder } from '@/domain/heldEntries.ts'
import { $read } from '../backend/http.ts'
import { heldFor } from './entryNotes.ts'

/** Whether the phone's own reminders may ring, by the notification switches of its user. */

const rows = ['remindOneSwitch', 'remindTwoSwitch', 'medicineCountSwitch', 'medicineExpirationSwitch'] as const

export interface Ringing {
  mayRing: (holder: Holder) => boolean
  /** false: the server reminds of nothing that the phone doesn't take */
  isPushed: boolean
}

export const allRing: Ringing = { mayRing: () => true, isPushed: true }

/**
 * Whoever switches the reminding of medicines off means the phone's own reminders too: they wait until it is on again. Whoever
 * switches everything off means what is sent to him: the phone makes no new ones, and keeps those that it holds, also when
 * he switches something else on again. Undefined: nobody knows.
 */
export async function readRinging(): Promise<Ringing | undefined> {
  const stored = await $read('/push/getSwitchInfo', {}, { isUnseen: true })
  if (stored === undefined) return undefined
  const isOff = (name: keyof PushSwitchInfo) => String(stored?.[name]) === '1'
  if (!isOff('remindOneSwitch')) return allRing
  // Who has never used WeChat's notices has switched them off with all the rest.
  const wasAllOff = isOff('wxMessageSwitch') || rows.every(isOff)
  return { mayRing: (holder) => wasAllOff && isOwnRinging(holder), isPushed: false }
}

/** Also what the phone has lost, or not taken back. */
function isOwnRinging(holder: Holder): boolean {
  const held = heldFor(holder)
  return Boolean(held?.localhostId || held?.local)
}
