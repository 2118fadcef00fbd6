/*
 * Opens the day screen of one person in a browser and checks what it shows against the backend
 * that the test setup provides. Before each test an account is signed in and gets two members,
 * mother and father, with one medicine of two daily doses each. Tests reach the screen through
 * `queryOf`, which builds the address, and find doses through `dose`. Where an answer has to fail,
 * come late or have special content, the setup helper is called just before the request that it is
 * meant for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { TakeUser } from '@/contract/takeUser.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { readTodayPlant } from '@/shell/records/todayPlant.ts'
import { answerNext, failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { passQuestions, setClock } from '../../../tests/setup/clock.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

/**
 * Read once when the module loads. Tests that move the clock start from this day.
 */
const today = dayOfDate(new Date())
/**
 * The form that `readShownDay` parses. The value 今 makes the screen follow the present day;
 * another day carries its number, so a date ending in 07 gives 7.
 */
const timeOf = (day: string) => JSON.stringify({ formatTime: day, value: day === today ? '今' : Number(day.slice(8)) })
const dose = (name: string, time: string) =>
  page.getByRole('listitem').filter({ hasText: name }).getByRole('checkbox', { name: time })
const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()

let mother: TakeUser
let father: TakeUser
/**
 * The first dose lies just after midnight and the second shortly before the next, and the reminder
 * starts in the past, so that yesterday, today and tomorrow have both.
 */
async function addMember(nickName: string, medicineName: string): Promise<TakeUser> {
  const member = (await $post('/remind/addTakeUser', { nickName, avatar: '', userCategory: 1, id: '' })).data.data!
  await $post('/remind/addRemind', {
    medicineName,
    takeTime: '00:10;23:30',
    dose: '1',
    unit: '片',
    takeUser: member.id,
    remindTime: '2025-01-06',
  })
  return member
}
const queryOf = ({ id }: TakeUser, day = today) => ({ takeUser: String(id), userId: '', time: timeOf(day) })

// Storage is emptied before the sign-in, so that nothing which signing in may store gets lost.
beforeEach(async () => {
  passQuestions()
  localStore.clear()
  await signInRegistered()
  mother = await addMember('妈妈', '降压片')
  father = await addMember('爸爸', '鱼油')
})

test('nothing of one person shows under another, not even an answer that comes late', async () => {
  await openScreen('/patientDetails', queryOf(mother))
  await expect.element(dose('降压片', '23:30')).toBeVisible()
  await $routPush('/remindMeds')

  // The father's reading stays unanswered while the user goes back and opens the mother's day.
  const release = await holdNext('/remind/getRemindClockList')
  await $routPush({ path: '/patientDetails', query: queryOf(father) })
  await isAt('/patientDetails')
  await expect.element(page.getByText('降压片')).not.toBeInTheDocument()
  await $routPush('/remindMeds')
  await $routPush({ path: '/patientDetails', query: queryOf(mother) })
  await expect.element(dose('降压片', '23:30')).toBeVisible()
  await release()
  // An answer that is rightly ignored leaves no sign to wait for. The pause gives it time to show
  // up wrongly before the text is checked.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(document.body.textContent).not.toContain('鱼油')
  await shows('妈妈')

  // By an address that names no day the user means the person whom he has left.
  await $routPush('/remindMeds')
  await $routPush('/patientDetails')
  await expect.element(dose('降压片', '23:30')).toBeVisible()
})

test('whoever shares his own medicine has a day of his own, and a name that is not the user’s', async () => {
  // A real reminder serves as the template, so that the two made from it differ only in id,
  // medicine, person and sharing.
  const [remind] = (await $get('/remind/getRemindClockList', { clockBeginDate: today, clockEndDate: today })).data!
  const own = { ...remind!, isOneself: '1', nickName: '本人', userId: '' } as const
  await answerNext('/remind/getRemindClockList', [
    { ...own, id: 1, medicineName: '钙片', takeUser: 1 },
    { ...own, id: 2, medicineName: '华法林', takeUser: 2, isShare: '1' },
  ])
  await openScreen('/patientDetails', { takeUser: '2', userId: '', time: timeOf(today) })
  await expect.element(dose('华法林', '23:30')).toBeVisible()
  // The record says 本人, but the heading has to name somebody else, since the reminder was shared
  // with the user.
  await expect.element(page.getByRole('heading', { name: '他人', exact: true })).toBeVisible()
  await expect.element(page.getByText('钙片')).not.toBeInTheDocument()
})

test('the day goes on at midnight, and what was taken the day before is due again', async () => {
  setClock(`${today}T23:30:00`)
  await openScreen('/patientDetails', queryOf(mother))
  await dose('降压片', '23:30').click()
  await expect.element(dose('降压片', '23:30')).toBeChecked()
  setClock(`${addDays(today, 1)}T07:00:00`)
  // The number drops a leading zero: for a next day ending in 06 the pattern looks for 6日.
  await shows(new RegExp(`^今天.*${Number(addDays(today, 1).slice(8))}日`))
  await expect.element(dose('降压片', '23:30')).not.toBeChecked()
})

test('only a day on which nobody has a dose left grows a plant', async () => {
  await openScreen('/patientDetails', queryOf(mother))
  for (const time of ['00:10', '23:30']) await dose('降压片', time).click()
  // Both doses must have reached the backend first. Otherwise the plant could be lacking merely
  // because the answers are still on their way.
  await vi.waitFor(async () => {
    const { data } = await $get('/remind/getRemindList1', { clockDate: today })
    expect(data!.flatMap(({ clockList }) => clockList)).toHaveLength(2)
  })
  // The mother is done, but the father's two doses are still open.
  expect(readTodayPlant()).toBeUndefined()
  await $routPush('/remindMeds')
  await $routPush({ path: '/patientDetails', query: queryOf(father) })
  for (const time of ['00:10', '23:30']) await dose('鱼油', time).click()
  await vi.waitFor(() => expect(readTodayPlant()?.plant).toBeTruthy())
})

test('on a past day a tap takes one missed dose, and the home screen learns of a pause', async () => {
  await openScreen('/patientDetails', queryOf(mother, addDays(today, -1)))
  await page.getByRole('button', { name: /^补卡/ }).click()
  await shows('打卡成功')
  // Both doses of yesterday were missed, so exactly one checked box proves that the tap did not
  // take them all.
  expect(page.getByRole('checkbox', { checked: true }).elements()).toHaveLength(1)
  expect(isTold('reminders')).toBe(true)

  await page.getByRole('button', { name: /^降压片.*更多操作/ }).click()
  await expect.element(page.getByRole('button', { name: '查看', exact: true })).toBeVisible()
  await page.getByRole('button', { name: '暂停服用' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await shows('已暂停提醒')
  await vi.waitFor(() => expect(isTold('reminders')).toBe(true))
})

test('a day that could not be read is not an empty one, and an older state says that it is old', async () => {
  await failNext('/remind/getRemindClockList', { code: 1005 })
  await openScreen('/patientDetails', queryOf(mother))
  await shows('用药没有加载出来')
  await page.getByRole('button', { name: '重试' }).click()
  await shows('1项用药')

  await $routPush('/remindMeds')
  // This reading fails after an earlier one has succeeded: the old doses stay, together with the
  // notice that updating did not work.
  await failNext('/remind/getRemindClockList', { lost: true })
  await $routPush('/patientDetails')
  await shows(/没有更新成功/)
  await expect.element(dose('降压片', '23:30')).toBeVisible()
})

test('a remark stays in its field until it is stored, and a new reminder is for the person', async () => {
  await openScreen('/patientDetails', queryOf(mother, addDays(today, 1)))
  await page.getByRole('button', { name: '修改备注' }).click()
  const field = page.getByRole('textbox', { name: '备注' })
  await userEvent.fill(field, '72岁')
  // Only the next request is refused. The field must keep its text, so that the second click can
  // store it without typing again.
  await failNext('/remind/updateTakeUser', { code: 401, msg: '稍后再试' })
  await page.getByRole('button', { name: '保存' }).click()
  await shows('稍后再试')
  await expect.element(field).toHaveValue('72岁')
  await page.getByRole('button', { name: '保存' }).click()
  await shows('72岁')
  // The mother is expected as the second entry of the list; the first is skipped.
  const [, stored] = (await $get('/remind/takeUserList')).data!
  expect(stored).toMatchObject({ nickName: '妈妈', remark: '72岁' })

  await page.getByRole('button', { name: '添加用药提醒' }).click()
  await isAt('/addReminder')
  // The new reminder takes over the day that was shown, here tomorrow, as a plain date and not in
  // the JSON form of the day screen.
  expect(router.currentRoute.value.query).toEqual({ takeUser: String(mother.id), time: addDays(today, 1) })
})

test.each([true, false])(
  'whether a reminder can be added for somebody with an account is his to say: %s',
  async (allow) => {
    const linked = {
      ...mother,
      userId: 77,
      remindAllowList: [
        { userCategory: 1 as const, allow },
        { userCategory: 2 as const, allow: !allow },
      ],
    }
    await answerNext('/remind/takeUserList', [linked])
    await openScreen('/patientDetails', { ...queryOf(mother), userId: '77' })
    // The prompt for an empty remark shows that the record has been read. Without this wait a
    // missing button would prove nothing in the case of false.
    await shows('备注信息，如年龄，患病时间等')
    expect(page.getByRole('button', { name: '添加用药提醒' }).elements()).toHaveLength(Number(allow))
  },
)
