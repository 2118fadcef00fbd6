/*
 * Types into forms in a real browser, leaves them by Back or by the button of the title bar, and
 * checks whether the user is asked, held or let go. The tests about a save call `holdNext` before
 * they tap the button, so the form stays in saving until `release` lets the answer through. Where
 * `waitLong` follows, the save counts as older than the ten seconds that `isHeld` allows. What was
 * left behind is followed through `leftSaves` in `localStore`.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { waitLong } from '../../../tests/setup/longWait.ts'
import { $get } from '../backend/http.ts'
import { $routPush, router } from '../navigation/router.ts'
import { localStore } from '../state/storage.ts'
import { tellLeftSaves } from './leftSaves.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })

test.each([
  { path: '/addCase', hint: '名称(必填)' },
  { path: '/addRecheck', hint: '复诊内容' },
  { path: '/addVirtualMedicine', hint: '请输入药物名称' },
  { path: '/createTreatment', hint: '例如：糖皮质激素减量方案' },
])(
  'Back from $path asks each time before it drops what was typed, and not after a mere look',
  async ({ path, hint }) => {
    await signInRegistered()
    await openScreen('/my')
    const field = page.getByPlaceholder(hint)
    await $routPush(path)
    // `note` passes over a click on an input, so `untouched` stays undefined, `isChanged()` is
    // false and Back leaves without a question.
    await field.click()
    await back()
    await isAt('/my')

    await $routPush(path)
    await field.fill('血压')
    // 继续编辑 makes `leave` return before `forget()`, so the form still counts as changed and the
    // next attempt has to ask again.
    for (const leave of [back, back, () => button('返回').click()]) {
      await leave()
      await button('继续编辑').click()
      await expect.element(field).toHaveValue('血压')
    }
    await back()
    await button('放弃修改').click()
    await isAt('/my')
  },
)

test('what is being saved keeps its user, and is still there when that fails', async () => {
  await signInRegistered()
  await openScreen('/addCase')
  const field = page.getByPlaceholder('名称(必填)')
  await field.fill('血压')
  const release = await holdNext('/case/addCase', { code: 401, msg: '稍后再试' })
  await button('创建诊籍').click()
  // A Back before the save has begun would bring the question instead of the message, so the test
  // waits for this sign of it.
  await expect.element(button('创建诊籍')).toBeDisabled()
  for (const leave of [back, () => button('返回').click()]) {
    await leave()
    await expect.element(page.getByText('正在保存，请稍候')).toBeVisible()
  }
  await release()
  await expect.element(page.getByText('稍后再试')).toBeVisible()
  await expect.element(field).toHaveValue('血压')
  // The refusal ends the saving but leaves the form changed: Back now asks, where it only gave a
  // message before.
  await back()
  await button('继续编辑').click()
  // Stored, it holds nobody.
  await button('创建诊籍').click()
  await isAt('/medicalRecordDetails')
})

const caseNames = async () => (await $get('/case/caseList', { type: 1 })).data!.map(({ caseName }) => caseName)

test.each([
  { outcome: 'stored', answer: {} },
  { outcome: 'refused', answer: { code: 401, msg: '稍后再试' } },
])('a save that hangs lets its user go after ten seconds, and goes on: $outcome', async ({ outcome, answer }) => {
  await signInRegistered()
  await openScreen('/addCase')
  const field = page.getByPlaceholder('名称(必填)')
  await field.fill('血压')
  const release = await holdNext('/case/addCase', answer)
  await button('创建诊籍').click()
  await expect.element(button('创建诊籍')).toBeDisabled()
  waitLong()
  await back()
  await isAt('/remindMeds')

  await $routPush('/addCase')
  // This comes from `greet`, as the user returns. `savedSince` is not renewed by that, so the next
  // Back leaves at once.
  await expect.element(page.getByText('正在保存，请稍候')).toBeVisible()
  await expect.element(field).toHaveValue('血压')
  await expect.element(button('创建诊籍')).toBeDisabled()
  await back()
  await isAt('/remindMeds')
  await release()
  // `followSave` looks every 500 ms whether the save has ended. A refused form is still changed,
  // so `tellLeftSaves` puts its question and keeps the entry until 知道了 is tapped.
  if (outcome === 'refused') {
    await expect.element(page.getByText('「创建诊籍」可能没有保存')).toBeVisible()
    await button('知道了').click()
  } else await expect.element(page.getByText('诊籍创建成功')).toBeVisible()
  await vi.waitFor(() => expect(localStore.has('leftSaves')).toBe(false))
  expect(router.currentRoute.value.path).toBe('/remindMeds')
  expect(await caseNames()).toEqual(outcome === 'stored' ? ['血压'] : [])
  await $routPush('/addCase')
  // After the refusal `leftPages` still reports the page as unsaved, so it was kept with its text;
  // after a stored save the form starts empty.
  await expect.element(field).toHaveValue(outcome === 'stored' ? '' : '血压')
  // What he types after that waits behind a login.
  await field.fill('感冒')
  await $routPush('/login')
  await isAt('/login')
  await back()
  await isAt('/addCase')
  await expect.element(field).toHaveValue('感冒')
})

test('a save that is answered late leads nobody away from another record', async () => {
  await signInRegistered({ family: true })
  const [first, other] = (await $get('/case/caseList', { type: 1 })).data!
  await openScreen('/addCase', { id: String(first!.id) })
  const field = page.getByPlaceholder('名称(必填)')
  await expect.element(field).toHaveValue(first!.caseName)
  await field.fill('血压')
  const release = await holdNext('/case/updateCase')
  await button('确认').click()
  await expect.element(button('确认')).toBeDisabled()
  waitLong()
  await back()
  // Same path, other record: the form left behind must not show up here, nor may its late answer
  // overwrite this one.
  await $routPush({ path: '/addCase', query: { id: String(other!.id) } })
  await expect.element(field).toHaveValue(other!.caseName)
  await release()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await expect.element(field).toHaveValue(other!.caseName)
  expect(await caseNames()).toContain('血压')
})

test.each([
  { path: '/recheckPage', subject: 'caseId', hint: '复诊内容', save: '添加', request: '/consultation/addConsultation' },
  { path: '/addCase', subject: 'takeUserId', hint: '名称(必填)', save: '创建诊籍', request: '/case/addCase' },
])('$path for another $subject has nothing of the form that is still being saved', async (form) => {
  await signInRegistered({ family: true })
  const records =
    form.subject === 'caseId' ? await $get('/case/caseList', { type: 1 }) : await $get('/remind/takeUserList')
  // Makes a query for each record: an id of 7 becomes `{ caseId: '7' }` or `{ takeUserId: '7' }`.
  const [first, other] = records.data!.map(({ id }) => ({ [form.subject]: String(id) }))
  await openScreen(form.path, first)
  const field = page.getByPlaceholder(form.hint)
  await field.fill('抽血')
  const release = await holdNext(form.request)
  await button(form.save).click()
  await expect.element(page.getByRole('button', { disabled: true }).first()).toBeVisible()
  waitLong()
  await back()
  await isAt('/remindMeds')
  await $routPush({ path: form.path, query: other })
  await expect.element(field).toHaveValue('')
  expect(page.getByText('正在保存，请稍候').query()).toBeNull()
  await release()
})

test('after a log-out nobody reads of such a save until somebody is back', async () => {
  await signInRegistered()
  await openScreen('/my')
  const token = localStore.get('token')!
  localStore.remove('token')
  localStore.writeJson('leftSaves', ['添加提醒 阿司匹林'])
  // Not awaited, since it ends only with the tap on 知道了. The entry has to be stored before, or the
  // loop would not run at all. Without a token it skips the question and looks again after five
  // seconds.
  const told = tellLeftSaves(['添加提醒 阿司匹林'])
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(page.getByText('阿司匹林').query()).toBeNull()
  localStore.set('token', token)
  await expect.element(page.getByText('「添加提醒 阿司匹林」可能没有保存')).toBeVisible()
  await button('知道了').click()
  await told
})

test('who has closed the application during such a save is told at the next start', async () => {
  await signInRegistered()
  localStore.writeJson('leftSaves', ['添加提醒 布洛芬'])
  await openScreen('/my')
  await expect.element(page.getByText('「添加提醒 布洛芬」可能没有保存')).toBeVisible()
  // Back may have been meant for what was there before: it comes again.
  await back()
  // Back is no confirmation: `tellLeftSaves` keeps the entry, pauses five seconds and asks once
  // more. Only this tap ends its loop and removes the entry.
  await button('知道了').click()
  await vi.waitFor(() => expect(localStore.has('leftSaves')).toBe(false))
})
