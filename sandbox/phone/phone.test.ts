/*
 * Sends what the application's own payload builders and native bridge produce to a sandbox phone
 * and checks what the phone then holds, answers and notes. A test starts a phone for one shell,
 * installs the global callback if it expects one, sends, and lets the fake clock run where an
 * answer has to arrive. The clock stands at noon before each test, which the expected times rely
 * on: 08:05 has passed that day, 23:59 has not.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import * as bridge from '../../src/shell/phone/nativeBridge.ts'
import * as payloads from '../../src/shell/phoneEntries/reminderPayloadBuilder.ts'
import { hostedBy } from '../../tests/setup/phone.ts'

beforeEach(() => {
  // A Monday.
  vi.useFakeTimers({ now: new Date('2025-03-03T12:00:00') })
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

function startPhone(shell: ShellName) {
  const phone = hostedBy(shell)
  return { phone, globals: window as unknown as Record<string, any> }
}

/** What comes back, by whichever way the shell takes. */
async function answerOf(send: () => { result: unknown }, globals: Record<string, any>, callback: string) {
  const answered = vi.fn()
  globals[callback] = answered
  // The callback is in place before sending. The timers run before the result is awaited, because
  // an answer that waits for a fake timer would otherwise never come.
  const result = send().result
  await vi.runAllTimersAsync()
  // A promise's value comes first; null or undefined means that the answer came by the callback.
  // Lists may arrive as JSON text, while a plain 'error' is passed on as it is.
  const answer = (await result) ?? answered.mock.calls[0]?.[0]
  return typeof answer === 'string' && answer.startsWith('[') ? JSON.parse(answer) : answer
}

const medicine = { drugName: '甲', dose: '1;2', unit: '片', title: '吃药：甲', remindTime: '2025-03-03' }
const times = ['08:05', '23:59']
const daily = (count: number) =>
  payloads.inShellForm(
    payloads.getSystemReminderData(Array(count).fill('08:05'), medicine, 'FREQ=DAILY;', 'DAILY,', []),
  )

test.each<ShellName>(['Android', 'IOS', 'HOM', 'OpenHarmony'])(
  '%s keeps what the application mirrors into it until it is told the ids',
  async (shell) => {
    const { phone, globals } = startPhone(shell)
    const payload = payloads.getCalendarData(times, medicine, 'FREQ=DAILY;INTERVAL=3;', 'DAILY,interval=3,')
    const events = await answerOf(() => bridge.addCalendar(payload), globals, 'addCalendarResult')
    // 08:05 on 3 March is over at noon, so an interval of 3 days leads to 6 March; 23:59 is still
    // to come. The dose '1;2' is split over the two times in their order.
    expect(phone.calendar).toMatchObject([
      { title: '吃药：甲', dose: '1片', next: '2025-03-06 08:05' },
      { title: '吃药：甲', dose: '2片', next: '2025-03-03 23:59' },
    ])
    // Only the second event's id is handed back, so the one with 1片 must survive.
    bridge.deleteCalendar(payloads.getDeleteCalendarData(payloads.splitCalendarList(events.slice(1), 'calendarId')))
    expect(phone.calendar).toMatchObject([{ dose: '1片' }])

    const onWednesdays = payloads.getSystemReminderData(times, medicine, '', '', [shell === 'IOS' ? 'WE' : '3'])
    const callback = 'addNotificationResult'
    const reminders = await answerOf(
      () => bridge.addLocalReminder(payloads.inShellForm(onWednesdays))!,
      globals,
      callback,
    )
    expect(phone.reminders.map(({ next }) => next)).toEqual(['2025-03-05 08:05', '2025-03-05 23:59'])
    const idField = shell === 'Android' || shell === 'IOS' ? 'localhostId' : 'reminderId'
    const ids = payloads.splitCalendarList(reminders, idField)
    expect(ids.includes('IOS')).toBe(shell === 'IOS')
    bridge.deleteLocalReminder(payloads.getDeleteSystemReminderData(ids))
    expect(phone.reminders).toEqual([])

    // '4' is Wednesday for an alarm, though reminders outside iOS write Wednesday as '3'.
    bridge.addAlarm(payloads.getAlarmData(['08:15'], '甲    本人', ['4']))
    expect(phone.alarms).toMatchObject([{ description: '甲    本人', next: '2025-03-05 08:15' }])
    expect(phone.actions.filter(({ problem }) => problem)).toEqual([])
  },
)

test.each<[ShellName, number]>([
  ['Android', 30],
  ['IOS', 60],
  ['HOM', 30],
  ['OpenHarmony', 30],
])('%s holds %i local reminders and refuses a batch that would exceed them', async (shell, limit) => {
  const { phone, globals } = startPhone(shell)
  const add = (count: number) =>
    answerOf(() => bridge.addLocalReminder(daily(count))!, globals, 'addNotificationResult')
  // With a limit of 30: 29 fit, 2 more would make 31 and are refused whole, leaving 29, and a
  // single one then fills the last place.
  expect(await add(limit - 1)).toHaveLength(limit - 1)
  expect(await add(2)).toBe('error')
  expect(phone.reminders).toHaveLength(limit - 1)
  expect(await add(1)).toHaveLength(1)
})

test('a late answer comes when it is let through, one that never comes leaves the entry on the phone', async () => {
  const { phone, globals } = startPhone('Android')
  globals.addCalendarResult = vi.fn()
  const add = () => bridge.addCalendar(payloads.getCalendarData(['08:05'], medicine))

  phone.answers('addCalendar', 'late')
  add()
  await vi.advanceTimersByTimeAsync(9_000)
  expect(globals.addCalendarResult).not.toHaveBeenCalled()
  phone.deliver()
  expect(globals.addCalendarResult).toHaveBeenCalledOnce()

  phone.answers('addCalendar', 'never')
  add()
  await vi.runAllTimersAsync()
  expect(globals.addCalendarResult).toHaveBeenCalledOnce()
  expect(phone.calendar).toHaveLength(2)
})

test('a promise may only announce the callback', async () => {
  const { phone, globals } = startPhone('OpenHarmony')
  globals.addSystemReminderResult = vi.fn()
  phone.answers('addLocalReminder', 'callback')
  // The promise settles before any timer has run and carries no ids; these follow by the callback.
  await expect(bridge.addLocalReminder(daily(1))!.result).resolves.toBe(true)
  await vi.runAllTimersAsync()
  expect(globals.addSystemReminderResult).toHaveBeenCalledWith([{ id: '-1', reminderId: expect.any(Number) }])
})

test.each([
  ['a recurrence whose two texts differ', 'FREQ=DAILY;INTERVAL=3;', 'DAILY,interval=4,', {}],
  ['an unknown recurrence', 'FREQ=MONTHLY;', 'MONTHLY,', {}],
  ['a day that does not exist', '', '', { startMonth: '02', startDate: '30' }],
  ['an end before the start', '', '', { endHourOfDay: '07' }],
])('an entry with %s is refused and noted', (_what, freq, rule, wrong) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { phone } = startPhone('Android')
  const payload = payloads.getCalendarData(['08:05'], medicine, freq, rule)
  // The first two rows change nothing here: what is wrong with them lies in the recurrence texts.
  // The others spoil the date or the end, giving 30 February or an end in the hour of 7 before the
  // start at 08:05.
  Object.assign(payload.calendarData[0]!, wrong)
  bridge.addCalendar(payload)
  expect(phone.calendar).toEqual([])
  expect(phone.actions[0]!.problem).toBeTruthy()
})
