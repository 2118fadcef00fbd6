/*
 * Drives the plant collection in a real browser, from the list through the sheets that open over
 * it to the switch for plants on the home screen. Each test signs in before it opens the screen,
 * and stages a failing or bare reply before the action that asks for it. Elements are found by
 * visible text or accessible name, so a change of wording breaks these tests as surely as a change
 * of behaviour.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { Plant } from '@/contract/plant.ts'
import { plantShowsAtHome } from '@/shell/records/todayPlant.ts'
import { answerNext, failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

/**
 * A string must match the whole name, so 第3阶段 would not find 第3阶段，未解锁; a regular expression may
 * match a part, whatever `exact` says.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()

test('a growing plant opens at its stage, and what is to come stays hidden', async () => {
  await signInRegistered({ family: ['explore'] })
  await openScreen('/plantCollection')
  await expect.element(button(/向日葵.*已点亮.*收集/)).toBeVisible()
  await button(/木槿/).click()
  await shows('暂未解锁 · 按时服药满11天唤醒它')

  // The second sheet to open: its parts are made before it is laid out.
  await button(/向日葵/).click()
  await shows('5 / 5')
  await button('返回图鉴').click()
  await button(/郁金香/).click()
  await shows('2 / 5')
  // Asks what really lies on top in the middle of the window, 20 pixels below the upper edge of
  // the stage. A check for visibility would also pass for a stage that is covered.
  const middle = () =>
    document.elementFromPoint(innerWidth / 2, button('第2阶段').element().getBoundingClientRect().top + 20)
  await expect.poll(() => middle()?.closest('button')?.ariaLabel).toBe('第2阶段')
  // Stages count from 0 in isStageLocked: with a clockCount of 2, stage 1 is open (1 > 1 is false)
  // and stage 2, the third, is locked (2 > 1).
  await button('第3阶段，未解锁').click()
  await shows('3 / 5')
  await expect.element(page.getByRole('dialog', { name: '郁金香' })).toHaveLength(1)
  await button('第2阶段').click()
  await expect.element(page.getByRole('dialog', { name: '郁金香' })).toHaveLength(2)
  await button('关闭').last().click()
  await button('返回图鉴').click()
})

test('the plants are found by name and by how far they are; a failure is not shown as none', async () => {
  await signInRegistered({ family: ['explore'] })
  await openScreen('/plantCollection')
  const field = page.getByPlaceholder('按名称搜索...')
  await field.fill(' 郁金香 ')
  await expect.element(button(/向日葵/)).not.toBeInTheDocument()
  await page.getByRole('tab', { name: '已收集' }).click()
  await shows('未找到符合条件的植物')
  await button('清空').click()
  await expect.element(field).toHaveValue('')
  // Clearing empties the name only. The tab still holds, and nothing of this family is listed
  // under it, with or without a name.
  await shows('未找到符合条件的植物')

  await failNext('/plant/list', { code: 1005 })
  await page.getByRole('tab', { name: '未解锁' }).click()
  await shows('植物没有加载出来')
  await button('重试').click()
  await expect.element(button(/木槿/)).toBeVisible()
})

test('a plant without stages, categories or a mission shows what is there, and the home screen can do without plants', async () => {
  await signInRegistered()
  // Without stages pictureOf gives undefined, and an empty `rare` falls through to 'rarest' in
  // rarityOf.
  const bare: Plant = {
    id: 1,
    name: '苔',
    ename: '',
    tags: [],
    rare: '',
    meaning: '',
    story: '',
    stages: [],
    clockCount: 0,
  }
  // The second plant is woken but has no stages: isWoken is true with 3, isGrown is false as 3 is
  // not 0.
  await answerNext('/plant/list', {
    collectedCount: 0,
    collectedRareCount: 0,
    totalClockCount: 0,
    list: [bare, { ...bare, id: 2, name: '蕨', clockCount: 3 }],
  })
  await openScreen('/plantCollection')
  await button(/苔/).click()
  await shows('暂未解锁 · 坚持打卡来唤醒它')
  await button(/蕨/).click()
  await button('返回图鉴').click()

  const control = page.getByRole('switch', { name: '首页展示' })
  await expect.element(control).toBeChecked()
  await control.click()
  expect(plantShowsAtHome()).toBe(false)
})
