import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { localStore } from '@/shell/state/storage.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { addReminds, openHome } from '../../../tests/setup/home.ts'

beforeEach(() => localStore.set('isGuide', 'true'))

test('who comes home with moved take times hears of it until he closes it, and again after the next journey', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  localStore.writeJson('tzAdapterState', { on: true, deltaMin: 420, applyDate: '2025-03-01' })
  localStore.set('timeNoticeClosed', '360')
  await openHome()
  const notice = page.getByText('提醒和当地时间对不上，可能会晚 7 小时')
  await expect.element(notice).toBeVisible()
  await page.getByRole('button', { name: '关闭通知' }).click()
  await expect.element(notice).not.toBeInTheDocument()
  expect(localStore.get('timeNoticeClosed')).toBe('420')

  localStore.writeJson('tzAdapterState', { on: false })
  await openHome()
  await expect.poll(() => localStore.get('timeNoticeClosed')).toBe('')
})
