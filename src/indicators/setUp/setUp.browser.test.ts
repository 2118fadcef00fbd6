/*
 * Drives the forms for setting up indicators in a browser and compares what the backend has stored
 * afterwards. The tests cover a preset template, a group of the user's own, a change of unit and
 * the deletion of a template. Faults are provoked one after another in the same form, so each also
 * shows that earlier input has survived.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { $post, $read } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Several boxes bear the same name, so `at` picks one by its place on the screen, from 0.
 */
const box = (name: string, at = 0) => page.getByRole('textbox', { name }).nth(at)
const flags = async () => (await $read('/qualitative/getFlagList'))!

test('a template is taken up once, with a situation and its own range, also when the answer is lost', async () => {
  await signInRegistered()
  await openScreen('/listOfIndicators')
  await page.getByRole('button', { name: /^血糖/ }).click()
  await expect.element(page.getByRole('heading', { name: '添加血糖指标' })).toBeVisible()
  await button('立即开启').click()
  await expect.element(page.getByText('请输入指标名称')).toBeVisible()
  await expect.element(box('指标名称')).toHaveFocus()

  await box('指标名称').fill('妈妈的血糖')
  await box('单位').fill('mg/dL')
  await box('当前值').fill('5.2')
  await button('餐后2小时').click()
  // The chosen situation adds a second set of boxes, filled with a range of its own, while its
  // present value stays empty and holds the next save back.
  await expect.element(box('最低值', 1)).toHaveValue('4.4')
  await expect.element(box('最高值', 1)).toHaveValue('7.8')
  await button('立即开启').click()
  await expect.element(page.getByText('有未输入项！')).toBeVisible()
  await expect.element(box('当前值', 1)).toHaveFocus()
  await box('当前值', 1).fill('7.1')

  // Carried out, but without an answer: the form must recognise its own indicator and move on to
  // it.
  await failNext('/qualitative/addQualitative', { lost: true, done: true })
  await button('立即开启').click()
  await isAt('/newFlagsDetails')
  const stored = await flags()
  expect(router.currentRoute.value.query).toMatchObject({
    flagId: String(stored[0]!.id),
    qualitativeId: '4',
    index: '0',
  })
  // Ranges are stored as middle and half width: 3.9 to 6.1 becomes 5 ± 1.1. The situation's 4.4 to
  // 7.8 goes with its value, as 6.1 ± 1.7.
  expect(stored).toMatchObject([
    {
      name: '妈妈的血糖',
      target: '3.9-6.1',
      reachTime: expect.any(Number),
      qualitative: {
        selectTagList: [{ tagName: '餐后2小时' }],
        fieldList: [
          {
            unit: 'mg/dL',
            target: 5,
            fluctuation: 1.1,
            fieldValList: [{ fieldVal: '5.2' }, { fieldVal: '7.1', target: 6.1, fluctuation: 1.7 }],
          },
        ],
      },
    },
  ])
})

test('an indicator of his own has up to five fields, each with its unit; a refusal leaves the form as it is', async () => {
  await signInRegistered()
  await openScreen('/flagCustomMetrics', { type: 'create_custom', routePath: 'selectFlagList' })
  await box('指标组名称').fill('血压')
  await button('添加子指标').click()
  // The second row has its bounds the wrong way round, 70 to 50, which comes to light only once
  // the name of the group is accepted.
  for (const [at, [name, unit, lower, upper, value]] of [
    ['腰围', 'cm', '60', '80', '82'],
    ['体重', 'kg', '70', '50', '62'],
  ].entries()) {
    // "名称" is also part of the name of the group's box, which comes first, so the fields' names
    // begin at 1 while their other boxes begin at 0.
    await box('名称', at + 1).fill(name!)
    await box('单位', at).fill(unit!)
    await box('最低值', at).fill(lower!)
    await box('最高值', at).fill(upper!)
    await box('当前值', at).fill(value!)
  }
  await button('立即开启').click()
  await expect.element(page.getByText('该指标已存在')).toBeVisible()
  await box('指标组名称').fill('身体围度')
  await button('立即开启').click()
  await expect.element(page.getByText('范围下限不能大于上限！')).toBeVisible()
  await box('最低值', 1).fill('50')
  await box('最高值', 1).click()
  await userEvent.keyboard('70')

  await failNext('/qualitative/addQualitative', { code: 1005 })
  await button('立即开启').click()
  await expect.element(page.getByText('操作失败，请重试')).toBeVisible()
  // The refused save has kept the rows, so the next click can send them unchanged.
  await expect.element(box('名称', 2)).toHaveValue('体重')
  await button('立即开启').click()
  await expect.element(page.getByText('保存成功')).toBeVisible()
  // Each field has its piece of the target, joined by "/" in the order of the rows; 60 to 80 gives
  // 70 ± 10.
  expect(await flags()).toMatchObject([
    {
      target: '60-80/50-70',
      qualitative: {
        name: '身体围度',
        type: 'custom',
        fieldList: [
          { fieldName: '腰围', unit: 'cm', target: 70, fluctuation: 10 },
          { unit: 'kg', target: 60 },
        ],
      },
    },
  ])
})

test('another unit is asked about before it stands beside the values of another indicator', async () => {
  await signInRegistered({ family: ['indicators'] })
  // A name that looks like mark-up is read whole.
  const { id } = (await flags()).find(({ qualitative }) => qualitative.type === 'glucose')!
  // The question is built as HTML, so an unescaped name would lose its "<b>" and the text looked
  // for below would not be found.
  await $post('/qualitative/updateFlag', { id, name: '<b>血糖' })
  const before = await flags()
  await openScreen('/flagCustomMetrics', { type: 'glucose', id: 4 })
  await box('指标名称').fill('妈妈的血糖')
  await box('单位').fill('mg/dL')
  await box('当前值').fill('95')
  await button('立即开启').click()
  await expect.element(page.getByText(/“<b>血糖”用的是同一个单位/)).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await expect.element(button('立即开启')).toBeEnabled()
  // Cancelling must leave everything as it was: no new indicator, and no new unit on the one that
  // shares the template.
  expect(await flags()).toEqual(before)
})

test('a template of his own goes only when no indicator uses it', async () => {
  await signInRegistered({ family: ['indicators'] })
  // The template is taken from an indicator that exists, so it is certain to be in use.
  const { qualitative } = (await flags()).find((flag) => flag.qualitative.type === 'custom')!
  await openScreen('/flagCustomMetrics', { type: 'custom', id: qualitative.id })
  await button('删除指标模板').click()
  await expect.element(page.getByText('该指标已在健康日历中使用，请先删除对应的身体指标记录')).toBeVisible()
})
