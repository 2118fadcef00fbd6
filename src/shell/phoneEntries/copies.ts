import { sameId } from '@/contract/core.ts'
import type { HeldEntries, Holder } from '@/domain/heldEntries.ts'
import { accountId } from '../user/loginState.ts'
import { hasShell } from '../phone/phoneModel.ts'
import { localStore } from '../state/storage.ts'
import { emptyFor, hasIds, heldEntries, heldFor, note } from './entryNotes.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * Plans that ring here and were entered by another phone alone: a second one of the account, that of a daughter whose
 * mother has an account of her own by now, or that of somebody who has left. This phone makes its own entries. An empty
 * note says so, and whoever follows the records makes up for what is missing.
 *
 * Both phones may show the same calendar, where each dose would stand twice: into that one they go once the user agrees.
 */

/** The record names entries, and this phone has not been asked for any. `holder`: of a record that is to be reminded of. */
export const isOnlyElsewhere = (holder: Holder): boolean =>
  hasShell() && !holder.isElsewhere && hasIds(holder) && !heldFor(holder)

export const takeOver = (holder: Holder): HeldEntries => {
  const copy = { ...emptyFor(holder), isCopy: true }
  note(copy)
  return copy
}

/** What the user allows of it. */
export const asAllowed = (wanted: WantedEntries, { withoutCalendar, isCopy }: HeldEntries): WantedEntries =>
  withoutCalendar || (isCopy && localStore.get('calendarCopies') !== 'Y')
    ? { ...wanted, calendar: undefined, only: 'local' }
    : wanted

/** Those that wait for the user's answer, should they be for the calendar. */
export const copiesInWait = (): HeldEntries[] =>
  localStore.has('calendarCopies')
    ? []
    : heldEntries().filter(({ isCopy, account }) => isCopy && sameId(account, accountId()))

const question = {
  title: '同步日历',
  message:
    '有些日历提醒是在另一台手机上设置的，也写入这台手机的日历吗？<br>如果两台手机共用一个日历，<b>请选“不写入”</b>，以免重复提醒。',
  confirmButtonText: '写入日历',
  cancelButtonText: '不写入',
}

let isAsking = false

/** Asks once: the answer holds for later plans too. True when the calendar may have them from now on. */
export async function askForCopies(): Promise<boolean> {
  if (isAsking) return false
  isAsking = true
  return ask().finally(() => (isAsking = false))
}

async function ask(): Promise<boolean> {
  const account = accountId()
  const { $modalOverlay } = await import('../popups/modalOverlay.ts')
  const isWanted = await $modalOverlay.askInPassing(question)
  if (isWanted === undefined || !sameId(account, accountId())) return false
  localStore.set('calendarCopies', isWanted ? 'Y' : 'N')
  return isWanted
}
