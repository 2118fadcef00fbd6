/*
 * Starts the application in a plain browser and in each known shell, and reads what it has stored
 * about its host. For the shells the storage is then emptied and the page reloaded.
 */
import { expect, test } from 'vitest'
import { shells } from '../../sandbox/phone/shells.ts'
import { openApp } from '../setup/openApp.ts'

test('the application starts in a plain browser', async () => {
  const page = await openApp()
  await page.getByText('全家人的健康守卫').waitFor()
  expect(await page.title()).toBe('Dosiva')
  expect(await page.evaluate(() => localStorage.getItem('phoneModel'))).toBe('unKnow')
})

test.each(shells)(
  'the application knows that %s hosts it, and the phone outlives an emptied storage',
  async (shell) => {
    const page = await openApp({ shell, path: '/my', phone: { ring: '风铃' } })
    const known = () => page.evaluate(() => [localStorage.getItem('phoneModel'), window.sandboxPhone.settings.ring])
    expect(await known()).toEqual([shell, '风铃'])
    await page.evaluate(() => localStorage.clear())
    await page.reload()
    // The shell's name has to be found out anew after clear(), while the ring tone must come back
    // from the phone's own settings.
    expect(await known()).toEqual([shell, '风铃'])
  },
)
