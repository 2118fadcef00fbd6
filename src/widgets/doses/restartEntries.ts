import type { Remind } from '@/contract/remind.ts'
import { dayNumber, dayOf } from '@/domain/days.ts'
import { remindWaysOf } from '@/domain/remindPhone.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import type { DialogOptions } from '@/shell/popups/modalOverlay.ts'
import { isKeptOut, leaveToOthers } from '@/shell/phoneEntries/copies.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { sureToday } from '@/shell/time/serverClock.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'

const names = { calendar: '日历提醒', local: '本地提醒' }

/** Questions about several reminders come one after the other: each is about a phone that stays silent. */
let latestQuestion = Promise.resolve(false)
const ask = (question: DialogOptions) => (latestQuestion = latestQuestion.then(() => $modalOverlay.confirm(question)))

function wantsAnotherTry(medicineName: string, missing: string[]): Promise<boolean> {
  const limit = missing.includes(names.local)
    ? '<br>手机最多保存30条本地提醒（iOS为60条），满了请先删除不用的提醒。'
    : ''
  const message = `「${escapeHtml(medicineName)}」的提醒已恢复，但手机没有建立好${missing.join('和')}，<b>到点可能不会响</b>。${limit}`
  return ask({ message, confirmButtonText: '重试', cancelButtonText: '知道了' })
}

/** Its user keeps such plans out of this phone's calendar, and by nothing else does it remind. The other phone may lie at home. */
const wantsCalendar = ({ medicineName }: Remind): Promise<boolean> =>
  ask({
    message: `「${escapeHtml(medicineName)}」已恢复，但你选择过不写入这台手机的日历。<b>另一台手机打开应用后</b>，它才会再提醒。在那之前先写入这台手机吗？`,
    confirmButtonText: '写入日历',
    cancelButtonText: '不写入',
    isUnhurried: true,
  })

/** A reminder that did not run when its user set out on a journey has still to follow him; the phone rings at his times at once. */
function asTravelling(remind: Remind): Remind {
  const state = tzAdapterState.getState()
  if (!state || state.isRestoring || !tzAdapterState.isOutOfStep(remind)) return remind
  void import('@/shell/records/moveTimes.ts').then(async ({ moveTimes, endMove }) => {
    if (!(await moveTimes([remind])) && !state.isMoving) endMove()
  })
  return {
    ...remind,
    takeTime: tzAdapterState.storedTakeTimeString(tzAdapterState.getSnapshot(remind.id)!, remind.takeUser),
  }
}

const tellOver = (medicineName: string, lastDay: string): Promise<void> =>
  $modalOverlay.alert(
    `「${escapeHtml(medicineName)}」的用药时间到 ${lastDay} 为止，<b>不会再提醒</b>。如需继续服用，请编辑它的结束时间。`,
  )

/** Puts a reminder that runs again into the phone. The answers of the phone can take a while: nobody waits for it. */
export async function restartEntries(remind: Remind): Promise<void> {
  const { medicineName, remindTimeEnd } = remind
  if (dayNumber(remindTimeEnd) < dayNumber(sureToday())) return tellOver(medicineName, dayOf(remindTimeEnd))
  const running = asTravelling({ ...remind, isPause: 0, isCutOff: 0 })
  const isLeftOut =
    isKeptOut(remindEntries(running)) && (remindWaysOf(remind).includes('3') || !(await wantsCalendar(remind)))
  const wanted = remindEntries(running, isLeftOut ? { only: 'local' } : {})
  let missing: string[]
  do {
    const {
      saved,
      places: [places = {}],
    } = await replaceEntries([wanted])
    if (places.calendar === 'noPermission') ToastSuccess('暂无日历权限，请前往设置开启权限！')
    if (places.local === 'noPermission') ToastError('暂无通知权限，请前往设置开启权限！')
    const isMissing = (place: 'calendar' | 'local') =>
      saved === 'refused' ? places[place] === 'made' : ['failed', 'unanswered'].includes(places[place] ?? '')
    missing = (['calendar', 'local'] as const).filter(isMissing).map((place) => names[place])
  } while (missing.length && (await wantsAnotherTry(remind.medicineName, missing)))
  if (isLeftOut) await leaveToOthers([wanted])
}
