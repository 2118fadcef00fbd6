/*
 * Drives the form that makes or changes a case, from the first tap to what the backend has stored.
 * The tests sign in, open the form with or without an id, and let chosen requests or a page load
 * fail. Again and again they check that typed text survives and that a repeated attempt makes no
 * second case.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, goBack, router } from '@/shell/navigation/router.ts'
import { readCaseView } from '@/widgets/case/caseViewPrefs.ts'
import { expireLogin, failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const name = page.getByPlaceholder('名称(必填)')
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const ownCases = async () => (await $get('/case/caseList', { type: 1 })).data!

test('a case is made from a template for one of the family, once, and gives its place to the page that shows it', async () => {
  await signInRegistered({ family: ['cases'] })
  // An existing case of 小宝 supplies a name that is certainly taken for this person.
  const [first] = (await ownCases()).filter(({ nickName }) => nickName === '小宝')
  await openScreen('/medicalRecord')
  await $routPush('/addCase')
  await button('创建诊籍').click()
  await message('名称不能为空')

  await button(/术后恢复/).click()
  // The four digits are month and day, so the pattern holds on whatever day the test runs.
  await expect.element(name).toHaveValue(expect.stringMatching(/^术后恢复-\d{4}$/))
  await button(/儿童发烧/).click()
  // A suggested name gives way to that of the next template; a typed one, further down, does not.
  await expect.element(name).toHaveValue(expect.stringMatching(/^儿童发烧-\d{4}$/))
  await button('体重').click()
  await page.getByRole('combobox').click()
  await button('小宝').click()
  await name.fill(first!.caseName)
  await button('创建诊籍').click()
  await message('名称有重复，请修改名称！')

  // What was typed stays, with a "-" in it as well.
  await name.fill('小宝-发烧')
  await button(/护压日志/).click()
  await button(/儿童发烧/).click()
  await button('体重').click()
  await expect.element(name).toHaveValue('小宝-发烧')
  // The backend stores the case but its answer is lost. The form has to find out that the case
  // exists, as a plain repetition would make two.
  await failNext('/case/addCase', { lost: true, done: true })
  await button('创建诊籍').click()
  await isAt('/medicalRecordDetails')
  const made = (await ownCases()).filter(({ caseName }) => caseName === '小宝-发烧')
  // One expected entry also means exactly one stored case.
  expect(made).toMatchObject([{ nickName: '小宝', modelId: 1 }])
  expect(router.currentRoute.value.query.id).toBe(String(made[0]!.id))
  const { flagList } = (await $get('/case/caseDetail', { id: made[0]!.id })).data!
  expect(flagList.map((flag) => flag?.qualitative?.type)).toEqual(['bodyTemper'])
  // Going back leads to the list and not to the form, because the new page took the form's place
  // in the history.
  goBack()
  await isAt('/medicalRecord')
})

test.each([
  ['the case', false],
  ['the list of people', true],
])(
  'an expired login that refuses %s leads to the login, and what was typed waits behind it',
  async (_, isListRefused) => {
    await signInRegistered()
    // Refuses the list of people too, so that the login is also reached when that request is the
    // one turned down.
    if (isListRefused) await failNext('/remind/takeUserList', { code: 401 })
    await openScreen('/medicalRecord')
    await $routPush('/addCase')
    await name.fill('感冒')
    await expireLogin()
    await button('创建诊籍').click()
    await isAt('/login')
    goBack()
    await isAt('/addCase')
    await expect.element(name).toHaveValue('感冒')
  },
)

test('a case can only be changed once it is read, and how it opens is kept once the backend has agreed', async () => {
  await signInRegistered()
  for (const caseName of ['感冒', '湿疹']) await $post('/case/addCase', { caseName })
  const { id } = (await ownCases()).find(({ caseName }) => caseName === '感冒')!
  // The first read fails, so the form has to offer another try before anything can be changed.
  await failNext('/case/caseDetail', { code: 1005 })
  await openScreen('/addCase', { id: String(id) })
  await message('诊籍没有加载出来')
  await button('重试').click()
  await expect.element(name).toHaveValue('感冒')

  await name.fill('湿疹')
  await button('确认').click()
  await message('名称有重复，请修改名称！')
  await name.fill('流感')
  await page.getByRole('radio', { name: '时间线' }).click()
  // The button bears the name of the present look; pressing it opens the choice, and '紫色' then
  // leads to modelId 2.
  await button('蓝色').click()
  await button('紫色').click()
  await failNext('/case/updateCase', { code: 401, msg: '稍后再试' })
  await button('确认').click()
  await message('稍后再试')
  // The refused change must not have altered how the case opens.
  expect(readCaseView(id)).toBe('detail')
  // Another member has set its time right meanwhile.
  const caseTime = '2025-01-06 08:00:00'
  // The form was read before this change, so sending back its old caseTime would undo what the
  // other member did.
  await $post('/case/updateCase', { id, caseTime })
  await button('确认').click()
  await isAt('/remindMeds')
  expect((await ownCases()).find((one) => one.id === id)).toMatchObject({ caseName: '流感', modelId: 2, caseTime })
  expect(readCaseView(id)).toBe('course')
})

test('a stored case whose page can not be loaded lets its user go, and another try makes no second one', async () => {
  await signInRegistered()
  await openScreen('/addCase')
  await name.fill('复查')
  // Throwing in the guard stands for a page whose code can't be loaded. The case is stored by
  // then, but the navigation fails.
  const stop = router.beforeEach(({ path }) => {
    if (path === '/medicalRecordDetails') throw new Error('its file is gone')
  })
  await button('创建诊籍').click()
  await message('页面没有加载出来，请检查网络后重试')
  await button('创建诊籍').click()
  // An enabled button shows that the second attempt is over before the guard is removed.
  await expect.element(button('创建诊籍')).toBeEnabled()
  stop()
  expect((await ownCases()).map(({ caseName }) => caseName)).toEqual(['复查'])
  await back()
  await isAt('/remindMeds')
})
