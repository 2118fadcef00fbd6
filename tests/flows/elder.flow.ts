/*
 * Plays one evening and the following midnight in elder mode, with a clock that the test controls.
 * Two doses are taken under bad conditions, a double tap and a lost answer, and must each be
 * stored once. Then the day changes, the login expires, and the new day must start with nothing
 * taken. The records on the server, read for both days at once, are the measure throughout.
 */
import { expect, inject, test } from 'vitest'
import type { Remind } from '../../src/contract/remind.ts'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { logIn } from '../setup/logIn.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('an elder’s day: each dose counts once, for its day, whatever his hand and the network do', async () => {
  const login = await newLogin({ registered: true })
  let token = login.token!
  const [self] = await api<[{ id: number }]>(token, '/remind/takeUserList')
  const plan = { dose: '1', unit: '片', takeUser: self.id, remindTime: '2025-01-06' }
  await api(token, '/remind/addRemind', { medicineName: '降压药', takeTime: '16:00', ...plan })
  await api(token, '/remind/addRemind', { medicineName: '安眠药', takeTime: '22:00', ...plan })
  const today = dayOfDate(new Date())
  const tomorrow = addDays(today, 1)
  // Reads the token at each call, so it goes on working once the new login has replaced it. The
  // range includes tomorrow, so a dose recorded for the wrong day would show up as well.
  const taken = async () => {
    const reminds = await api<Remind[]>(
      token,
      `/remind/getRemindClockList?clockBeginDate=${today}&clockEndDate=${tomorrow}`,
    )
    return reminds
      .flatMap(({ clockList = [] }) => clockList.map(({ clockDate, clockTime }) => `${clockDate} ${clockTime}`))
      .sort()
  }

  const page = await openApp({ shell: 'HOM', stored: { ...login, miniRemind: 'true' } })
  // The clock is set before the reload, so that the app already starts at three minutes to
  // midnight.
  await page.clock.install({ time: `${today}T23:57:00+08:00` })
  await page.reload()
  const dose = (medicine: string) => page.getByRole('article').filter({ hasText: medicine })
  const take = (medicine: string) => dose(medicine).getByRole('button', { name: '吃药打卡' })
  const isTaken = (medicine: string) => dose(medicine).getByRole('button', { name: '取消打卡' }).waitFor()
  await page.getByText('晚上还有 2 个没吃').waitFor()
  // Nobody aims at a new list as fast as a test.
  await page.waitForTimeout(500)

  // The second tap must neither store the dose again nor take it back.
  await take('降压药').dblclick()
  await isTaken('降压药')
  await page.route(
    '**/remind/clockIn*',
    async (route) => {
      // The request reaches the server, and only its answer is lost. The page sees a failure for a
      // dose that is already recorded, so a careless repeat would count it twice.
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await take('安眠药').tap()
  await isTaken('安眠药')
  await page.getByText('晚上的药都吃完啦').waitFor()
  expect(await taken()).toEqual([`${today} 16:00`, `${today} 22:00`])

  // The page stays open over midnight, and the login expires.
  await fetch(`${inject('appUrl')}/sandbox-control/expire`, { method: 'POST', headers: { Token: token } })
  const midnight = Date.parse(`${tomorrow}T00:00:01+08:00`)
  // Runs the page's timers up to one second past midnight, measured from its own clock: at
  // 23:58:00 that is 121,000 ms.
  await page.clock.runFor(midnight - (await page.evaluate(() => Date.now())))
  await page.getByText('晚上的药都吃完啦').waitFor({ state: 'hidden' })
  await page.waitForURL((url) => url.hash.startsWith('#/login'))
  await logIn(page, login.phone!)
  await page.waitForURL((url) => url.hash === '#/elderMode')
  await page.getByText('晚上 16:00 才吃').waitFor()
  // The old token has expired; later reads need the one from the new login.
  token = await page.evaluate(() => localStorage.getItem('token')!)
  await page.waitForTimeout(500)
  await take('降压药').tap()
  // Just after midnight the 16:00 dose is far too early, so the app asks. Declining must leave the
  // two records of the day before as they are.
  await page.getByRole('button', { name: '再想想' }).tap()
  expect(await taken()).toEqual([`${today} 16:00`, `${today} 22:00`])
})
