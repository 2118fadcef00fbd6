import type { Id } from '@/contract/core.ts'
import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isReminding, remindsHere } from '@/domain/remindPhone.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $find } from '../backend/http.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { localStore } from '../state/storage.ts'
import type { PlanByOther } from '../state/storage.ts'
import { sureToday } from '../time/serverClock.ts'
import { accountId } from '../user/loginState.ts'

/**
 * Somebody else had made a plan for this phone's user, and has deleted it, or is no longer linked with him: what he goes by
 * must not fall silent without a word, whether his phone reminded him or the server.
 */

const known = () => localStore.readJson('plansByOthers') ?? []
const isAmong = (list: readonly { id?: Id }[], plan: { id?: Id }) => list.some(({ id }) => sameId(id, plan.id))

/** They are deleted by now: the user is still to be told. */
export function noteEnded(gone: readonly { id?: Id }[]): void {
  if (!gone.length) return
  localStore.writeJson(
    'plansByOthers',
    known().map((plan) => (isAmong(gone, plan) ? { ...plan, isGone: true } : plan)),
  )
}

/** The user has ended them on this phone. */
export function knowOfEnd(ended: readonly { id?: Id }[]): void {
  const left = known().filter((plan) => plan.isGone || !isAmong(ended, plan))
  if (left.length < known().length) localStore.writeJson('plansByOthers', left)
}

/** Called with every reminder that the account sees. Where a word would disturb, it waits for the next time. */
export async function tellEnded(reminds: readonly Remind[]): Promise<void> {
  const account = accountId()
  const today = sureToday()
  const isMissing = (plan: PlanByOther) => !isAmong(reminds, plan)
  // A list may lack a record by mistake: the backend has the last word on each.
  const missing = known().filter((plan) => !plan.isGone && isMissing(plan))
  const found = await Promise.all(
    missing.map(({ id }) => $find('/remind/findRemind', { remindId: id }, { isUnseen: true })),
  )
  if (!sameId(account, accountId())) return
  noteEnded(missing.filter((_, at) => found[at] === null))
  // A list may leave out what was ended.
  knowOfEnd(missing.filter((_, at) => found[at] && !isReminding(found[at], today)))

  const running = reminds.filter((remind) => isReminding(remind, today) && remindsHere(remind, account))
  const isReplaced = ({ medicineName }: PlanByOther) => running.some((remind) => remind.medicineName === medicineName)
  const ended = known().filter((plan) => isMissing(plan) && isReminding(plan, today) && !isReplaced(plan))
  const byOthers = running.filter(({ createBy }) => createBy && !sameId(createBy, account))
  localStore.writeJson('plansByOthers', [
    ...byOthers.map(({ id, medicineName, remindTimeEnd }) => ({ id, medicineName, remindTimeEnd })),
    ...ended,
  ])
  const names = new Set(ended.flatMap(({ medicineName, isGone }) => (isGone ? escapeHtml(medicineName) : [])))
  if (!names.size) return
  const isRead = await $modalOverlay.askInPassing({
    title: '有用药提醒停止了',
    // Their maker may be a stranger, who had called himself something else.
    message: `他人为你添加的提醒已被删除，或不再与你共享。这台手机不会再提醒：<br><b>${[...names].join('、')}</b><br>如果确实还要服用，请重新添加。`,
    confirmButtonText: '知道了',
    showCancelButton: false,
    isUnhurried: true,
  })
  if (isRead)
    localStore.writeJson(
      'plansByOthers',
      known().filter(({ isGone }) => !isGone),
    )
}
