/*
 * Plays through the ringtone screen on a simulated OpenHarmony phone. The tone shown, the tone set
 * on the device and the one stored in the account are compared after quick, refused and
 * unsupported choices. The phone is prepared before the screen opens, and a failure or delay
 * before the click that meets it.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $get } from '@/shell/backend/http.ts'
import { failNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

const tone = (name: string) => page.getByRole('radio', { name })
const shows = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const savedId = async () => (await $get('/system/getAudioList')).data![0]!.checkAudioId

test('the device rings with the tone that was chosen last', async () => {
  const phone = hostedBy('OpenHarmony')
  phone.set({ ring: '水滴' })
  await signInVisitor()
  await openScreen('/ringSetting')
  await expect.element(tone('水滴')).toBeChecked()

  // The save of 木琴 hangs while 轻钟 is chosen; its late end must not bring 木琴 back.
  const release = await holdNext('/system/checkAudio')
  await tone('木琴').click()
  await tone('轻钟').click()
  await expect.poll(() => phone.settings.ring).toBe('轻钟')
  await release()
  await expect.element(tone('轻钟')).toBeChecked()
  expect(phone.settings.ring).toBe('轻钟')

  // A refused save leaves both the screen and the device at the previous tone.
  await failNext('/system/checkAudio', { code: 1005 })
  await tone('清晨').click()
  await shows('铃声保存失败')
  await expect.element(tone('轻钟')).toBeChecked()
  expect(phone.settings.ring).toBe('轻钟')

  await tone('跟随系统').click()
  await expect.poll(() => phone.settings.ring).toBe('跟随系统')
})

test('a shell that can’t set the tone says so, and the choice stays saved', async () => {
  hostedBy('OpenHarmony').answers('applyMedicineRing', { value: false })
  await signInVisitor()
  await failNext('/system/getAudioList', { status: 500 })
  await openScreen('/ringSetting')
  await expect.element(tone('跟随系统')).not.toBeChecked()
  await page.getByRole('button', { name: '重试' }).click()
  await expect.element(tone('跟随系统')).toBeChecked()
  await tone('木琴').click()
  await shows('当前鸿蒙客户端还不能把铃声写到本机，需要更新客户端')
  // The screen returns to the tone that the device still has, while the account keeps the new
  // choice.
  await expect.element(tone('跟随系统')).toBeChecked()
  expect(await savedId()).toBe(3)
})
