import { escapeHtml } from '@/domain/text.ts'
import { getCurrentUserT, isRegistered } from '../user/loginState.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { noticeOf, planMoveIn } from '../phoneEntries/accountEntries.ts'
import type { MoveIn } from '../phoneEntries/accountEntries.ts'
import { mayBeLeft } from '../phoneEntries/earlierEntries.ts'
import { tryAgain } from '../phoneEntries/follow.ts'
import { followAccount } from '../phoneEntries/followRecords.ts'
import { $routPush } from '../navigation/router.ts'
import { localStore } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'

/** The home screen does not wait longer for what only the question needs. */
const patience = 300

/** Nothing tells an application that was installed anew from a new phone, nor a calendar that two phones share. */
const question = {
  message:
    '是否同步日历到本设备?<br><b>选“继续”，这台手机到点也会提醒。</b><br>如果日历里还有以前的提醒，请先在日历里删除，以免重复。<br>只有和另一台手机共用一个日历时，才选“取消”。',
  confirmButtonText: '继续',
  otherButtonText: '取消',
  isUnhurried: true,
}

/** The login whose user has said no. */
let refusal: string | null = null

/**
 * The calendar is asked for once on this device, and after a "no" once a login. Undefined: he has sent the question away,
 * and the home screen asks him.
 */
async function mayUseCalendar({ usesCalendar }: MoveIn): Promise<boolean | undefined> {
  const token = localStore.get('token')
  if (!usesCalendar || refusal === token) return false
  // Who has kept another phone's plans out of this calendar is asked again: both may be the same one.
  if (localStore.get('isauth') === '1' && localStore.get('calendarCopies') !== 'N') return true
  const answer = await $modalOverlay.choose(question)
  if (answer === 'other') refusal = token
  // He has changed his mind about the other phone's plans.
  if (answer === 'confirm' && localStore.get('calendarCopies') === 'N') localStore.set('calendarCopies', 'Y')
  return answer && answer === 'confirm'
}

const pause = 60_000

/** Lets the phone remind as the account's last one did, and names what it can't. */
async function carryOut(
  plan: MoveIn,
  usesCalendar: boolean | undefined,
  { isRetry = false, mayLeaveEntries = false } = {},
): Promise<void> {
  const done = await plan.carryOut(usesCalendar)
  if (usesCalendar && !done.notInCalendar.length) localStore.set('isauth', '1')
  if (done.isUnread) window.setTimeout(() => void goOnMovingIn(true), pause)
  const notice = done.isUnread && isRetry ? [] : noticeOf(done)
  if (mayLeaveEntries) notice.push(mayBeLeft)
  if (notice.length) {
    await $modalOverlay.alert(notice.map(escapeHtml).join('<br>'), '提醒已换到这台手机')
    tryAgain()
  }
  if (usesCalendar === undefined) await followAccount()
}

/**
 * After each login of a registered account: opens the home screen, however slowly the phone answers. Only the question
 * about the calendar is waited for. `mayLeaveEntries`: nobody knows what the phone holds of the last account's.
 */
export async function afterLogin({ mayLeaveEntries = false } = {}): Promise<void> {
  let isAsking = false
  let opened: Promise<unknown> | undefined
  const answered = planMoveIn().then(async (plan) => {
    // A question does not outlive the screen that asked it.
    await opened
    isAsking = true
    return [plan, await mayUseCalendar(plan)] as const
  })
  const slow = new Promise((resolve) => window.setTimeout(resolve, patience)).then(() =>
    isAsking ? answered : undefined,
  )
  await Promise.race([answered, slow])
  useAppStore().changeRefreshField(true)
  opened = $routPush('/remindMeds')
  await opened
  void getCurrentUserT()
  void answered.then(([plan, usesCalendar]) => carryOut(plan, usesCalendar, { mayLeaveEntries }))
}

/** The application ended before it was done, or the reminders could not be read. */
export async function goOnMovingIn(isRetry = false): Promise<void> {
  if (!localStore.has('entriesToMake') || !isRegistered()) return
  const plan = await planMoveIn()
  await carryOut(plan, await mayUseCalendar(plan), { isRetry })
}
