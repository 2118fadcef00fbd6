import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { lookLater } from '../backend/findLate.ts'
import { $post } from '../backend/http.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { removeEntries } from '../phoneEntries/entries.ts'
import type { Places } from '../phoneEntries/entries.ts'
import { remindHolder } from '../phoneEntries/wantedEntries.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { createRemind, findCreated } from './remindCreation.ts'
import type { Creation } from './remindCreation.ts'

interface Attempt {
  body: RemindBody
  /** the body before it had native ids, to tell whether the user has changed anything since */
  plain: string
  since: number
  places: Places
}

const repeat =
  '还不知道上一次是否已经保存。现在再保存一次，<b>可能会有两条同样的提醒</b>：之后请在首页看一下，删除多出的一条，以免重复服药。'
/** For the case that `removeOutdated` says no. */
export const twice = '这条提醒可能有两份，请在首页删除内容较旧的一份，以免重复服药。'

/**
 * The saves of one form: its reminder is created once, also when an answer is lost. The next save looks for it before it
 * sends anything, and asks where nobody knows.
 *
 *   const attempts = remindAttempts()
 *   const { places, ...creation } = await attempts.create(path, body, isLocal)
 *   if (creation.outcome !== 'created') return tell(failureText(creation))
 *   announceRemind(creation.remind)
 *   if (!(await attempts.removeOutdated())) tell(twice)
 */
export function remindAttempts() {
  let unanswered: Attempt | undefined
  /** stored by attempts of which nobody knew, and changed since: the next success takes their place */
  const outdated: Remind[] = []
  /** saves that may not have been stored: once another one is, what the phone has made for them would ring twice */
  const unstored: Attempt[] = []

  async function create(
    path: Parameters<typeof createRemind>[0],
    body: RemindBody,
    isLocal: boolean,
  ): Promise<Creation & { places: Places }> {
    const plain = JSON.stringify(body)
    if (unanswered) {
      const earlier = unanswered
      const found = await findCreated(earlier.body, earlier.since)
      if (found.outcome === 'unknown' && !(await wantsToRepeat())) return { ...found, places: earlier.places }
      if (found.outcome !== 'unknown') unanswered = undefined
      if (found.outcome === 'created') unstored.pop()
      if (found.outcome === 'created' && earlier.plain === plain) return { ...found, places: earlier.places }
      if (found.outcome === 'created') outdated.push(found.remind)
    }
    const since = Date.now()
    const creation = await createRemind(path, body, isLocal)
    if (creation.outcome === 'unknown') {
      unanswered = { body, plain, since, places: creation.places }
      unstored.push(unanswered)
    }
    // One that was not even sent leaves the doubt about the last one.
    if (creation.outcome === 'created') {
      unanswered = undefined
      const replaced = unstored.splice(0)
      void removeEntries(replaced.map((attempt) => remindHolder({ ...attempt.body, id: undefined })))
      replaced.forEach(removeLate)
    }
    return creation
  }

  /** False: one of them is still there. */
  const removeOutdated = async (): Promise<boolean> =>
    !(await Promise.all(outdated.splice(0).map(removeReplaced))).includes(false)

  return { create, removeOutdated }
}

/** Asks whether what may be stored already is to be sent again. */
export const wantsToRepeat = (): Promise<boolean> =>
  $modalOverlay.confirm({ message: repeat, confirmButtonText: '再保存一次', cancelButtonText: '先不保存' })

/** Removes a reminder in whose place another one was created. False: it is still there. */
async function removeReplaced(remind: Remind): Promise<boolean> {
  if (isYes(remind.isAsNeed)) await returnDose(remind)
  const response = await $post('/remind/deleteRemind', { id: remind.id, isDelete: 1 }).catch(() => undefined)
  const isRemoved = isSuccess(response?.data)
  if (isRemoved) void removeEntries([remindHolder(remind)])
  return isRemoved
}

/**
 * The backend may carry out a save after the user has repeated it: a second card would have him take the medicine twice. One
 * on which he has ticked a dose by then stays.
 */
function removeLate({ body, since }: Attempt): void {
  lookLater(async () => {
    const found = await findCreated(body, since)
    if (found.outcome !== 'created' || (!isYes(body.isAsNeed) && found.remind.clockList?.length)) return
    if (await removeReplaced(found.remind)) tellScreens('reminders', 'chest')
  })
}

/** A deleted dose stays out of the stock, and this one was taken only once. */
async function returnDose({ id: remindId, remindTime, takeTime: clockTime }: Remind): Promise<void> {
  await $post('/remind/cancelClockIn', { remindId, clockDate: dayOf(remindTime), clockTime }).catch(() => {})
}

/** The backend names the column that could not take a value. */
const columns: [column: string, message: string][] = [
  ["'dose'", '剂量超出最大数值，请正确填写'],
  ["'medicine_name'", '药名超出最大数值，请正确填写'],
  ["'remark'", '备注超出最大数值，请正确填写'],
]

/** Why a reminder was not created, or that nobody knows. The form stays as it is. */
export function failureText(creation: Exclude<Creation, { outcome: 'created' }>): string {
  if (creation.outcome === 'unknown') {
    const state = creation.isAnswered ? '提醒已经提交，但暂时还查不到。' : '网络中断，还不知道提醒是否已经保存。'
    return `${state}请过几分钟再点一次保存，应用会先查看，不会重复创建。`
  }
  const words = (creation.outcome === 'refused' && creation.msg) || '没有保存成功，填写的内容都还在，请稍后重试。'
  return columns.find(([column]) => words.includes(column))?.[1] ?? words
}
