/*
 * Runs the reminder checkup against a sandbox phone and a test backend and compares three things:
 * what the screen says, what the phone holds and what the record stores. A reminder is set up so
 * that phone and record agree, then one side is damaged, the check is run and the repair
 * confirmed. The pattern behind the cases is that ids in localhostId mean the phone is to ring,
 * while an empty field leaves the reminder to the server, even with remindWay still "3". Failures
 * are prepared just before the step that should meet them.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { answerNext, failNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
const hides = (text: string | RegExp) => expect.element(page.getByText(text)).not.toBeInTheDocument()
const confirm = () => page.getByRole('dialog').getByRole('button', { name: '确认' }).click()

/** A reminder that the phone itself reminds of, twice a day. */
async function addLocal(phone: SandboxPhone, changes: object = {}): Promise<Remind> {
  // The phone gets its two reminders first, because the record needs their ids. Changes to the
  // record don't undo this, so a test with other ids has to empty the phone itself.
  const ids = ['08:00', '20:00'].map((time) => phone.leaveReminder('华法林:1片', time)).join()
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  const body = {
    medicineName: '华法林',
    takeTime: '08:00;20:00',
    dose: '1',
    unit: '片',
    takeUser,
    remindTime: '2025-01-06',
    remindWay: '3',
    localhostId: ids,
  }
  return (await $post('/remind/addRemind', { ...body, ...changes })).data.data!
}
const stored = async ({ id }: Remind) => (await $get('/remind/findRemind', { remindId: id })).data!
const idsIn = (phone: SandboxPhone) => phone.reminders.map(({ id }) => id).join()

async function runCheck(): Promise<void> {
  // The button is named 开始检查 before the first run and 重新检查 later. The run counts as over once it
  // has the second name and can be pressed.
  await button(/(开始|重新)检查/).click()
  await expect.element(button('重新检查')).toBeEnabled()
}

test.each<ShellName>(['IOS', 'HOM', 'OpenHarmony'])(
  'on %s what the phone has lost is found and registered again',
  async (shell) => {
    const phone = hostedBy(shell)
    await signInRegistered()
    const remind = await addLocal(phone)
    const [first, second] = phone.reminders.map(({ id }) => id)
    // One of two is gone, hence 2 expected, 1 registered and 1 missing.
    phone.loseReminders([second!])
    await openScreen('/reminderCheckup')
    await runCheck()
    await shows('应有 2 条本地提醒，实际只注册了 1 条，缺失 1 条')

    await button(/一键修复/).click()
    await confirm()
    await shows('修复完成，已重新注册全部提醒')
    await shows('应有 2 条本地提醒，已全部登记。走服务器推送的不在这次检查里')
    expect(phone.reminders).toHaveLength(2)
    // The reminder that was still there is replaced as well: the repair registers the whole
    // medicine anew instead of adding what is missing.
    expect(idsIn(phone)).not.toContain(first)
    // The record must name just the new ids, in the phone's order, or the next check would find a
    // difference again.
    expect((await stored(remind)).localhostId).toBe(idsIn(phone))
  },
)

test('a plan that still runs is in order on a phone whose date is a month ahead', async () => {
  const phone = hostedBy('IOS')
  await signInRegistered()
  const present = new Date()
  // The plan ends 10 days from the real date. By the phone's clock, 31 days ahead, it would have
  // been over for 21 days, so the check must not go by that clock.
  await addLocal(phone, { remindTimeEnd: addDays(dayOfDate(present), 10) })
  setClock(new Date(present.getTime() + 31 * 86_400_000))
  await openScreen('/reminderCheckup')
  await runCheck()
  await shows('共 1 条提醒，数据正常')
})

test('a repair that the backend refuses changes nothing, and one that the phone can’t do leaves the reminder to the server', async () => {
  const phone = hostedBy('HOM')
  await signInRegistered()
  const remind = await addLocal(phone)
  phone.loseReminders(['-', phone.reminders[0]!.id])
  const left = idsIn(phone)
  await openScreen('/reminderCheckup')
  await runCheck()
  // This answer is for the next request alone; the second repair gets through to the backend.
  await failNext('/remind/updateRemindWay', { code: 1005 })
  await button(/一键修复/).click()
  await confirm()
  await shows('修复失败，请稍后重试')
  // After the refusal both sides are as before: the phone keeps its remaining reminder and the
  // record its old ids.
  expect(idsIn(phone)).toBe(left)
  expect((await stored(remind)).localhostId).toBe(remind.localhostId)

  await expect.element(button(/一键修复/)).toBeEnabled()
  // Now the backend agrees but the phone can't register. The ids are cleared and the remaining
  // reminder is removed too, otherwise phone and server would both remind.
  phone.answers('addLocalReminder', 'error')
  await button(/一键修复/).click()
  await confirm()
  await shows('应用提醒最多只能创建30条，1种药已改由服务器推送')
  expect(await stored(remind)).toMatchObject({ localhostId: '', remindWay: '3' })
  expect(idsIn(phone)).toBe('')
})

test('every reason why nothing rings is named, and none is made up', async () => {
  const phone = hostedBy('HOM')
  await signInVisitor({ family: ['reminds', 'water'] })
  phone.set({ notifications: 'denied', calendarAllowed: false })
  phone.answers('queryLocalReminders', 'error')
  await openScreen('/reminderCheckup')
  await failNext('/push/getSwitchInfo', { status: 500 })
  // Without the list of reminders three of the items can't be judged. They have to say so instead
  // of reporting that things are in order.
  await failNext('/remind/getRemindList1', { status: 500 })
  await runCheck()
  await shows('通知权限未开启，提醒会全部静默，请先开启')
  await shows('暂时查不到推送开关状态')
  await expect.element(page.getByText('暂时读不到提醒数据，请检查网络后重新检查')).toHaveLength(3)
  await shows('没有日历权限，开启「日历提醒」的提醒会失败')
  await button('去开启').click()
  expect(phone.actions.at(-1)!.operation).toBe('jumpPermissionSettings')
  phone.set({ notifications: 'granted' })
  // Stands for the return from the system settings: the permission is read again without another
  // check being started.
  document.dispatchEvent(new Event('visibilitychange'))
  await shows('通知权限已开启')

  // In these answers 1 means switched off, as text or as number. The reminder of the remaining
  // stock is therefore named as off, and the one about expiry, with 0, is not mentioned.
  await answerNext('/push/getSwitchInfo', {
    remindOneSwitch: '1',
    remindTwoSwitch: '1',
    medicineCountSwitch: 1,
    medicineExpirationSwitch: 0,
  })
  await runCheck()
  await shows('推送提醒已被关闭，所有用药提醒都会静默；另外余量提醒也已关闭')
  // The query of the phone's reminders still fails from above, so the registration stays undecided
  // rather than wrong.
  await shows('暂时查不到手机上已登记的提醒，这次不能判断本地提醒缺不缺')
})

test('ids of another phone keep the server silent until they are cleared', async () => {
  const phone = hostedBy('Android')
  phone.set({ device: { brand: 'samsung', model: 'SM-S9210' } })
  await signInRegistered()
  const remind = await addLocal(phone, { localhostId: '77,78' })
  // This plan has ended. Its id is a leftover too, but silences nothing any more, so the count
  // below is 1 and not 2.
  await addLocal(phone, { medicineName: '吃完的药', localhostId: '79', remindTimeEnd: '2025-02-06' })
  // addLocal() also put reminders into the phone, though the records name other ids. They have to
  // go.
  phone.loseReminders()
  await openScreen('/reminderCheckup')
  await runCheck()
  await shows(/这台是三星手机/)
  await hides('本地提醒注册')
  await shows('1 条还留着别的手机上的本地编号。安卓收不到本地提醒，服务器也不会推')
  await button('怎么看').click()
  await shows('不受限制/允许后台运行')
  await button(/改为推送/).click()
  await confirm()
  await shows('没有挡住推送的残留编号')
  // Clearing the ids is enough to hand the reminder over; the way itself is not rewritten.
  expect(await stored(remind)).toMatchObject({ localhostId: '', remindWay: '3' })
})

test('one medicine is diagnosed, repaired, and found again after its editor', async () => {
  const phone = hostedBy('IOS')
  await signInRegistered()
  await addLocal(phone)
  // A record without ids that isn't meant to ring must not be called defective.
  await addLocal(phone, { medicineName: '只记录的药', isRecord: 1, localhostId: '' })
  phone.loseReminders()
  await openScreen('/reminderCheckup')
  await page.getByRole('tab', { name: '查某个药' }).click()
  // One character of the name is enough for the search.
  await page.getByPlaceholder('搜索药名').fill('只')
  await hides('华法林')
  await button(/只记录的药/).click()
  await shows('仅记录模式：只记录不提醒，不会发送任何通知')
  await button('只记录的药').click()
  await page.getByPlaceholder('搜索药名').fill('')

  await button(/华法林.*08:00 等2次.*异常/).click()
  await shows('登记缺失：2 条时间中 2 条未登记')
  await button('修复这条提醒').click()
  await confirm()
  await shows('已全部登记进系统（2 条）')
  expect(phone.reminders).toHaveLength(2)

  await button('编辑提醒').click()
  await expect.poll(() => router.currentRoute.value.path).toBe('/editReminder')
  // Coming back from the editor has to lead to the same medicine with its diagnosis, not to the
  // list.
  router.back()
  await shows('已全部登记进系统（2 条）')
})

test('a medicine that was left to the server no longer counts as silent, also without a full check', async () => {
  const phone = hostedBy('Android')
  await signInRegistered()
  const remind = await addLocal(phone)
  // No check is run here. The single diagnosis must fetch what it needs and refresh itself after
  // the repair.
  await openScreen('/reminderCheckup')
  await page.getByRole('tab', { name: '查某个药' }).click()
  await button(/华法林/).click()
  await shows(/服务器也不会推/)
  await button('改为推送').click()
  await confirm()
  await hides(/服务器也不会推/)
  await expect.element(button('改为推送')).not.toBeInTheDocument()
  expect((await stored(remind)).localhostId).toBe('')
})
