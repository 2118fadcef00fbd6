/*
 * Drives the look panel on the real home screen and checks both what is drawn and what is stored.
 * Choices take effect with the tap, so the tests read the settings while the panel is still open,
 * then leave by "关闭" or "完成" to see which of them last. Classes on the screen are polled, because
 * they follow a tap only after the next drawing.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { localStore } from '@/shell/state/storage.ts'
import { readDarkAutoRange, readHeaderText, readSkinAccent } from '@/shell/looks/themeSettings.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { openHome } from '../../../tests/setup/home.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const choice = (name: string) => page.getByRole('radio', { name, exact: true })
const screen = () => document.querySelector('.remindMeds')!

beforeEach(async () => {
  // Without these flags the home screen could put its first-time questions over the buttons; the
  // view question, for one, is asked while isViewSelect is unset.
  for (const key of ['isGuide', 'isViewSelect'] as const) localStore.set(key, 'true')
  await signInVisitor()
})

async function openPanel(): Promise<void> {
  await button('外观设置').click()
  await expect.element(choice('经典')).toBeVisible()
}

async function enterTime(digits: string): Promise<void> {
  for (const digit of digits) await button(digit).click()
  await button('确定时间').click()
}

test('every choice shows at once, and all of them go unless they are confirmed', async () => {
  await openHome()
  await openPanel()
  await choice('豆沙粉').click()
  await choice('极简').click()
  expect(readSkinAccent()).toEqual({ skin: 'minimal', accent: 'pink' })
  await choice('陶土').click()
  await choice('深色').click()
  await expect.poll(() => screen().className).toMatch(/theme-minimal.*is-dark/)
  expect(document.body.classList).toContain('home-dark-minimal')

  // Closing must bring back skin and accent together, though both were already stored by the taps
  // above.
  await button('关闭').click()
  await expect.poll(() => screen().className).toMatch(/theme-classic/)
  expect(readSkinAccent()).toEqual({ skin: 'classic', accent: 'blue' })

  await openPanel()
  await choice('极简').click()
  await button('完成').click()
  expect(readSkinAccent().skin).toBe('minimal')
})

test('the night begins and ends when the user says so, also when he drops his other choices', async () => {
  // 19:30 lies before the usual start at 20:00 but after the new one at 19:00, so the same moment
  // turns dark only through the changed range.
  setClock('2026-03-10T19:30')
  await openHome()
  await openPanel()
  await choice('自动').click()
  await expect.element(page.getByText('每天 20:00–次日 06:30 使用深色')).toBeVisible()
  await button('调整').click()
  await button(/^开始/).click()
  await enterTime('1900')
  await expect.poll(() => screen().className).toMatch(/classic-dark/)
  // Two buttons are called "完成" while the range is edited; the first ends that edit and leaves the
  // panel open.
  await button('完成').first().click()
  await button('调整').click()
  await button(/^结束/).click()
  await enterTime('0700')
  await button('关闭').click()
  // The start was finished and stays at 1140 minutes. The end was typed but not finished, so it
  // falls back from 07:00 to 06:30, which is 390.
  expect(readDarkAutoRange()).toEqual({ start: 19 * 60, end: 6 * 60 + 30 })
  // The kept range covers 19:30, yet the screen is light again, since the automatic mode itself
  // was dropped.
  await expect.poll(() => screen().className).not.toMatch(/classic-dark/)
})

test('the own words in the header have eight characters', async () => {
  localStore.set('homeSkin', 'minimal')
  await openHome()
  await openPanel()
  const field = page.getByRole('textbox', { name: /左上角文案/ })
  await field.click()
  // Ten characters are typed; the last two must reach neither the field nor the store.
  await userEvent.keyboard('一二三四五六七八九十')
  await expect.element(field).toHaveValue('一二三四五六七八')
  expect(readHeaderText()).toBe('一二三四五六七八')
  await button('完成').click()
  await expect.element(button(/一二三四五六七八/)).toBeVisible()
})
