/*
 * Drives the screen at /editFlagValues in a browser and compares what the backend holds before and
 * after. The tests sign in, open the form by the id of an indicator and find its boxes by their
 * accessible names, within the group of a field where several share one. Those that save the form
 * wait for /remindMeds before they read again, since an earlier read could come before the save is
 * through.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { Flag } from '@/contract/qualitative.ts'
import { rangesOf } from '@/domain/metricRange.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const group = (name: string) => page.getByRole('group', { name, exact: true })
/**
 * Looks under the indicator's own name first and under that of its template where it has none. The
 * exclamation marks check nothing at run time: a name that is not found shows up as an error at
 * the first property read from the result.
 */
const read = async (name: string) =>
  (await $read('/qualitative/getFlagList'))!.find((flag) => (flag.name || flag.qualitative.name) === name)!
const valuesOf = ({ qualitative }: Flag) => qualitative.fieldList.map(({ fieldValList }) => fieldValList!)

async function openForm(name: string): Promise<Flag> {
  await signInRegistered({ family: ['indicators'] })
  const flag = await read(name)
  await openScreen('/editFlagValues', { flagId: flag.id })
  return flag
}

test('a new range and reward add no measurement; a new value adds its own, once', async () => {
  const before = await openForm('我的血压')
  // Only the range of this field changes, so it must get no new measurement; the other field gets
  // 81 and must gain exactly one.
  await group('收缩压').getByRole('textbox', { name: '最低值' }).fill('')
  await group('舒张压').getByRole('textbox', { name: '当前值' }).fill('81')
  await group('舒张压').getByRole('textbox', { name: '单位' }).fill('kPa')
  await page.getByRole('textbox', { name: '达成奖励' }).fill('一双新鞋')
  // Has to be set before the save. The first attempt then fails while the values are being stored,
  // and the second shows whether repeating it stores something twice.
  await failNext('/qualitative/addQualitativeVal', { code: 1005 })
  await button('保存').click()
  await expect.element(page.getByText(/已有的数值不会换算/)).toBeVisible()
  await button('确认').click()
  await expect.element(page.getByText('操作失败，请重试')).toBeVisible()
  // What was typed must survive the failure, as the second save relies on it without filling
  // anything in again.
  await expect.element(page.getByRole('textbox', { name: '达成奖励' })).toHaveValue('一双新鞋')
  await button('保存').click()
  await button('确认').click()
  await isAt('/remindMeds')

  const after = await read('我的血压')
  // The emptied minimum leaves "-140" for the first field, and the untouched date must come back
  // as the very same reachTime.
  expect(after).toMatchObject({ target: '-140/60-90', reachReward: '一双新鞋', reachTime: before.reachTime })
  expect(after.qualitative.fieldList.map(({ unit }) => unit)).toEqual(['mmHg', 'kPa'])
  // Differences in length for each field: none for the range alone, and one for the 81 in spite of
  // two saves.
  expect(valuesOf(after).map((list, place) => list.length - valuesOf(before)[place]!.length)).toEqual([0, 1])
  expect(rangesOf(after)(0)).toEqual({ low: -Infinity, high: 140 })
})

test('who takes an odd number back has stored nothing yet', async () => {
  const before = await openForm('我的血压')
  // This change is sound in itself. It is made so that a save which stored the range before asking
  // about the odd 810 would be noticed in the target.
  await group('收缩压').getByRole('textbox', { name: '最高值' }).fill('150')
  await group('舒张压').getByRole('textbox', { name: '当前值' }).fill('810')
  await button('保存').click()
  await button('返回修改').click()
  await group('舒张压').getByRole('textbox', { name: '当前值' }).fill('81')
  // Read while the form is still open: going back from the question must leave the stored target
  // as it was.
  expect((await read('我的血压')).target).toBe(before.target)
  await button('保存').click()
  await isAt('/remindMeds')
  expect((await read('我的血压')).target).toContain('150')
})

test('another name is that of the indicator alone: its preset template keeps its own', async () => {
  const { id } = await openForm('血糖')
  await button('重命名').click()
  await page.getByRole('textbox', { name: '名称' }).fill('老妈血糖')
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).click()
  await expect.element(page.getByRole('heading', { level: 2, name: '老妈血糖' })).toBeVisible()
  // The same id proves that the indicator was renamed and not replaced, and the template inside it
  // is still called 血糖.
  expect(await read('老妈血糖')).toMatchObject({ id, name: '老妈血糖', qualitative: { name: '血糖' } })
  const templates = (await $read('/qualitative/getQualitativeList'))!
  expect(templates.some(({ name }) => name === '老妈血糖')).toBe(false)
})

test('another name for a template of his own leaves the name that the user gave his indicator', async () => {
  await signInRegistered()
  const fieldList = [{ fieldName: '腰围', unit: 'cm', target: 80, fluctuation: 5 }]
  // The template and the indicator start with different names, 围度 and 妈妈的围度, so that the test can
  // tell which of them the dialog changes.
  const body = { id: 0, name: '围度', flagName: '妈妈的围度', reachTime: 90, target: '75-85', fieldList }
  const { flagId } = (await $post('/qualitative/addQualitative', body)).data.data!
  await openScreen('/editFlagValues', { flagId })
  await button('重命名').click()
  await page.getByRole('textbox', { name: '名称' }).fill('身材')
  await page.getByRole('dialog').getByRole('button', { name: '保存' }).click()
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('妈妈的围度-身材')
  // Saving the form sends the other properties of the indicator along, its name included, so a
  // mix-up of the two names would be stored here.
  await page.getByRole('textbox', { name: '达成奖励' }).fill('一双新鞋')
  await button('保存').click()
  await isAt('/remindMeds')
  expect(await read('妈妈的围度')).toMatchObject({ reachReward: '一双新鞋', qualitative: { name: '身材' } })
})

test('the range of a situation is kept with its newest value, which stays the only one of its time', async () => {
  const before = await openForm('血糖')
  const meal = group('餐后2小时 血糖')
  await meal.getByRole('textbox', { name: '最高值' }).fill('')
  await button('保存').click()
  await expect.element(page.getByText('请填写范围的最低值和最高值')).toBeVisible()
  // The maximum was emptied while the minimum is still there, so the fault must point to the box
  // that lacks a number.
  await expect.element(meal.getByRole('textbox', { name: '最高值' })).toHaveFocus()
  await meal.getByRole('textbox', { name: '最高值' }).fill('8.5')
  await button('保存').click()
  await isAt('/remindMeds')

  const after = await read('血糖')
  const mealId = before.qualitative.selectTagList!.find(({ tagName }) => tagName === '餐后2小时')!.id
  // Only the situation's range moves, to 4.4-8.5; the overall one must stay at 3.9-6.1.
  expect([rangesOf(after)(0, mealId), rangesOf(after)(0)]).toEqual([
    { low: 4.4, high: 8.5 },
    { low: 3.9, high: 6.1 },
  ])
  // Time, number and tag describe a reading here. Its id is left out, because the newest value is
  // stored anew in place of the old one to carry the range.
  const readings = (flag: Flag) =>
    valuesOf(flag)[0]!.map(({ valCreateTime, fieldVal, tagId }) => `${valCreateTime} ${fieldVal} ${tagId}`)
  expect(readings(after)).toEqual(readings(before))
})
