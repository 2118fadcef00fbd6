/*
 * Drives the detail screen of an indicator in a real browser, from recording a value to renaming
 * and deletion, and checks what the backend holds afterwards. Each test signs in, creates its
 * indicators with `track` or finds a shared one, opens a screen and acts through visible buttons
 * and fields. `failNext` prepares the answer of one coming request, so it has to stand before the
 * click that sends it.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { $routPush, router } from '@/shell/navigation/router.ts'
import { failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

/**
 * Exact for strings, because 保存 would otherwise find 保存修改 too.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()
const title = (name: string) => expect.element(page.getByRole('heading', { level: 1, name })).toBeVisible()
const field = (name: string) => page.getByRole('textbox', { name })
const flags = async () => (await $get('/qualitative/getFlagList')).data!
const recent = (text: string) => page.getByRole('listitem').filter({ hasText: text })

/**
 * Opens the menu first, then looks for the action inside the dialog, where a button of the same
 * name elsewhere can't be hit.
 */
const choose = async (action: string) => {
  await button('更多').first().click()
  await page.getByRole('dialog', { name: '更多' }).getByRole('button', { name: action }).click()
}

/**
 * `body` is spread last and so may replace the 90 days or the fields. Without names the field list
 * is empty. The result carries the `flagId` that the screen is opened with.
 */
async function track(body: { id: number; name: string; flagName?: string; target?: string }, ...names: string[]) {
  const fieldList = names.map((fieldName) => ({ fieldName, unit: 'cm', target: 80, fluctuation: 5 }))
  return (await $post('/qualitative/addQualitative', { reachTime: 90, fieldList, ...body })).data.data!
}

test('an indicator takes a value, has it corrected, gets another name and is deleted with its template', async () => {
  await signInRegistered()
  const { flagId } = await track({ id: 0, name: '围度', target: '75-85/88-100' }, '腰围（早晨）', '臀围')
  await track({ id: 3, name: '体重', flagName: '我的体重' })
  // The first load fails, so the screen has to offer another try, which then finds an indicator
  // without records.
  await failNext('/qualitative/getFlagById', { code: 1005, msg: '稍后再试' })
  await openScreen('/newFlagsDetails', { flagId })
  await button('重试').click()
  await message('还没有记录')
  await message('请添加记录')

  await button('记录围度').click()
  await field('腰围').fill('90')
  await field('臀围').fill('95')
  await button('添加记录').click()
  await expect.element(recent('90/95 cm')).toBeVisible()
  // 90 is above 75-85, while 95 lies within 88-100: one value out of range is enough. The fields'
  // own goal of 80 ± 5 would put 95 out as well, so 正常 after the correction to 84 shows that the
  // flag's target decides.
  await message('待改善')
  await message('（0/90 天）')
  await recent('90/95 cm').getByRole('button').click()
  await field('腰围').fill('84')
  await button('保存修改').click()
  await expect.element(recent('84/95 cm')).toBeVisible()
  await message('正常')

  await choose('重命名')
  // The dialog stays open after each refusal, so the next name goes into the same field. A blank
  // counts as no name, and the name of another indicator is taken.
  for (const [name, problem] of [
    [' ', '请输入名称'],
    ['我的体重', '名称已存在'],
  ]) {
    await field('名称').fill(name!)
    await button('保存').click()
    await message(problem!)
  }
  await field('名称').fill('身材')
  await button('保存').click()
  await title('身材')
  expect((await flags()).map(({ name, qualitative }) => name || qualitative.name)).toEqual(['身材', '我的体重'])

  await choose('删除指标')
  // The answer is lost though the deletion is done. The screen must still go back to the list,
  // which now holds the other indicator alone.
  await failNext('/qualitative/deleteFlag', { lost: true, done: true })
  await button('确认').click()
  await isAt('/flags')
  expect(await flags()).toHaveLength(1)
  // Polled, since the template may go later than the indicator, after the screen has already
  // changed.
  await vi.waitFor(async () =>
    expect((await $get('/qualitative/getQualitativeList')).data!.some(({ name }) => name === '身材')).toBe(false),
  )
})

test("somebody else's indicator, seen through a case, takes values where the case allows it, and no more", async () => {
  // The first account supplies the shared indicator's id; the mother's account, signed in
  // afterwards, finds the case through which it is seen.
  await signInRegistered({ family: ['cases'] })
  const [shared] = (await flags()).filter(({ name }) => name === '妈妈的血压')
  await signInMother()
  const { id: caseId } = (await $get('/case/caseList', { type: 2 })).data!.find(({ caseName }) =>
    caseName.includes('高血压'),
  )!
  await openScreen('/newFlagsDetails', { flagId: shared!.id, type: 'medicalRecord', caseId })
  await title('妈妈的血压')
  await expect.element(button('记录妈妈的血压')).toBeVisible()
  await expect.element(button('管理指标')).not.toBeInTheDocument()
  await button('更多').first().click()
  // A single action is left in the menu, the history. Renaming and deleting are not offered.
  await expect.poll(() => page.getByRole('dialog', { name: '更多' }).getByRole('button').all().length).toBe(1)
  await button('历史记录').click()
  await isAt('/flagRecordList')
  router.back()
  await isAt('/newFlagsDetails')
  // Picked by its text, because other screens may still be in the page with a 返回 button of their
  // own.
  const leave = () =>
    page.getByRole('main').filter({ hasText: '最近记录' }).getByRole('button', { name: '返回' }).click()
  await leave()
  await isAt('/medicalRecordDetails')
  // The case was left for its indicator: it does not lie there twice now.
  await $routPush({ path: '/newFlagsDetails', query: { flagId: shared!.id, type: 'medicalRecord', caseId } })
  await title('妈妈的血压')
  await leave()
  await isAt('/medicalRecordDetails')
  // One step back from the case reaches the start screen. A second entry for the case would show
  // up here.
  router.back()
  await isAt('/remindMeds')
  // The same indicator without the case in the address: it can be seen, but no value can be added.
  await $routPush({ path: '/newFlagsDetails', query: { flagId: shared!.id } })
  await title('妈妈的血压')
  await expect.element(button('记录妈妈的血压')).not.toBeInTheDocument()
})

// The `nfc` mark in the address opens the form and is then taken out of it. That is why coming
// back to the entry later leaves the form shut, while another touch with the same address opens it
// again.
test('each touch of a tag opens the form of its own indicator, once', async () => {
  await signInRegistered()
  const [waist, pulse] = [await track({ id: 0, name: '腰围' }, '腰围'), await track({ id: 0, name: '脉搏' }, '脉搏')]
  const touch = ({ flagId }: typeof waist) => ({ flagId, index: '0', nfc: 'record' })
  await openScreen('/newFlagsDetails', touch(waist))
  await field('腰围').fill('80')
  await $routPush({ path: '/newFlagsDetails', query: touch(pulse) })
  // The 80 typed for the waist must not carry over into the form of the other indicator.
  await expect.element(field('脉搏')).toHaveValue('')
  expect(router.currentRoute.value.query).toEqual({ flagId: String(pulse.flagId), index: '0' })
  await button('关闭').click()
  await $routPush({ path: '/newFlagsDetails', query: touch(pulse) })
  await expect.element(field('脉搏')).toBeVisible()
  await button('关闭').click()
  // The two touches of the pulse tag left an entry each, so two steps lead back to the waist.
  router.back()
  router.back()
  await title('腰围')
  await expect.element(button('记录腰围')).toBeVisible()
  await expect.element(field('腰围')).not.toBeInTheDocument()
})

// A success is answered without the name being stored, and the screen then renames the template
// instead. That works while one indicator uses it.
test('where the name of an indicator is not stored, its template takes it, unless another one has that as well', async () => {
  await signInRegistered()
  const { flagId } = await track({ id: 3, name: '体重' })
  await openScreen('/newFlagsDetails', { flagId })
  await title('体重')
  const rename = async (name: string) => {
    await choose('重命名')
    await field('名称').fill(name)
    await failNext('/qualitative/updateFlag', { code: 200 })
    await button('保存').click()
  }
  await rename('早上的体重')
  await message('修改成功')
  await title('早上的体重')
  expect((await flags())[0]!.qualitative.name).toBe('早上的体重')

  // Now a second indicator uses the same template, and renaming that would reach beyond this one.
  // The attempt fails and the template keeps the name from before.
  await track({ id: 3, name: '体重', flagName: '爸爸的体重' })
  await rename('晚上的体重')
  await message('修改失败')
  expect((await flags())[0]!.qualitative.name).toBe('早上的体重')
})

test('after several indicators one step back leads out of their list', async () => {
  await signInRegistered()
  await track({ id: 0, name: '腰围' }, '腰围')
  await openScreen('/flags')
  // If returning added an entry for the list each time, the single step back below would end on an
  // indicator or the list instead of the start screen.
  for (let visit = 0; visit < 3; visit++) {
    await page.getByText('腰围').first().click()
    await isAt('/newFlagsDetails')
    await button('返回').click()
    await isAt('/flags')
  }
  router.back()
  await isAt('/remindMeds')
})

// Here the indicator has a name of its own, so the template is no way out: the name is compared
// after the reply, and the old one means failure.
test('a success that leaves the old name is no success', async () => {
  await signInRegistered()
  const { flagId } = await track({ id: 3, name: '体重', flagName: '我的体重' })
  await openScreen('/newFlagsDetails', { flagId })
  await choose('重命名')
  await field('名称').fill('爸爸的体重')
  await failNext('/qualitative/updateFlag', { code: 200 })
  await button('保存').click()
  await message('修改失败')
  await title('我的体重')
  expect((await flags())[0]!.qualitative.name).toBe('体重')
  // The prepared answer served one request. The dialog is still open with the name in it, so
  // saving again reaches the backend and succeeds.
  await button('保存').click()
  await title('爸爸的体重')
  // The form's heading must follow the new name too, not just the title of the screen.
  await button('记录爸爸的体重').click()
  await expect.element(page.getByRole('heading', { level: 3, name: '爸爸的体重' })).toBeVisible()
})
