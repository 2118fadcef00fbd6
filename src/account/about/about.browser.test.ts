/*
 * Mounts the page on a simulated phone and reads from the phone's recorded actions what a tap on
 * the update row sets off. Each shell has its own way to fetch a newer version, and some rows
 * expect none.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { ShellName } from '@/contract/native.ts'
import { answerNext, signInRegistered } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import AboutUs from './AboutUs.vue'

// Versions compare by number: as text, 1.10.0 would come before 1.9.0.
test.each<[ShellName, installed: string, published: string, fetches?: string]>([
  ['Android', '1.9.0', '1.10.0', 'downloadApp'],
  ['Android', '1.2.3', '1.3.0'],
  ['Android', '', '1.3.0'],
  ['HOM', '2.0.0', '2.0.1', 'download_app'],
  ['HOM', '2.1.0', '2.0.1'],
  ['IOS', '2.0.0', '2.0.1', 'jumpMarket'],
  ['OpenHarmony', '2.0.0', '2.0.1'],
])('%s %s, with %s published, fetches it by %s', async (shell, version, published, fetches) => {
  const phone = hostedBy(shell)
  phone.set({ version, newerVersion: true })
  await signInRegistered()
  // Every type gets the same version, so it doesn't matter which entry belongs to the shell.
  await answerNext(
    '/user/getVersionList',
    ([1, 3, 4, 5] as const).map((type) => ({ type, version: published, description: '' })),
  )
  await render(AboutUs)
  const row = page.getByRole('button', { name: '检查更新' })
  await expect.element(row).toHaveTextContent(`当前版本${version}`)
  await vi.waitFor(() => expect(phone.actions.at(-1)?.action).toBe('getVersion'))
  if (fetches) await expect.element(row.getByLabelText('有新版本')).toBeVisible()
  await row.click()
  // Where nothing is fetched, the question for the version is still the last action.
  expect(phone.actions.at(-1)?.action).toBe(fetches ?? 'getVersion')
})

test('what runs inside another app is not renewed from here', async () => {
  hostedBy('HOM').set({ isApp: 'true' })
  await signInRegistered()
  await render(AboutUs)
  // Wait for the page first: before it has rendered, the row would be missing anyway.
  await expect.element(page.getByText('版本日志')).toBeVisible()
  expect(page.getByText('检查更新').query()).toBeNull()
})
