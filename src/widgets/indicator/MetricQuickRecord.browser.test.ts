/*
 * Tests the correction of stored readings in MetricQuickRecord, from the opened form to what the
 * backend then holds. A test first stores an indicator with its readings through `track`, whose
 * returned function fetches the indicator anew at each call. `correct` puts the component on a
 * small screen and opens the first reading, and `save` submits it. What was stored is then
 * compared with a fresh fetch, or the form itself is looked at when storing fails.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, useTemplateRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { FieldRow, Flag } from '@/contract/qualitative.ts'
import { readingsOf } from '@/domain/readings.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { waitLong } from '../../../tests/setup/longWait.ts'
import MetricQuickRecord from './MetricQuickRecord.vue'

/** The two preset templates: the second has its own range after a meal. */
const [pressure, glucose] = [1, 4]

/**
 * The rows go in by one request, after the indicator exists, because they need the `flagId` that
 * its creation returns.
 */
async function track(template: number, rows: FieldRow[]): Promise<() => Promise<Flag>> {
  await signInVisitor()
  const { data } = await $post('/qualitative/addQualitative', { id: template, name: '', fieldList: [] })
  if (!isSuccess(data)) throw new Error('no indicator')
  const id = data.data.flagId
  await $post('/qualitative/addQualitativeVal', { id, flagId: id, fieldList: rows })
  return async () => (await $read('/qualitative/getFlagById', { id }))!
}

/**
 * Cuts the time to minutes and joins the values of one reading: '2025-03-05 08:07:31' with 145 and
 * 88 becomes ['2025-03-05 08:07', '', '145/88'].
 */
const shown = (flag: Flag) =>
  readingsOf(flag.qualitative).map(({ time, sceneName, values }) => [
    time.slice(0, 16),
    sceneName,
    values.map(({ value }) => value.fieldVal).join('/'),
  ])

/**
 * `edit` is a method of the component, so a host with a button has to call it. The ref is filled
 * when the host is mounted, and is therefore read at the click.
 */
async function correct(flag: Flag): Promise<void> {
  const screen = defineComponent({
    setup() {
      const quickRecord = useTemplateRef<InstanceType<typeof MetricQuickRecord>>('quickRecord')
      const edit = () => quickRecord.value?.edit(flag, readingsOf(flag.qualitative)[0]!)
      return () => h('div', [h('button', { onClick: edit }, '编辑'), h(MetricQuickRecord, { ref: 'quickRecord' })])
    },
  })
  await render(screen)
  await page.getByRole('button', { name: '编辑' }).click()
}
const save = () => page.getByRole('button', { name: '保存修改' }).click()

test('a corrected reading gets the value that it lacked, once, and keeps its time', async () => {
  const valCreateTime = '2025-03-05 08:07:31'
  const read = await track(pressure, [{ id: 2, fieldVal: '150', valCreateTime }])
  await correct(await read())
  await expect.element(page.getByRole('textbox', { name: '收缩压' })).toHaveValue('150')
  await page.getByRole('textbox', { name: '收缩压' }).fill('145')
  await page.getByRole('textbox', { name: '舒张压' }).fill('88')
  // The next call that adds a value is made to fail, yet the save must end in success with a
  // single reading of 145/88.
  await failNext('/qualitative/addQualitativeVal', { lost: true, done: true })
  await save()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  expect(shown(await read())).toEqual([['2025-03-05 08:07', '', '145/88']])
  // `shown` drops the seconds, so the 31 of the original time is checked here.
  expect(readingsOf((await read()).qualitative)[0]!.time).toBe(valCreateTime)
})

test('a reading can be corrected without the value that it never had', async () => {
  const read = await track(pressure, [{ id: 2, fieldVal: '150', valCreateTime: '2025-03-05 08:07:00' }])
  await correct(await read())
  // The reading had a 收缩压, so emptying that field blocks the save. 舒张压 was never there and may
  // stay empty.
  await page.getByRole('textbox', { name: '收缩压' }).fill('')
  await save()
  await expect.element(page.getByText('请填写完整数据')).toBeVisible()
  await page.getByRole('textbox', { name: '收缩压' }).fill('145')
  await save()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  expect(shown(await read())).toEqual([['2025-03-05 08:07', '', '145']])
})

test('a reading that belongs to another situation leaves the range there as it was', async () => {
  const at = { id: 8, valCreateTime: '2025-03-05 08:07:00', valTarget: 5, valFluctuation: 1.1 }
  const afterMeal = {
    ...at,
    fieldVal: '7',
    tagId: 4,
    valCreateTime: '2025-03-04 12:00:00',
    valTarget: 6.1,
    valFluctuation: 1.7,
  }
  // The first row has no `tagId` and the range 5 ± 1.1; the second belongs to the situation after
  // a meal, with 6.1 ± 1.7.
  const read = await track(glucose, [{ ...at, fieldVal: '7.1' }, afterMeal])
  const flag = await read()
  flag.qualitative.selectTagList = flag.qualitative.tagList
  await correct(flag)
  await page.getByRole('radio', { name: '餐后2小时' }).click()
  await save()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  const stored = await read()
  expect(shown(stored)).toEqual([
    ['2025-03-05 08:07', '餐后2小时', '7.1'],
    ['2025-03-04 12:00', '餐后2小时', '7'],
  ])
  // The moved reading takes the target 6.1 of its new situation instead of bringing its 5 along.
  // `toMatchObject` converts nothing, so the number and the string are told apart.
  expect(stored.qualitative.fieldList[0]!.fieldValList).toMatchObject([{ target: 6.1 }, { target: '6.1' }])
})

test('a value that is being stored keeps its form, and is still there when that fails', async () => {
  const read = await track(glucose, [{ id: 8, fieldVal: '5', valCreateTime: '2025-03-05 08:07:00' }])
  await correct(await read())
  // The answer is held until `answer()` is called, which leaves time to close and reopen the form
  // while the save is pending.
  const answer = await holdNext('/qualitative/updateQualitativeVal', { code: 401, msg: '稍后再试' })
  await page.getByRole('textbox', { name: '血糖' }).fill('6')
  await save()
  await page.getByRole('button', { name: '关闭' }).click()
  await expect.element(page.getByText('正在保存，请稍候')).toBeVisible()
  waitLong()
  // The first attempt to close was refused with a message; after `waitLong` the same button closes
  // the form, though the answer is still out.
  await page.getByRole('button', { name: '关闭' }).click()
  await expect.element(page.getByRole('textbox', { name: '血糖' })).not.toBeInTheDocument()
  await page.getByRole('button', { name: '编辑' }).click()
  await answer()
  await expect.element(page.getByText('稍后再试')).toBeVisible()
  // The reopened form shows the 6 that was typed, not the stored 5.
  await expect.element(page.getByRole('textbox', { name: '血糖' })).toHaveValue('6')
  await save()
  await expect.element(page.getByRole('textbox', { name: '血糖' })).not.toBeInTheDocument()
})
