/*
 * Walks through the goal screens in a real browser, against a backend that keeps what is posted.
 * Each test signs in afresh and opens a screen by its path. It then acts through roles and visible
 * text, and reads the stored indicators back, because a message on the screen does not prove what
 * was saved. Refused and lost answers are arranged just before the click they are meant for.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { $post, $read } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { isFormBegun } from '@/shell/navigation/typedInput.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const field = (name: string | RegExp) => page.getByRole('textbox', { name })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const flags = async () => (await $read('/qualitative/getFlagList'))!
const valuesOf = async (id: number) =>
  (await $read('/qualitative/getFlagById', { id }))!.qualitative.fieldList.map(({ fieldValList }) =>
    fieldValList!.map(({ fieldVal }) => fieldVal),
  )

/**
 * Puts a blood pressure indicator in place without the form, with 130 and 85 as its only values.
 * Both lie inside the target 90-140/60-90, so it begins as normal. The date in the past keeps them
 * older than whatever a test adds.
 */
async function trackPressure() {
  const { fieldList } = (await $read('/qualitative/getQualitativeList'))!.find(({ name }) => name === '血压')!
  const rows = fieldList.map((one, at) => ({ ...one, fieldVal: [130, 85][at]!, valCreateTime: '2026-01-02 08:00:00' }))
  return (
    await $post('/qualitative/addQualitative', {
      id: 1,
      name: '血压',
      target: '90-140/60-90',
      reachTime: 30,
      fieldList: rows,
    })
  ).data.data!.flagId as number
}

test('a goal with a template of its own is made once, also when the answer is lost, and Back leaves its form too', async () => {
  await signInRegistered()
  await openScreen('/addFlag01')
  await expect.element(button('血压')).toHaveAttribute('aria-pressed', 'true')
  await button('指标').click()
  // Eleven characters, none, and a name that is in the list already: each is refused with its own
  // words, and the dialog stays open for the next try.
  for (const [name, problem] of [
    ['一二三四五六七八九十一', '身体指标名称不能超过10位!'],
    ['', '身体指标名称不能为空'],
    ['血压', '身体指标名称已存在'],
  ]) {
    await field('自定义名称').fill(name!)
    await button('完成').click()
    await message(problem!)
  }
  await field('自定义名称').fill('走路')
  await button('完成').click()
  await button('添加').click()
  await message('请输入达成时间！')
  await page.getByText('请选择达成时间').click()
  await button('长期有效').click()
  await field('指标1的名称和单位').fill('步数/步')
  await field(/目标值/).fill('8000')
  await button('添加').click()
  await message('有未输入项！')
  await field(/当前值/).fill('5200')
  expect(isFormBegun()).toBe(true)
  // The goal is stored but its answer never arrives. The form has to find that out and go on to
  // the details; sending it again would leave two goals, which the count below rules out.
  await failNext('/qualitative/addQualitative', { lost: true, done: true })
  await button('添加').click()
  await isAt('/flagsDetails')
  await expect.element(page.getByRole('strong')).toHaveTextContent('5200')
  expect(isFormBegun()).toBe(false)
  // Long term is 36500 days and the first day counts as one, so 1 / 36500 is floored to 0.
  await message('时间进度: 0%')
  expect((await flags()).filter(({ qualitative }) => qualitative.name === '走路')).toHaveLength(1)
  await button('返回').last().click()
  await isAt('/remindMeds')
})

test('a changed reward measures nothing, a changed value is stored once', async () => {
  await signInRegistered()
  const id = await trackPressure()
  await openScreen('/editFlag', { id })
  await expect.element(page.getByRole('heading', { name: '血压' })).toBeVisible()
  await field('达成奖励').fill('去看海')
  await field(/当前值/)
    .first()
    .fill('126')
  // A refusal must leave the typed input in place, so that the same button can simply be pressed
  // again.
  await failNext('/qualitative/updateFlag', { code: 401, msg: '现在不能保存' })
  await button('保存').click()
  await message('现在不能保存')
  expect(isFormBegun()).toBe(true)
  await button('保存').click()
  await isAt('/flagsDetails')
  await message('目标: 去看海')
  expect(isFormBegun()).toBe(false)
  // Only the box that was typed into adds a value: 126 joins 130, while the untouched 85 is not
  // stored a second time.
  expect(await valuesOf(id)).toEqual([['130', '126'], ['85']])
  expect((await flags())[0]?.target).toBe('90-140/60-90')
  await back()
  await isAt('/remindMeds')
})

test('an emptied box is no value; "当前正常" stands only where it is true', async () => {
  await signInRegistered()
  const id = await trackPressure()
  await openScreen('/flagsDetails', { qualitativeId: id })
  await message('当前正常')
  await button('记录新数据').click()
  await field('收缩压').click()
  await userEvent.keyboard('168')
  await field('舒张压').fill('')
  await button('确认').click()
  await message('168/85')
  // This looks once and doesn't wait, so it must follow the wait for 168/85. 168 is above the
  // upper bound of 140.
  expect(page.getByText('当前正常').query()).toBeNull()
  expect(await valuesOf(id)).toEqual([['130', '168'], ['85']])
})

test("a template of one's own gets another name, and goes only when no indicator needs it", async () => {
  await signInRegistered()
  const row = { fieldName: '腰围', target: 80, fieldVal: 85 }
  const { flagId } = (
    await $post('/qualitative/addQualitative', { id: 0, name: '腰围', reachTime: 30, fieldList: [row] })
  ).data.data!
  await openScreen('/addFlag01', { name: '自定义' })
  // A long press: the finger is lifted only after the menu has appeared, whatever time that takes.
  // The events are sent to the element directly, as a click would be over too soon.
  const hold = async (name: string) => {
    // Nobody can touch it before the last dialog is gone.
    await expect
      .poll(() => [...document.querySelectorAll('.van-overlay')].some((cover) => cover.checkVisibility()))
      .toBe(false)
    await expect.element(button(name)).toBeVisible()
    button(name).element().dispatchEvent(new Event('touchstart'))
    await expect.element(button('编辑')).toBeVisible()
    button(name).element().dispatchEvent(new Event('touchend'))
  }
  await hold('腰围')
  await button('编辑').click()
  await page.getByRole('textbox', { name: '名称', exact: true }).fill('腰')
  await button('确认').click()
  // Names are matched exactly, so finding this button proves that the new name is shown.
  await hold('腰')
  await button('删除').click()
  await message('请先将对应的身体指标删除!')
  await button('确认').click()
  expect((await flags())[0]?.qualitative.name).toBe('腰')

  // With its only indicator gone the template is free. The screen is left and opened again, so
  // that it no longer goes by the old list.
  await $post('/qualitative/deleteFlag', { id: flagId })
  await back()
  await $routPush('/addFlag01')
  await hold('腰')
  await button('删除').click()
  await button('确认').click()
  await message('操作成功~')
  expect((await $read('/qualitative/getQualitativeList'))!.some(({ name }) => name === '腰')).toBe(false)
})
