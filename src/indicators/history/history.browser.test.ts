/*
 * Checks the list of an indicator's readings: correcting and deleting them, and who is offered
 * that at all. A reading spans all fields of the indicator, so the counts are taken for each
 * field. Whether the menu of a reading exists is what tells an owner from a mere viewer.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $read } from '@/shell/backend/http.ts'
import { answerNext, failNext, signInMother, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const read = async (name: string) =>
  (await $read('/qualitative/getFlagList'))!.find((flag) => (flag.name || flag.qualitative.name) === name)!
const countOf = async (name: string) =>
  (await read(name)).qualitative.fieldList.map(({ fieldValList }) => fieldValList!.length)
const menuOfFirst = () => page.getByRole('button', { name: /的记录$/ }).first()

test('a reading is corrected and deleted with all its values; what failed in part is read again', async () => {
  await signInRegistered({ family: ['indicators'] })
  const flag = await read('身体围度')
  await openScreen('/flagRecordList', { flagId: flag.id })
  await menuOfFirst().click()
  await button('编辑').click()
  await page.getByRole('textbox', { name: '腰围' }).fill('81.5')
  await button('保存修改').click()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await expect.element(page.getByText('81.5')).toBeVisible()

  // Counted after the correction, which leaves the numbers to compare with after both attempts to
  // delete.
  const [waist, hip] = await countOf('身体围度')
  await menuOfFirst().click()
  await button('删除').click()
  // One request fails although the reading has a value in each of two fields. The message reports
  // a failure, but the counts must have changed, as the other value is gone.
  await failNext('/qualitative/deleteQualitativeVal', { code: 1005 })
  await button('确认').click()
  await expect.element(page.getByText('删除失败')).toBeVisible()
  await expect.poll(() => countOf('身体围度')).not.toEqual([waist, hip])
  await menuOfFirst().click()
  await button('删除').click()
  await button('确认').click()
  await expect.element(page.getByText('删除成功')).toBeVisible()
  // Each field has lost exactly one value over both attempts, so the second removed what was left
  // and nothing of the next reading.
  expect(await countOf('身体围度')).toEqual([waist! - 1, hip! - 1])
})

test("somebody else's readings can be seen, no more", async () => {
  await signInRegistered({ family: ['cases'] })
  // Read before the other user signs in, because the list belongs to whoever is signed in.
  const flag = await read('妈妈的血压')
  const [record] = (await $read('/case/caseList', { type: 1 }))!
  await signInMother()
  await openScreen('/flagRecordList', { flagId: flag.id, type: 'medicalRecord', caseId: record!.id })
  // Waiting for a value first matters: on a screen that is still loading, the menu would be
  // missing for everybody.
  await expect.element(page.getByText('133')).toBeVisible()
  await expect.element(menuOfFirst()).not.toBeInTheDocument()
})

test.each([
  ['own', true],
  ["somebody else's", false],
])("%s indicator that came with the account is known by the user's list", async (_, isOwn) => {
  await signInRegistered({ family: ['cases'] })
  const flag = await read('妈妈的血压')
  const [record] = (await $read('/case/caseList', { type: 1 }))!
  if (!isOwn) await signInMother()
  // Both users get the same creator in the answer, so it cannot tell them apart, and the menu has
  // to depend on the user's own list.
  await answerNext('/qualitative/getFlagById', { ...flag, createBy: 'admin' })
  await openScreen('/flagRecordList', { flagId: flag.id, type: 'medicalRecord', caseId: record!.id })
  await expect.element(page.getByText('133')).toBeVisible()
  // query() looks once without waiting. The pause gives a menu that appears late, wrongly or
  // rightly, the time to do so.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(menuOfFirst().query() !== null).toBe(isOwn)
})
