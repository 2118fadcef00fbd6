/*
 * Drives the timeline of a case through its buttons, headings and list rows, and reads the stored
 * case back where the screen alone can't prove the outcome. Before each test a new sign-in puts
 * the id of the case 高血压随访 into `caseId`; most tests open that case, while the last one uses it
 * only to find the mother. Locators are looked up anew at each use, so they follow the list as it
 * is redrawn.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, goBack } from '@/shell/navigation/router.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text, { exact: true }).first()).toBeVisible()
const row = (text: string) => page.getByRole('listitem').filter({ hasText: text })
/**
 * Passing the parts through Number drops leading zeros, as the headings do: "2024-05-01" becomes
 * "5月1日". A negative count goes back from today.
 */
const dayName = (days: number) => {
  const [, month, date] = addDays(dayOfDate(new Date()), days).split('-').map(Number)
  return `${month}月${date}日`
}
async function act(name: string) {
  await button('更多记录').click()
  await page.getByRole('menuitem', { name }).click()
}
/** Events of a kind in a row stand folded, and a new one joins them when it is stored. */
const unfolds = (text: string) =>
  vi.waitFor(() => {
    // This block is repeated until the row is there. Only folds still closed are matched, and none
    // is clicked once the row shows, so a later round can't fold it up again. The last fold is
    // taken because the list runs from oldest to newest.
    const fold = page.getByRole('listitem').getByRole('button', { expanded: false }).last().query()
    if (!row(text).query()) (fold as HTMLElement | null)?.click()
    expect(row(text).query()).toBeTruthy()
  })
const detailOf = async (id: string) => (await $get('/case/caseDetail', { id })).data!

let caseId = ''
beforeEach(async () => {
  await signInRegistered({ family: ['reminds', 'medicines', 'cases'] })
  caseId = String(
    (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '高血压随访')!.id,
  )
})

test('a day of the month grid is looked up in the list, which shows only the types that are chosen', async () => {
  await openScreen('/caseCourse', { id: caseId })
  // Early in the morning nothing has been measured yet.
  const latest = page.getByRole('heading', { name: new RegExp(`^(今天|${dayName(-1)})$`) }).last()
  await expect.element(latest).toBeInViewport()
  await button('展开月历').click()
  const first = button(new RegExp(`^${dayName(-14)}.*复诊`))
  // Fourteen days back may lie in the month before: on the 10th it does, on the 20th it does not.
  // One step back is enough, as no month is that short.
  if (!first.query()) await button('上个月').click()
  await first.click()
  await expect.element(page.getByRole('heading', { name: `${dayName(-14)}时间线` })).toBeVisible()
  // The exact name matters: the heading "…时间线" holds the same date and would match as well.
  await expect.element(page.getByRole('heading', { name: dayName(-14), exact: true })).toBeInViewport()

  await button('全部').click()
  for (const name of ['过程', '诊单']) await page.getByRole('menuitemcheckbox', { name }).click()
  // The button that read 全部 now bears the chosen types, joined in this order, so it has to be
  // found by them.
  await button('过程、诊单').click()
  await expect.element(row('收缩压')).not.toBeInTheDocument()
  await expect.element(row('记录过程').first()).toBeInTheDocument()
})

test('an event leads to what it tells of', async () => {
  await openScreen('/caseCourse', { id: caseId })
  // Works only while no type is chosen, because it starts from the button 全部. The later calls
  // therefore rely on the choice being gone after going back.
  const choose = async (...types: string[]) => {
    await button('全部').click()
    for (const name of types) await page.getByRole('menuitemcheckbox', { name }).click()
    await button(types.join('、')).click()
  }
  await choose('复诊')
  await row('复查血压和血脂').getByRole('button').click()
  await isAt('/recheckList')
  await goBack()
  await choose('诊单')
  await row('检查单').first().getByRole('button').first().click()
  await isAt('/medicalRecordImg')
  await goBack()
  await choose('用药')
  await row('用药').getByRole('button').first().click()
  await row('氨氯地平片').last().getByRole('button').click()
  await isAt('/addVirtualMedicine')
})

test('a link to another case shows that one', async () => {
  await openScreen('/caseCourse', { id: caseId })
  // Waiting for the first case makes sure that the push below changes a screen already drawn, with
  // the same path and only another id.
  await expect.element(page.getByRole('heading', { name: '高血压随访' })).toBeVisible()
  const other = (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '小宝的湿疹')!
  await $routPush({ path: '/caseCourse', query: { id: String(other.id) } })
  await expect.element(page.getByRole('heading', { name: '小宝的湿疹' })).toBeVisible()
  await expect.element(row('换季时手肘发红')).toBeVisible()
})

test('a record is written and changed where it shows, and only the new one is logged', async () => {
  await openScreen('/caseCourse', { id: caseId })
  // Counts the entries of the stored log, not the rows on the screen, which also hold readings,
  // doses and photos.
  const logged = async () => (await detailOf(caseId)).shareCaseRecordList.length
  const before = await logged()
  await button('记录过程').click()
  await expect.element(page.getByRole('textbox')).toBeVisible()
  await userEvent.keyboard('今天没有头晕')
  await button('完成').click()
  await expect.element(row('今天没有头晕')).toBeInViewport()
  // The row may show before the record is stored, so the log is asked until it has grown by one.
  await vi.waitFor(async () => expect(await logged()).toBe(before + 1))

  await row('今天没有头晕').getByRole('button').click()
  await page.getByRole('dialog').getByText('今天没有头晕').click()
  // The click may leave the cursor anywhere in the text; Control+End takes it to the end, so that
  // the text becomes 今天没有头晕了.
  await userEvent.keyboard('{Control>}{End}{/Control}了')
  await button('完成').click()
  await expect.element(row('头晕了')).toBeInViewport()
  // The changed text still contains the old one, so exactly one match proves that the row was
  // changed and not doubled.
  await expect.element(row('今天没有头晕')).toHaveLength(1)
  expect(await logged()).toBe(before + 1)
})

test('medicines and indicators of the case are added, recorded and taken out', async () => {
  await openScreen('/caseCourse', { id: caseId })
  await act('记录用药')
  await button('添加新药').click()
  await page.getByLabelText('搜索药品').fill('维生素B12')
  await button('添加“维生素B12”为自定药').click()
  await button('记下').click()
  await unfolds('维生素B12')

  await act('记录用药')
  await button('删除').click()
  await button('删除维生素B12').click()
  // Although this request is set to fail, the medicine must vanish from the dialog and from the
  // stored case.
  await failNext('/case/deleteCaseMe', { lost: true, done: true })
  await button('确认').click()
  await expect.element(button('删除维生素B12')).not.toBeInTheDocument()
  await button('关闭').click()
  expect((await detailOf(caseId)).medicineList).toHaveLength(3)

  await act('记录指标')
  await page.getByPlaceholder('115').fill('118')
  await page.getByPlaceholder('75').fill('76')
  await button('添加记录').click()
  // A reading's title and its value are separate; the value is number and unit without a space, as
  // `metricEvents` joins them.
  await unfolds('118mmHg')
})

test('who is neither owner nor person of a case reads it and records nothing of the person', async () => {
  const { data: members } = await $get('/remind/takeUserList')
  const child = members!.find(({ nickName }) => nickName === '小宝')!.id
  const { data } = await $post('/case/addCase', { caseName: '小宝发烧', caseUser: child })
  const id = String(data.data!.id)
  const [, mother] = (await detailOf(caseId)).userList
  // The mother must be bound while the creator is still signed in. The case is the child's, so she
  // is neither its owner nor its person.
  await $post('/case/caseBindUser', { caseId: id, userId: mother!.userId, userRuler: 2 })
  await signInMother()
  await openScreen('/caseCourse', { id })
  await act('记录用药')
  await shows('非本人诊籍无权限记录用药')
  await button(/药方/).click()
  await shows('选择要记录的药')
})
