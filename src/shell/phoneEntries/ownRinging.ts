import type { PushSwitchInfo } from '@/contract/push.ts'
import type { Holder } from '@/domain/heldEntries.ts'
import { $read } from '../backend/http.ts'
import { heldFor } from './entryNotes.ts'

/** Whether the phone's own reminders may ring, by the notification switches of its user. */

const switches = [
  'remindOneSwitch',
  'remindTwoSwitch',
  'medicineCountSwitch',
  'medicineExpirationSwitch',
  'wxMessageSwitch',
] as const satisfies (keyof PushSwitchInfo)[]

/**
 * Whoever switches the reminding of medicines off means the phone's own reminders too: they wait until it is on again. Whoever
 * switches everything off means what is sent to him: the phone makes no new ones, and keeps those that it holds. Undefined:
 * nobody knows.
 */
export async function readRinging(): Promise<((holder: Holder) => boolean) | undefined> {
  const stored = await $read('/push/getSwitchInfo', {}, { isUnseen: true })
  if (stored === undefined) return undefined
  const isOff = (name: (typeof switches)[number]) => String(stored?.[name]) === '1'
  if (!isOff('remindOneSwitch')) return () => true
  return switches.every(isOff) ? (holder) => Boolean(heldFor(holder)?.localhostId) : () => false
}
