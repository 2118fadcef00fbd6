/*
 * Mounts the card gallery under a simulated shell and checks what reaches that shell. Each test
 * names the shell with hostedBy before it renders, and afterwards reads the actions that the phone
 * has recorded, so the messages sent count as well as what is on screen.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { hostedBy } from '../../../tests/setup/phone.ts'
import CardGallery from './CardGallery.vue'

const tile = (name: string) => page.getByRole('button', { name })
const add = page.getByRole('button', { name: '添加至桌面' })
/**
 * query() gives null where nothing matches, so this waits until the add button has left the page
 * together with its sheet.
 */
const sheetClosed = () => expect.poll(() => add.query()).toBeNull()

test('Android adds the card in view, and tells what to do if it is missing until nobody wants to hear it', async () => {
  const phone = hostedBy('Android')
  await render(CardGallery)
  const added = () =>
    phone.actions.filter(({ action }) => action === 'addWidgetToAndroid').map(({ payload }) => payload)

  await tile('吃药卡片1x2').click()
  await expect.element(page.getByText('即将上架')).toBeVisible()
  await expect.element(add).toBeDisabled()
  await page.getByRole('button', { name: '关闭' }).click()
  await sheetClosed()

  await tile('喝水提醒卡片 2x4').click()
  await add.click()
  await page.getByRole('button', { name: '不再提示' }).click()
  await sheetClosed()
  await tile('每日健康 2x2').click()
  await add.click()
  await sheetClosed()
  // These are the tabs of 喝水提醒卡片 2x4 and 每日健康 2x2, in the order of the clicks; the announced card
  // 7 has sent nothing.
  expect(added()).toEqual([6, 0])
  // 不再提示 was chosen after the first card, so the second one must not bring the hint back.
  expect(page.getByRole('button', { name: '我知道了' }).query()).toBeNull()
})

test('HarmonyOS explains how it is done by hand', async () => {
  const phone = hostedBy('HOM')
  await render(CardGallery)
  await page.getByText('噪音检测 2x2').click()
  await page.getByRole('button', { name: '如何添加' }).click()
  await page.getByRole('button', { name: '我知道了' }).click()
  expect(phone.actions).toEqual([])
})
