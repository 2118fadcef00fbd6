/*
 * Plays whole journeys through the re-visit screens and checks that the stored visits and the
 * phone's calendar agree. A test signs in, makes or finds what it needs and then clicks as a user
 * would, while the backend is asked directly for what was really stored. Failures are arranged for
 * a path before the step that sends the request, so moving such a line changes which request it
 * hits.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { ShellName } from '@/contract/native.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { failNext, holdNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { deleteVisit } from './storeVisit.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const day = (days: number) => addDays(dayOfDate(new Date()), days)

async function newCase(): Promise<string> {
  const { data } = await $post('/case/addCase', { caseName: '儿科随访', caseTime: day(0) })
  return String(data.data!.id)
}
const visitsOf = async (caseId: string) => (await $get('/consultation/getShareConsultationList', { caseId })).data!
/** The phone holds exactly what the records name, each at its time. */
async function isInStep(phone: SandboxPhone, caseId: string) {
  const known = (await visitsOf(caseId)).filter(({ calendarId }) => calendarId)
  // Deleting a visit does not wait for the phone to drop its entry, so the calendar can lag behind
  // the records and is asked until both sets of ids agree. The order is of no interest, hence the
  // sorting.
  await vi.waitFor(() =>
    expect(phone.calendar.map(({ id }) => id).sort()).toEqual(known.map(({ calendarId }) => calendarId).sort()),
  )
  expect(phone.calendar.map(({ next }) => next).sort()).toEqual(
    known.map(({ remindTime }) => remindTime.slice(0, 16)).sort(),
  )
}

test.each<ShellName>(['Android', 'IOS', 'HOM', 'OpenHarmony'])(
  'on %s the calendar follows a re-visit that is planned, moved and deleted',
  async (shell) => {
    await signInRegistered()
    const phone = hostedBy(shell)
    const caseId = await newCase()
    await openScreen('/recheckList', { id: caseId, caseName: '儿科随访' })
    await button('添加复诊').click()
    await button('添加').click()
    await message('请填写复诊内容')
    await page.getByLabelText('复诊内容').fill(' 儿科复查 ')
    await button('1周后').click()
    await button('添加').click()
    await isAt('/recheckList')
    expect(await visitsOf(caseId)).toMatchObject([
      { content: '儿科复查', consultationTime: `${day(7)} 09:00:00`, remindWay: '2' },
    ])
    await isInStep(phone, caseId)

    // The old entry stays until the new time is stored.
    await button(/第1次 儿科复查/).click()
    await expect.element(page.getByLabelText('复诊内容')).toHaveValue('儿科复查')
    await page.getByLabelText('复诊内容').fill('儿科随诊')
    await button('1个月后').click()
    // Code 401 carries the backend's own words, which are shown as they are. The save is refused,
    // so the form stays open with the changed text and the calendar must still hold the old time.
    await failNext('/consultation/updateConsultation', { code: 401, msg: '稍后再来' })
    await button('保存').click()
    await message('稍后再来')
    await isInStep(phone, caseId)

    // Now the phone refuses the new entry; declining to save without a reminder has to leave both
    // sides as they were.
    phone.answers('addCalendar', 'noPermission')
    await button('保存').click()
    await message('暂无日历权限，请前往设置开启权限！')
    await button('先不保存').click()
    await isInStep(phone, caseId)
    phone.answers('addCalendar', 'usual')
    await button('保存').click()
    await isAt('/recheckList')
    await isInStep(phone, caseId)

    // Without an answer nobody knows whether it is gone.
    const [visit] = await visitsOf(caseId)
    await failNext('/consultation/deleteConsultation', { lost: true })
    // The answer being lost, the deletion is judged by reading this list. When that fails too, it
    // may not count as done, or the reminder would go while the visit stays.
    await failNext('/consultation/getAllConsultationList', { status: 500 })
    expect(await deleteVisit(visit!)).toBe(false)
    await message('服务器无响应，请稍后重试')
    await isInStep(phone, caseId)

    // This time the backend does delete and only the answer is lost: the list no longer holds the
    // visit, which counts as success, so no error may show.
    await failNext('/consultation/deleteConsultation', { lost: true, done: true })
    await button('编辑').click()
    await button('删除第1次复诊').click()
    await message('暂无数据')
    await expect.element(page.getByText('服务器无响应')).not.toBeInTheDocument()
    expect(phone.calendar).toEqual([])
  },
)

test('a re-visit is saved without its reminder if the calendar refuses, and only once if the answer is lost', async () => {
  await signInRegistered()
  const phone = hostedBy('Android')
  const caseId = await newCase()
  phone.answers('addCalendar', 'error')
  await openScreen('/addRecheck', { caseId })
  await expect.element(button('关联诊籍 儿科随访')).toBeVisible()
  await page.getByLabelText('复诊内容').fill('复查血压')
  await button('添加').click()
  // Arranged after the first click, since the calendar's refusal has kept that one from storing
  // anything. The visit is stored now, but its answer is lost.
  await failNext('/consultation/addConsultation', { lost: true, done: true })
  await button('不提醒，保存').click()
  await isAt('/remindMeds')
  // The lists must be equally long to match, so a visit stored twice would fail here.
  expect(await visitsOf(caseId)).toMatchObject([{ content: '复查血压', remindWay: '', calendarId: '' }])
})

test('who goes back while his re-visit is being stored waits for that, and finds it in the list', async () => {
  await signInRegistered()
  const caseId = await newCase()
  await openScreen('/recheckList', { id: caseId })
  await button('添加复诊').click()
  await page.getByLabelText('复诊内容').fill('复查血压')
  const answer = await holdNext('/consultation/addConsultation')
  await button('添加').click()
  await button('返回').click()
  await message('正在保存，请稍候')
  // The answer is let through only after the message was seen, which proves that going back was
  // held up by the open request.
  await answer()
  await expect.element(button(/第1次 复查血压/)).toBeVisible()
  await isAt('/recheckList')
})

test('a case made on the way is chosen in the form that was left, and saving ends where the user came from', async () => {
  await signInRegistered()
  hostedBy('Android')
  const caseId = await newCase()
  await openScreen('/recheckList', { id: caseId })
  await $routPush('/addRecheck')
  await page.getByLabelText('复诊内容').fill('复查血压')
  // Making a case is an errand on the way: coming back from it does not begin a new form, so the
  // content typed above is still there to be saved.
  await button('新增诊籍').click()
  await page.getByPlaceholder('名称(必填)').fill('血压')
  await button('创建诊籍').click()
  await expect.element(button('关联诊籍 血压')).toBeVisible()
  await button('添加').click()
  await isAt('/recheckList')
  // No date was picked, so the visit is looked for on the day that a new form proposes, three days
  // from now.
  const visits = (await $get('/consultation/getConsultationListByDate', { date: day(3) })).data!
  expect(visits).toMatchObject([{ content: '复查血压', cases: { caseName: '血压' } }])
})

test('only who has planned a re-visit is reminded of it, and can delete it from the history', async () => {
  await signInRegistered({ family: ['cases'] })
  const [own] = (await $get('/case/caseList', { type: 1 })).data!.filter(({ caseName }) => caseName.includes('高血压'))
  await signInMother()
  const phone = hostedBy('IOS')
  await openScreen('/recheckList', { id: String(own!.id) })
  await button('编辑').click()
  await expect.element(button(/删除第/)).not.toBeInTheDocument()
  await button('完成').click()
  await button(/第2次/).click()
  await message('由创建这次复诊的人的手机提醒')
  await button('保存').click()
  await isAt('/recheckList')
  expect(phone.calendar).toEqual([])
})

test('the day shows its re-visits, and leads to their editor', async () => {
  await signInRegistered({ family: ['cases'] })
  await openScreen('/followUpList', { time: day(9) })
  await message('市第一医院')
  await button('更多').click()
  await button('编辑').click()
  await isAt('/addRecheck')
  await expect.element(page.getByLabelText('复诊内容')).toHaveValue('复查血压和血脂')
})

test('a re-visit that somebody else has moved stays moved when its hospital is filled in here', async () => {
  await signInRegistered()
  const phone = hostedBy('Android')
  const caseId = await newCase()
  await openScreen('/recheckList', { id: caseId })
  await button('添加复诊').click()
  await page.getByLabelText('复诊内容').fill('复查血压')
  await button('1周后').click()
  await button('添加').click()
  await button(/第1次 复查血压/).click()
  await expect.element(page.getByLabelText('复诊内容')).toHaveValue('复查血压')
  const [visit] = await visitsOf(caseId)
  const moved = `${day(9)} 15:00:00`
  // Stands for another member's change while the form still shows the old time. On saving, the
  // visit is read again and each field that was not touched here takes its present value, so day 7
  // becomes day 9 and only the hospital comes from the form.
  await $post('/consultation/updateConsultation', { id: visit!.id, consultationTime: moved, remindTime: moved })
  await page.getByLabelText(/^医院/).fill('市第一医院')
  await button('保存').click()
  await isAt('/recheckList')
  expect(await visitsOf(caseId)).toMatchObject([
    { consultationTime: moved, remindTime: moved, hospitalName: '市第一医院' },
  ])
  await isInStep(phone, caseId)
})
