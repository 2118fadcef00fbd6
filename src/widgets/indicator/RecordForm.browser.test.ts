/*
 * Tests RecordForm in a browser: what it accepts, what it hands to `onSubmit`, and what it keeps
 * when its props change or a save fails. `openForm` renders it with a plain indicator and gathers
 * the submitted rows, so that a test can check both their content and how often they were sent.
 * The first test uses the backend instead, and one renders the calculator TestBMI alone. Where a
 * time of day matters to validation, the clock is set before the form opens.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, ref, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { FieldRow, Flag } from '@/contract/qualitative.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { buildMetricCards } from '../case/metricCards.ts'
import { indicatorKind } from './indicatorCatalogue.ts'
import RecordForm from './RecordForm.vue'
import TestBMI from './TestBMI.vue'

type Props = InstanceType<typeof RecordForm>['$props']

/**
 * Names match by part unless `exact` is set. Buttons need the whole name, while `field` finds
 * '收缩压' also in a label that has a unit after it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByRole('textbox', { name })
const scene = (name: string) => page.getByRole('radio', { name })

/**
 * The position of a name becomes the field's id, starting at 0, and each field gets the range 5 ±
 * 1.1. `props` is spread last, so a test may replace any default; with an `onSubmit` of its own,
 * `submitted` stays empty.
 */
async function openForm(type: string, fieldNames: string[], props: Props = {}) {
  const submitted: FieldRow[][] = []
  const fieldList = fieldNames.map((fieldName, id) => ({ id, fieldName, unit: '', target: 5, fluctuation: 1.1 }))
  const screen = await render(RecordForm, {
    props: {
      open: true,
      qualitative: { name: '指标', fieldList, selectTagList: [{ id: 3, tagName: '空腹' }] },
      goals: indicatorKind(type),
      onSubmit: ({ fieldList: rows }: { fieldList: FieldRow[] }) => submitted.push(rows),
      ...props,
    } as Props,
  })
  return { screen, submitted }
}

test('a reading is stored; when that fails, what was typed stays', async () => {
  await signInVisitor()
  const created = await $post('/qualitative/addQualitative', { id: 1, name: '血压', fieldList: [] })
  if (!isSuccess(created.data)) throw new Error('no indicator')
  const id = created.data.data.flagId
  const read = async () => (await $get('/qualitative/getFlagById', { id })).data as Flag

  const { qualitative } = await read()
  const open = ref(true)
  // A request that throws becomes undefined and counts as no success, so the form closes only
  // after a good answer.
  const save = async ({ fieldList }: { fieldList: FieldRow[] }) => {
    const reply = await $post('/qualitative/addQualitativeVal', { ...qualitative, fieldList, id, flagId: id }).catch(
      () => undefined,
    )
    if (isSuccess(reply?.data)) open.value = false
  }
  // The screen's record is a plain one: the form shows what it writes into it all the same.
  const held = shallowRef(qualitative)
  // A function, so that each rendering reads `open` again and the form closes when `save` sets it
  // to false.
  const props = () => ({ open: open.value, qualitative: held.value, goals: indicatorKind('pressure'), onSubmit: save })
  await render(defineComponent({ render: () => h(RecordForm, props()) }))

  await failNext('/qualitative/addQualitativeVal', { code: 1005 })
  await field('收缩压').fill('150')
  // Enter leads on to the next field, and the Chinese full stop is taken as a decimal point:
  // '82。5' becomes 82.5.
  await userEvent.keyboard('{Enter}82。5')
  await button('添加记录').click()
  await expect.element(page.getByText('血压mmHg')).toBeVisible()
  await expect.element(field('舒张压')).toHaveValue('82.5')
  // The failed save must have left nothing behind in the backend, although the form shows the
  // values.
  expect(buildMetricCards([await read()], [])[0]).toMatchObject({ hasValue: false })

  // A second tap that follows at once would count as one.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await button('添加记录').click()
  await expect.element(page.getByRole('dialog', { name: '快速记录' })).not.toBeInTheDocument()
  expect(buildMetricCards([await read()], [])[0]).toMatchObject({
    valueText: '150/82.5',
    unit: 'mmHg',
    statusKey: 'high',
  })
})

test('a missing number is asked for, and a double tap records once', async () => {
  const { submitted } = await openForm('pressure', ['收缩压(mmHg)', '舒张压'])
  await field('收缩压').fill('120')
  await button('添加记录').click()
  await expect.element(page.getByText('请填写完整数据')).toBeVisible()
  // The focus goes to the empty field, which is why the next line can type 80 without a click.
  await expect.element(field('舒张压')).toHaveFocus()
  await userEvent.keyboard('80')
  await button('添加记录').dblClick()
  // The whole list is compared: one submission with two rows. A second one from the double tap
  // would add another entry.
  expect(submitted.map((rows) => rows.map(({ fieldVal }) => fieldVal))).toEqual([['120', '80']])
})

test('a slow save is not sent twice', async () => {
  // Holds the resolve function of the latest save, so the test decides when it ends.
  let answer = () => {}
  const onSubmit = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)))
  await openForm('weight', ['体重'], { onSubmit })
  await field('体重').fill('60')
  await button('添加记录').click()
  // Longer than the time in which a second tap counts as part of the first, so a button that is
  // still disabled now is waiting for the save.
  await new Promise((resolve) => setTimeout(resolve, 600))
  await expect.element(button('添加记录')).toBeDisabled()
  answer()
  await button('添加记录').click()
  // One call from before the answer and one from after it: the button works again once the save
  // has ended.
  expect(onSubmit).toHaveBeenCalledTimes(2)
})

test('a time that no clock shows holds the save back and gives way to the one before', async () => {
  setClock('2027-03-10T10:20')
  const { screen, submitted } = await openForm('glucose', ['血糖'])
  await field('血糖').fill('5.6')
  // The screen has read the indicator anew.
  await screen.rerender({
    qualitative: { fieldList: [{ id: 0, fieldName: '血糖', unit: '', target: 5, fluctuation: 1.1 }] },
  })
  await expect.element(field('血糖')).toHaveValue('5.6')
  await field('时间').fill('830')
  await userEvent.keyboard('{Tab}')
  await expect.element(field('时间')).toHaveValue('08:30')
  // No clock shows 24:60. The tap brings a message and puts 08:30 back without submitting; the
  // next tap then submits that time.
  await field('时间').fill('2460')
  await button('添加记录').click()
  await expect.element(page.getByText('时间格式不正确，如 08:22')).toBeVisible()
  await expect.element(field('时间')).toHaveValue('08:30')
  expect(submitted).toEqual([])
  await button('添加记录').click()
  expect(submitted[0]?.[0]?.valCreateTime).toMatch(/ 08:30:\d\d$/)
})

test('nothing was measured at a time to come, but a reading that has one may keep it', async () => {
  setClock('2027-03-10T02:02')
  const { screen, submitted } = await openForm('glucose', ['血糖'])
  await field('血糖').click()
  // The comma is dropped and the slash ends the number, so 1250 is left.
  await userEvent.keyboard('1,250/80')
  await userEvent.tab()
  await expect.element(field('血糖')).toHaveValue('1250')
  await field('血糖').fill('5.6')
  // 23:10 is still to come at 02:02 and is refused. The 202 typed afterwards reads as 02:02, the
  // present minute, which is allowed.
  await field('时间').fill('2310')
  await button('添加记录').click()
  await expect.element(page.getByText('测量时间还没到，请检查日期和时间')).toBeVisible()
  await field('时间').fill('202')
  await button('添加记录').click()
  expect(submitted.map(([row]) => row?.valCreateTime?.slice(0, 16))).toEqual(['2027-03-10 02:02'])

  await screen.rerender({ open: false })
  // This reading already carries 23:10, later than the clock, and can still be saved. The form was
  // closed first, so that it opens anew with this data.
  await screen.rerender({ open: true, initialData: { createTime: '2027-03-10 23:10:00' } })
  await button('保存修改').click()
  expect(submitted[1]?.[0]?.valCreateTime).toMatch(/^2027-03-10 23:10/)
})

test('an edit keeps date, time, note and situation; the pickers of the screen change them', async () => {
  const onOpenDatePicker = vi.fn()
  const onOpenTimePicker = vi.fn()
  const onClose = vi.fn()
  // Makes a new object at each call, so that the later rerender passes equal data under another
  // identity; the edited note must survive that. The `tagId` is a string here, though the ids in
  // the list are numbers.
  const initialData = () => ({ createTime: '2024-03-05 08:07:30', remark: '早起', tagId: '3' })
  const qualitative = {
    selectTagList: [
      { id: 3, tagName: '空腹' },
      { id: 4, tagName: '餐后' },
    ],
    fieldList: [{ id: 8, fieldName: '血糖', unit: '', target: 5, fluctuation: 1.1, fieldVal: '5.6' }],
  }
  const events = { onOpenDatePicker, onOpenTimePicker, onClose } as object
  const { screen, submitted } = await openForm('glucose', [], {
    qualitative,
    initialData: initialData(),
    externalTime: true,
    ...events,
  })
  await expect.element(page.getByRole('heading', { name: '编辑记录' })).toBeVisible()
  await expect.element(scene('空腹')).toBeChecked()
  await field('备注').fill('早起，头晕')
  await screen.rerender({ initialData: initialData() })

  await field('日期').click()
  await field('时间').click()
  // With `externalTime`, a click on either field calls the screen's picker once, with the value
  // shown: the time without its seconds.
  expect([onOpenDatePicker.mock.calls, onOpenTimePicker.mock.calls]).toEqual([[['2024-03-05']], [['08:07']]])
  await button('保存修改').click()
  expect(submitted[0]?.[0]).toMatchObject({ fieldVal: '5.6', remark: '早起，头晕', tagId: '3' })
  expect(submitted[0]?.[0]?.valCreateTime).toMatch(/^2024-03-05 08:07:\d\d$/)
  await scene('餐后').click()
  // A second tap on the chosen situation takes the choice back, which leaves 整体 checked.
  await scene('餐后').click()
  await expect.element(scene('整体')).toBeChecked()

  await expect.element(button('保存修改')).toBeEnabled()
  await button('关闭').click()
  // Closing a changed form asks first. `onClose` may be called only once the changes are given up.
  await button('继续编辑').click()
  expect(onClose).not.toHaveBeenCalled()
  await button('关闭').click()
  await button('放弃修改').click()
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  // Without `initialData` the reopened form is a new record, and nothing of the edited one may
  // remain in it.
  await screen.rerender({ open: false, initialData: undefined })
  await screen.rerender({ open: true })
  await expect.element(page.getByRole('heading', { name: '快速记录' })).toBeVisible()
  await expect.element(field('备注')).toHaveValue('')
  await expect.element(field('时间')).toHaveValue('')
})

test('the range is that of the situation chosen', async () => {
  // The range of a situation comes from a value recorded in it: 6.1 ± 1.7 gives 4.4 to 7.8, while
  // the field's own 5 ± 1.1 gives 3.9 to 6.1.
  const after = { createTime: '2025-03-05 08:00:00', tagId: 3, target: 6.1, fluctuation: 1.7 }
  const glucose = { id: 8, fieldName: '血糖', unit: '', target: 5, fluctuation: 1.1, fieldValList: [after] }
  const qualitative = {
    fieldList: [glucose],
    selectTagList: [{ id: 3, tagName: '餐后' }],
  } as unknown as Props['qualitative']
  await openForm('glucose', [], { qualitative })
  await expect.element(page.getByText('正常范围: 3.9 ~ 6.1')).toBeVisible()
  await scene('餐后').click()
  await expect.element(page.getByText('正常范围: 4.4 ~ 7.8')).toBeVisible()
})

test('a weight is judged by the calculator', async () => {
  await openForm('weight', ['体重'])
  await field('体重').fill('80')
  await button('点击测一测BMI值').click()
  await expect.element(field('体重(kg):')).toHaveValue('80')
  // 1.8 would be a height in metres; the calculator expects centimetres and refuses it.
  await field('身高(cm):').fill('1.8')
  await button('计算').click()
  await expect.element(page.getByText('请检查体重(kg)和身高(cm)')).toBeVisible()
  await field('身高(cm):').fill('180')
  await button('计算').click()
  // 80 / 1.8² is about 24.69 and shows as 24: the decimals are cut, not rounded.
  await expect.element(page.getByText('你的BMI测算结果为：24 属于超重\u00a0，建议体重59kg～77kg')).toBeVisible()
  await expect.element(button('点击重测BMI值')).toBeVisible()
})

test('a weight in another unit is none in kg', async () => {
  // The unit is not kg, so the 125 must not be carried over to the calculator as a weight.
  const fieldList = [{ id: 1, fieldName: '体重', unit: '斤', target: '', fluctuation: '' }]
  await openForm('weight', [], { qualitative: { name: '体重', fieldList } })
  await field('体重').fill('125')
  await button('点击测一测BMI值').click()
  await expect.element(field('体重(kg):')).toHaveValue('')
})

test('beside a weight field the calculator shows its own result', async () => {
  const { rerender } = await render(TestBMI, { props: { currentWeight: '' } })
  await button('点击测一测BMI值').click()
  // The weight arrives after the calculator was opened and must still count: 60 / 1.8² is about
  // 18.52, shown as 18.
  await rerender({ currentWeight: '60' })
  await field('身高(cm):').fill('180')
  await button('计算').click()
  await expect.element(page.getByText('你的BMI测算结果为：18 属于正常\u00a0体重控制不错哦！')).toBeVisible()
})

test('the field that the keyboard came for stays in view', async () => {
  await openForm('custom', ['甲', '乙', '丙', '丁'])
  await field('备注').click()
  const view = window.visualViewport!
  // Imitates a keyboard that takes 450 pixels: the visible height shrinks while the window keeps
  // its own, and the resize event announces it.
  vi.spyOn(view, 'height', 'get').mockReturnValue(window.innerHeight - 450)
  view.dispatchEvent(new Event('resize'))
  await vi.waitFor(() => {
    const [note, save] = [field('备注'), button('添加记录')].map((part) => part.element().getBoundingClientRect())
    expect(save!.bottom).toBeLessThan(window.innerHeight - 450)
    // The note has to end above the save button, which itself ends above the keyboard.
    expect(note!.bottom).toBeLessThan(save!.top)
  })
  // Gives the shared `visualViewport` its real height back.
  vi.restoreAllMocks()
})
