/*
 * Records doses from the timeline of a case and checks both what the dialog offers and what is
 * stored. `openCase` signs in and prepares two plans for one medicine, `openDose` brings up the
 * dialog, and `clockIns` and `stockOf` read back the result. Where the hour matters, the clock is
 * set before the data is made and the screen opened. Failed, replaced and delayed answers are
 * arranged just before the step that is to meet them.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Remind } from '@/contract/remind.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { dayOfDate } from '@/domain/days.ts'
import { answerNext, failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true })).toBeVisible()
/**
 * Taken once on loading and shared by the plans, the clock-ins and the clock settings, so that all
 * of them speak of the same day.
 */
const today = dayOfDate(new Date())

/**
 * One entry for each clock-in of today, whoever took the dose. Keeping `takeUser` and `caseId`
 * lets a test see a dose filed under the wrong person or case.
 */
const clockIns = async (medicineName: string) => {
  const { data } = await $get('/remind/getRemindClockList', { clockBeginDate: today, clockEndDate: today })
  return data!
    .filter((remind) => remind.medicineName === medicineName)
    .flatMap(({ takeUser, caseId, clockList }) =>
      (clockList ?? []).map(({ clockTime, dose }) => ({ takeUser, caseId, clockTime, dose: Number(dose) })),
    )
}
const stockOf = async (id: Remind['medicineId']) =>
  Number((await $get('/medicine/findById', { id: id! })).data!.medicineCount)

/** The mother's case with one more medicine, of which a dose is open today; the child takes the same. */
async function openCase(takeTime = '23:58') {
  await signInRegistered({ family: ['reminds', 'medicines', 'cases'] })
  const [{ data: cases }, { data: members }] = await Promise.all([
    $get('/case/caseList', { type: 1 }),
    $get('/remind/takeUserList'),
  ])
  const { id, caseUser } = cases!.find(({ caseName }) => caseName === '高血压随访')!
  const child = members!.find(({ nickName }) => nickName === '小宝')!.id
  // The default time 23:58 keeps the dose ahead at nearly any hour, for the tests that don't set
  // the clock.
  const plan = {
    medicineName: '硝苯地平片',
    takeTime,
    dose: '2',
    unit: '片',
    remindTime: today,
    medicineCount: 10,
  }
  // This plan differs from the next one only in its person and in having no case. A dose ticked
  // off by the medicine's name alone could land here.
  await $post('/remind/addRemind', { ...plan, takeUser: child })
  const { data: created } = await $post('/remind/addRemind', { ...plan, takeUser: caseUser!, caseId: id })
  const { medicineId } = created.data!
  // Files the medicine under the case itself; the plan above only names the case.
  await $post('/case/addCaseMe', {}, { caseId: id, medicineId: medicineId! })
  return { caseId: id, mother: caseUser, medicineId }
}

/**
 * Needs the timeline to be open. The entry 添加新药 stands in the same dialog as the medicines, so it
 * can be passed as a name too.
 */
async function openDose(name: string) {
  await button('更多记录').click()
  await page.getByRole('menuitem', { name: '记录用药' }).click()
  await button(name).click()
}

test('a planned dose is ticked off once, only for the person of the case, and any further one is taken as needed', async () => {
  setClock(`${today}T10:20`)
  const { caseId, mother, medicineId } = await openCase()
  const stock = await stockOf(medicineId)
  await openScreen('/caseCourse', { id: caseId })
  await openDose('硝苯地平片')
  await expect.element(button(/23:58 2片 未打卡/)).toHaveAttribute('aria-pressed', 'true')
  await expect.element(button('袋')).toBeDisabled()
  // The second click of the double click must record nothing: one clock-in and a stock lower by 2,
  // not 4, are expected below.
  await button('记下').dblClick()
  // It is far ahead, and nobody has chosen it himself.
  await button('现在吃').click()
  await message('已打卡')
  // Comparing the whole list also proves that the child's plan for the same medicine got no
  // clock-in.
  expect(await clockIns('硝苯地平片')).toEqual([{ takeUser: mother, caseId, clockTime: '23:58', dose: 2 }])
  expect(await stockOf(medicineId)).toBe(stock - 2)

  await openDose('硝苯地平片')
  await expect.element(button(/23:58 2片 已打卡/)).toBeDisabled()
  // A decimal comma counts as a point: 1,5 is 1.5. Together with the planned 2 that makes 3.5, so
  // a stock of 10 would fall to 8 and then to 6.5.
  await page.getByLabelText('剂量').fill('1,5')
  await button('记下').dblClick()
  await message(`已记下并扣减余量，剩余${stock - 3.5}`)
  expect(await clockIns('硝苯地平片')).toHaveLength(2)
  expect(await stockOf(medicineId)).toBe(stock - 3.5)
})

// At 20:05 the open dose of 20:00 is offered, not the one missed at 08:00. Once both are taken no
// slot is left, and the present time is offered instead.
test.each([
  { taken: [], offered: '今天 20:00' },
  { taken: ['08:00', '20:00'], offered: '今天 20:05' },
])('in the evening, with $taken taken, $offered is offered', async ({ taken, offered }) => {
  setClock(`${today}T20:05`)
  const { caseId, medicineId } = await openCase('08:00;20:00')
  // The child's plan may carry the same medicine, so the plan wanted is the one that also has a
  // case.
  const plan = (await $get('/remind/getRemindList1')).data!.find((one) => one.medicineId === medicineId && one.caseId)!
  for (const clockTime of taken)
    await $post('/remind/clockIn', { remindId: plan.id, clockDate: today, clockTime }, { count: 0 })
  await openScreen('/caseCourse', { id: caseId })
  await openDose('硝苯地平片')
  await expect.element(button(/08:00 2片/)).toBeVisible()
  await expect.element(button(offered)).toBeVisible()
  await expect.element(page.getByLabelText('剂量')).toHaveValue('2')
})

test('without its plans no dose can be saved', async () => {
  const { caseId } = await openCase()
  await openScreen('/caseCourse', { id: caseId })
  await expect.element(page.getByText('今天时间线')).toBeVisible()
  // Set only after the timeline has loaded, so that the failure meets the read made for the dialog
  // and not one made by the screen.
  await failNext('/remind/getRemindList1', { code: 401 })
  await openDose('硝苯地平片')
  await message(/今天的提醒没有读取成功/)
  await expect.element(button('记下')).toBeDisabled()
  await button('重试').click()
  await expect.element(button(/23:58 2片 未打卡/)).toHaveAttribute('aria-pressed', 'true')
  await expect.element(button('记下')).toBeEnabled()
})

test('a dose taken as needed is clocked in, also where its medicine is known by its name alone', async () => {
  const { caseId, medicineId } = await openCase()
  const { data: reminds } = await $get('/remind/getRemindList1')
  const plan = reminds!.find((remind) => remind.medicineId === medicineId && remind.caseId)!
  // With the only planned dose taken beforehand, whatever the dialog saves next is a dose taken as
  // needed.
  await $post('/remind/clockIn', { remindId: plan.id, clockDate: today, clockTime: '23:58' }, { count: 0 })
  await openScreen('/caseCourse', { id: caseId })
  await openDose('硝苯地平片')
  await expect.element(button(/23:58 2片 已打卡/)).toBeDisabled()

  // Without the family members the dose is refused with a message, and the dialog stays open for
  // another try.
  await failNext('/remind/takeUserList', { code: 401 })
  await button('记下').click()
  await message('药品或用药人没有读取成功，这次没有记上，请稍后重试')
  await failNext('/medicine/findById', { code: 1004 })
  // The answer names 23:57, and the clock-in below must bear that time: it follows the stored
  // plan, not the phone's clock. The failed look-up of the medicine must not stop it.
  await answerNext('/remind/addRemindMedicine', { ...plan, takeTime: '23:57' })
  await button('记下').click()
  await message(/已记下并扣减余量/)
  expect(await clockIns('硝苯地平片')).toContainEqual(expect.objectContaining({ clockTime: '23:57', dose: 2 }))
})

test('a medicine that is added late does not take the place of the one that is being recorded', async () => {
  const { caseId } = await openCase()
  await openScreen('/caseCourse', { id: caseId })
  // Holds back the answer until `answer()` is called, so the other medicine's dialog is opened
  // while the new one is still being added.
  const answer = await holdNext('/case/addCaseMe')
  await openDose('添加新药')
  await page.getByLabelText('搜索药品').fill('维生素B12')
  await button('添加“维生素B12”为自定药').click()
  await openDose('硝苯地平片')
  await expect.element(button('记下')).toBeEnabled()
  await answer()
  const log = async () => (await $get('/case/caseDetail', { id: caseId })).data!.shareCaseRecordList
  await vi.waitFor(async () => expect(JSON.stringify(await log())).toContain('维生素B12'))
  // Right after the addition the check would pass too early; the pause gives a late answer time to
  // replace the dialog if it were going to.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await expect.element(page.getByRole('dialog', { name: '硝苯地平片' })).toBeVisible()
})

test.each([
  { unit: '粒', marked: '粒' },
  { unit: '毫升(ml)', marked: '毫升' },
])(
  'a dose taken as needed is recorded in the unit in which its medicine is counted: $unit',
  async ({ unit, marked }) => {
    const { caseId } = await openCase()
    const { data } = await $post('/medicine/addMedicine', { medicineName: '鱼油', medicineCount: 20, unit })
    // No reminder is made for 鱼油, so the unit can come only from the medicine. For 毫升(ml) the
    // button is marked without the bracket.
    await $post('/case/addCaseMe', {}, { caseId, medicineId: data.data!.id })
    await openScreen('/caseCourse', { id: caseId })
    await openDose('鱼油')
    await expect.element(button(marked)).toHaveAttribute('aria-pressed', 'true')
  },
)
