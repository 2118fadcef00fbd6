/*
 * Checks the payloads and the app links as plain values, without a shell or a page. Dates and user
 * agents are passed in, so those results depend neither on the clock nor on the browser that runs
 * the tests.
 */
import { expect, test } from 'vitest'
import { localStore } from '@/shell/state/storage.ts'
import { appLinksFor } from './appLinks.ts'
import { feedbackPayload, sampleAlarm, sampleCalendar } from './samples.ts'

test("times are sent as they are: no hour is carried over, and an alarm's week begins on Sunday", () => {
  // Months count from 0, so this is Sunday, 7 March 2027: getDay() gives 0 and the alarm sends 1.
  // Saturday the 13th gives 6 and sends 7.
  const sunday = new Date(2027, 2, 7, 9, 59)
  expect(sampleCalendar(sunday).calendarData[0]).toMatchObject({
    endHourOfDay: 9,
    endMinute: 60,
    expirationDate: '2027-3-7',
  })
  expect([sunday, new Date(2027, 2, 13)].map((day) => sampleAlarm(day).alarmData[0])).toMatchObject([
    { week: 1 },
    { week: 7 },
  ])
})

test('a visitor writes without a name', () => {
  localStore.set('userName', '游客')
  expect(feedbackPayload()).toMatchObject({ nickname: '', imgUrl: 'static/L1_ic_1Logged.png' })
})

test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X)', 1, 3000],
  ['Mozilla/5.0 (Linux; Android 12; HarmonyOS; ALN-AL00)', 3, 500],
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8)', 1, 500],
])('%s tries %i links, and the store after %i ms', (agent, count, delay) => {
  const { links, ...others } = appLinksFor(agent)
  expect([links.length, others.delay]).toEqual([count, delay])
})
