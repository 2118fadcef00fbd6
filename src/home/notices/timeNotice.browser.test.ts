/*
 * Runs the home screen in a browser with stored time differences and a shifted clock, and checks
 * what it tells its user about them. Each test signs in a visitor and adds a reminder first, then
 * sets the state that it needs and opens the home screen. Notices that wait for a quiet hand are
 * looked for through finds; the one about a wrong date is urgent and is expected directly.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Locator } from 'vitest/browser'
import { $get } from '@/shell/backend/http.ts'
import { goOnMoving } from '@/shell/records/moveTimes.ts'
import { localStore } from '@/shell/state/storage.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome } from '../../../tests/setup/home.ts'

/** Who looks at his phone again finds the notice that has waited for his hand to rest. A busy machine first compiles the screen. */
const finds = (notice: Locator) =>
  vi.waitFor(() => {
    // Sent anew at each try, as one event may come before the notice is ready.
    document.dispatchEvent(new Event('visibilitychange'))
    expect(notice.query()).not.toBeNull()
  }, 40_000)

// Without this, a home screen that finds no login may go to /translate.
beforeEach(() => localStore.set('isGuide', 'true'))

// 420 minutes are the 7 hours of the text. The stored 360 was closed for another difference, so it
// must not silence this one.
test('who comes home with moved take times hears of it until he closes it, and again after the next journey', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  localStore.writeJson('tzAdapterState', { on: true, deltaMin: 420, applyDate: '2025-03-01' })
  localStore.set('timeNoticeClosed', '360')
  await openHome()
  const notice = page.getByText('提醒和当地时间对不上，可能会晚 7 小时')
  await finds(notice)
  await page.getByRole('button', { name: '关闭通知' }).click()
  await expect.element(notice).not.toBeInTheDocument()
  expect(localStore.get('timeNoticeClosed')).toBe('420')

  localStore.writeJson('tzAdapterState', { on: false })
  await openHome()
  // The closed difference is forgotten only once reminders are loaded and none is late, hence the
  // polling.
  await expect.poll(() => localStore.get('timeNoticeClosed')).toBe('')
})

// At noon, 19 hours back is already the day before, yet no notice may come; at 24 hours it must.
// The medicine is awaited first, or its absence would prove nothing on an empty screen.
test('whose phone is a day behind hears that these are not the doses of today', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片' })
  const time = Date.now()
  setClock(new Date(time - 19 * 3_600_000))
  await openHome()
  await expect.element(page.getByText('钙片').first()).toBeVisible()
  const notice = page.getByText('手机的日期不对')
  await expect.element(notice).not.toBeInTheDocument()
  setClock(new Date(time - 24 * 3_600_000))
  await $get('/remind/takeUserList')
  await expect.element(notice).toBeVisible()
  setClock(new Date(time))
  await $get('/remind/takeUserList')
  await expect.element(notice).not.toBeInTheDocument()
})

// With 720 minutes still to be moved, 22:30 shows as 10:30. The home screen is not opened again:
// it has to read the moved times by itself.
test('take times that the last run has left unmoved show as set as soon as this one has moved them', async () => {
  await signInVisitor()
  await addReminds({ medicineName: '钙片', takeTime: '22:30' })
  localStore.writeJson('tzAdapterState', { on: true, deltaMin: 720, isMoving: true })
  await openHome()
  await expect.element(page.getByRole('checkbox', { name: '10:30' })).toBeVisible()
  await goOnMoving()
  await expect.element(page.getByRole('checkbox', { name: '22:30' })).toBeVisible()
})
