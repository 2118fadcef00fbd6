import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { appReminder } from '@/domain/remindPhone.ts'
import { escapeHtml } from '@/domain/text.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { localStore } from '../state/storage.ts'
import { sureToday } from '../time/serverClock.ts'
import { accountId } from '../user/loginState.ts'
import { heldFor } from './entryNotes.ts'
import type { WantedEntries } from './wantedEntries.ts'

/**
 * This phone has reminded by itself, and another one of the account has given that up: an Android phone can't do it, and lets
 * the server remind. Whoever counts on his phone in a place without a network has to know.
 */

const isAmong = (ids: readonly Id[], { id }: { id?: Id }) => ids.some((each) => sameId(each, id))

/** This phone still has its own reminders. */
export const isGivenUp = (each: WantedEntries): boolean =>
  Boolean(!each.isElsewhere && each.madeFor && !each.local && !each.localhostId && heldFor(each)?.localhostId)

/** Called before the phone gives up its own reminders. */
export function notePushed(wanted: WantedEntries[]): void {
  const ids = wanted.filter(isGivenUp).map(({ id }) => id!)
  if (ids.length) localStore.writeJson('pushedNow', [...(localStore.readJson('pushedNow') ?? []), ...ids])
}

/** Where a word would disturb, it waits for the next time. */
export async function tellPushed(reminds: readonly Remind[]): Promise<void> {
  const known = localStore.readJson('pushedNow') ?? []
  if (!known.length) return
  const phone = { shell: currentPhoneModel(), account: accountId(), today: sureToday() }
  const pushed = reminds.filter((remind) => isAmong(known, remind) && appReminder(remind, phone) === 'server')
  const ids = pushed.map(({ id }) => id)
  localStore.writeJson('pushedNow', ids)
  if (!pushed.length) return
  const names = [...new Set(pushed.map(({ medicineName }) => escapeHtml(medicineName)))].join('、')
  const isRead = await $modalOverlay.askInPassing({
    title: '本地提醒改成了推送',
    message: `你在另一台手机上也登录了这个账号。下面的提醒现在由服务器推送，<b>没有网络时不会响</b>：<br><b>${names}</b>`,
    confirmButtonText: '知道了',
    showCancelButton: false,
    isUnhurried: true,
  })
  if (isRead)
    localStore.writeJson(
      'pushedNow',
      (localStore.readJson('pushedNow') ?? []).filter((id) => !isAmong(ids, { id })),
    )
}
