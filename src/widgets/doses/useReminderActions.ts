import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { getNowTime } from '@/domain/dates.ts'
import { $find, postInDoubt } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { removeEntries } from '@/shell/phoneEntries/entries.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { remindHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import type { DoseDay } from './doseDay.ts'
import { settleAfter } from './quietHand.ts'
import type { ActionMethod } from './reminderActions.ts'
import { restartEntries } from './restartEntries.ts'
import { tellDeletedMedicine } from './tellDeletedMedicine.ts'
import { tellLeftovers } from './tellLeftovers.ts'
import type { DoseRecords } from './useDoseRecords.ts'

const silence = (remind: Remind) => removeEntries([remindHolder(remind)], { mayRestart: true })

/** In what a screen about one reminder differs from one with a list of them. */
export interface ActionScreen {
  /** titles of the questions */
  resume: string
  pause: string
  /** said once it is ended */
  ended: string
  /** there is nothing left to show, since it was deleted or left; resolves when another screen shows */
  onGone: () => Promise<void>
}

/** Pause, end, restart, leave, delete and copy a reminder; the phone's own entries follow once the backend has agreed. */
export function useReminderActions(day: DoseDay, records: DoseRecords, onChanged: () => void, screen?: ActionScreen) {
  async function follow(remind: Remind, is: 'running' | 'silent' | 'gone'): Promise<void> {
    refreshWidgetCard()
    onChanged()
    // A notice goes with the screen over which it was opened.
    if (is === 'gone' && screen) await screen.onGone()
    else if (is === 'gone') void settleAfter(day.readAgain())
    else void day.readAgain()
    await tellLeftovers([remind], is === 'running')
  }

  /**
   * Brings a reminder into a state. Somebody else may have done so already, and its entries in the phone may be others by
   * now, so it is read first. Undefined when it could not be done.
   */
  async function bring(
    { id }: Remind,
    request: () => ReturnType<typeof postInDoubt>,
    isThere: (remind: Remind) => boolean,
  ): Promise<Remind | undefined> {
    const remind = await records.read(id)
    // Somebody else may have deleted it, or share it no longer.
    if (!remind) void day.readAgain()
    if (!remind || isThere(remind)) return remind
    const sent = await records.send([id], request, isThere)
    if (sent.isDone) return remind
    // Any other failure has been told centrally.
    if (sent.refusal !== undefined) ToastError(sent.refusal)
  }

  async function pauseReminder(card: Remind): Promise<void> {
    const isResuming = isYes(card.isPause)
    const isAgreed = isResuming
      ? $modalOverlay.confirm('确认恢复本次用药计划的提醒吗？', screen?.resume ?? '继续服用')
      : $modalOverlay.confirm(
          '暂停后将在暂停期间不再提醒您按时用药，后续可以再次启用，确认要暂停吗？',
          screen?.pause ?? '暂停服用',
        )
    if (!(await isAgreed)) return

    const toggle = () => postInDoubt('/remind/pauseToggle', { id: card.id })
    const remind = await bring(card, toggle, ({ isPause }) => isYes(isPause) !== isResuming)
    if (!remind) return
    if (!isResuming) void silence(remind)
    // Somebody else may have ended it meanwhile.
    else if (!isYes(remind.isCutOff)) void restartEntries(remind)
    ToastSuccess(isResuming ? '已恢复提醒' : '已暂停提醒')
    void follow(remind, isResuming ? 'running' : 'silent')
  }

  /** Ends a reminder, or restarts one that has ended. */
  async function clostStop(card: Remind): Promise<void> {
    const isRestart = isYes(card.isCutOff)
    const isAgreed = isRestart
      ? $modalOverlay.confirm('重启后将重新开始提醒该用药计划。确认重启？', '重启用药')
      : $modalOverlay.confirm('结束后将不再提醒该用药计划，历史记录将继续保留。确认结束？', '完成用药')
    if (!(await isAgreed)) return

    const endedAt = getNowTime(now())
    const feedback = {
      remindId: card.id,
      effectDesc: `${isRestart ? '已重启' : '已停服'},${card.id}`,
      takePeriodStart: card.createTime,
      takePeriodEnd: endedAt,
      remindTimeEnd: endedAt,
      ...(isRestart ? { recordStatus: '2' as const } : { recordStatus: '0' as const, effectStatus: '1' }),
    }
    const record = () => postInDoubt('/remindFeedback/addRemindFeedback', feedback)
    const remind = await bring(card, record, ({ isCutOff }) => isYes(isCutOff) !== isRestart)
    if (!remind) return
    if (!isRestart) void silence(remind)
    // One that was paused when it was ended is still paused.
    const ringing = isRestart && !isYes(remind.isPause) && restartEntries(remind)
    if (!isRestart && screen) ToastError(screen.ended)
    const followed = follow(remind, isRestart ? 'running' : 'silent')
    // A notice takes the place of the one before.
    if (isRestart) void Promise.all([ringing, followed]).then(() => tellDeletedMedicine(remind))
  }

  /** Takes a reminder from the account's list, by leaving or deleting it. Tells whether that was done. */
  async function remove(remind: Remind, request: () => ReturnType<typeof postInDoubt>): Promise<boolean> {
    if (!(await $modalOverlay.confirm('<p>是否确认删除该条提醒?</p><p>删除后，该条提醒全部记录将被删除</p>', '提示')))
      return false
    const isDone = await isCarriedOut(request(), async () => {
      const stored = await $find('/remind/findRemind', { remindId: remind.id }, { isUnseen: true })
      if (stored) void day.readAgain()
      // Only the backend's word counts: without a network nobody knows.
      return stored === null
    })
    if (isDone) void follow(remind, 'gone')
    return isDone
  }

  /** Leaves a reminder that others share. */
  const logoutReminder = (card: Remind) =>
    remove(card, () => postInDoubt('/remind/share/user/exit', { remindId: card.id }))

  async function deleteReminder(card: Remind): Promise<void> {
    if (await remove(card, () => postInDoubt('/remind/deleteRemind', { id: card.id, isDelete: 1 }))) void silence(card)
  }

  const open = (path: string, query: Record<string, string>) => void $routPush({ path, query })

  const methods: Partial<Record<ActionMethod, (card: Remind) => unknown>> = {
    pauseReminder,
    clostStop,
    logoutReminder,
    deleteReminder,
    copyReminder: ({ id }) => open('/addReminder', { remindId: String(id), type: 'virtualMedicine' }),
    editReminder: ({ id }) => open('/editReminder', { id: String(id) }),
    checkReminder: ({ id }) => open('/remindDetails', { id: String(id) }),
  }
  return methods
}
