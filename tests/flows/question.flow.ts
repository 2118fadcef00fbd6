/*
 * Compares what assistive technology can reach before, during and after a question. Two reminders
 * are stored through the api, home is opened at a fixed time, and the names of the active controls
 * are listed three times. While the question is open only its two answers may be left. Afterwards
 * the old list and the focus must be back.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

/** Names of what a screen reader can activate. */
async function controls(page: Page): Promise<string[]> {
  const session = await page.context().newCDPSession(page)
  // The browser's own accessibility tree leaves out or marks as ignored what is hidden from a
  // screen reader, which a search of the DOM would not show. The DevTools session exists in
  // Chromium only.
  const { nodes } = await session.send('Accessibility.getFullAXTree')
  return nodes
    .filter(({ ignored, role }) => !ignored && ['button', 'checkbox', 'tab', 'link'].includes(role?.value))
    .map(({ name }) => name?.value as string)
}

test('while a question is open, nothing behind it can be activated by ear; afterwards all is as before', async () => {
  const today = dayOfDate(new Date())
  const login = await newLogin({ registered: true })
  const [self] = await api<[{ id: number }]>(login.token!, '/remind/takeUserList')
  for (const [medicineName, takeTime] of [
    ['钙片', '20:00'],
    ['铁片', '10:00'],
  ])
    await api(login.token!, '/remind/addRemind', {
      medicineName,
      takeTime,
      dose: '1',
      takeUser: self.id,
      remindTime: today,
    })
  // At 10:20 the dose of 20:00 is still more than nine hours away, and a tap on its button brings
  // up the question.
  const page = await openApp({ stored: login, at: `${today}T10:20:00+08:00` })
  const button = page.getByRole('listitem').filter({ hasText: '钙片' }).getByRole('button', { name: /^打卡/ })
  await button.waitFor()
  // Nobody aims at a new list as fast as a test.
  await page.waitForTimeout(500)
  // What comes last, whatever the machine is busy with.
  await page.getByRole('button', { name: /^用药周报/ }).waitFor()
  await page.getByRole('tab', { name: '喝水(0)' }).waitFor()
  const before = await controls(page)
  // An empty or half-built list would make the comparison at the end prove little.
  expect(before.length).toBeGreaterThan(5)
  await button.tap()
  await page.getByRole('button', { name: '再想想' }).waitFor()
  expect((await controls(page)).sort()).toEqual(['再想想', '现在吃'].sort())
  await page.getByRole('button', { name: '再想想' }).tap()
  // Polled, since closing may take a moment. Unlike the check above, this one also compares the
  // order.
  await expect.poll(() => controls(page)).toEqual(before)
  expect(await button.evaluate((element) => element === document.activeElement)).toBe(true)
})
