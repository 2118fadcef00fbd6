import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { SandboxPhone } from './phone.ts'
import type { ShellName } from '../../src/contract/native.ts'

// A Monday.
const now = new Date('2025-03-03T12:00:00')

beforeEach(() => {
  vi.useFakeTimers({ now })
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

/** Sends an action the way each shell is reached. */
function startPhone(shell: ShellName) {
  const globals: Record<string, any> = {}
  const phone = new SandboxPhone(shell, globals, localStorage)
  const send = (action: string, ...payload: unknown[]) => {
    const texts = payload.map((part) => JSON.stringify(part))
    if (shell === 'Android') return globals.AndroidWebView[action](...texts)
    if (shell === 'IOS') return globals.webkit.messageHandlers[action].postMessage(...texts)
    return shell === 'HOM' ? globals[action].call(...texts) : globals.jsObject[action](...texts)
  }
  return { phone, globals, send }
}

const texts = { year: '2025', month: '03', day: '03', hourOfDay: '08', minute: '05' }
const numbers = { year: 2025, month: 3, day: 3, hourOfDay: 8, minute: 5 }

const span = ({ year, month, day, hourOfDay, minute }: Record<string, string | number>, endMinute: string | number) => ({
  startYear: year,
  startMonth: month,
  startDate: day,
  startHourOfDay: hourOfDay,
  startMinute: minute,
  endYear: year,
  endMonth: month,
  endDate: day,
  endHourOfDay: hourOfDay,
  endMinute,
})
const about = { id: '-1', drugName: '甲', title: '吃药：甲', dosageData: '1片', description: '用药时间到啦，别忘了哈' }
const everyThirdDay = { freq: 'FREQ=DAILY;INTERVAL=3;', rule: 'DAILY,interval=3,' }
const calendarEntry = { ...texts, ...span(texts, '06'), ...about, ...everyThirdDay }
const iosCalendarEntry = { ...numbers, ...span(numbers, 6), ...about, ...everyThirdDay }

const local = { id: '-1', title: '甲:1片', description: '甲:1片' }
const daily = { ...local, ...texts, slotId: 'Vorastel', freq: 'FREQ=DAILY;', rule: 'DAILY,' }
const onWednesdays = { ...local, ...texts, slotId: 'Vorastel', weeks: ['3'] }
const iosOnWednesdays = { ...local, ...numbers, rule: 'WEEKLY,BYDAY=WE,', freq: 'FREQ=WEEKLY;BYDAY=WE;' }

describe('what the application sends is stored, answered with ids and removed by them', () => {
  test.each<[ShellName, string, unknown, (ids: unknown[]) => unknown]>([
    ['Android', 'addCalendar', { webAction: 'addCalendar', calendarData: [calendarEntry] }, (calendarId) => ({ calendarId })],
    ['IOS', 'addCalendar', { webAction: 'addCalendar', calendarData: [iosCalendarEntry] }, (calendarIds) => ({ calendarIds })],
    ['HOM', 'addCalendar', { webAction: 'addCalendar', calendarData: [calendarEntry] }, (calendarIds) => ({ calendarIds })],
    ['OpenHarmony', 'addCalendar', [calendarEntry], (ids) => ids],
  ])('calendar of %s', async (shell, action, payload, deletion) => {
    const { phone, globals, send } = startPhone(shell)
    const answered = vi.fn()
    globals.addCalendarResult = answered
    send(action, payload)
    await vi.runAllTimersAsync()

    const answer = answered.mock.calls[0]![0]
    const [{ calendarId }] = shell === 'HOM' ? JSON.parse(answer) : answer
    expect(phone.calendar).toMatchObject([{ title: '吃药：甲', dose: '1片', next: '2025-03-06 08:05' }])

    send('deleteCalendar', deletion([String(calendarId)]))
    expect(phone.calendar).toEqual([])
  })

  test.each<[ShellName, string, unknown, string, (ids: unknown[]) => unknown]>([
    ['Android', 'addNotification', { localhostData: [onWednesdays] }, 'deleteNotification', (id) => ({ id })],
    ['IOS', 'addNotification', { localHostData: [iosOnWednesdays] }, 'deleteNotification', (ids) => ({ localhostIds: ids })],
    ['HOM', 'addSystemReminder', { data: [onWednesdays] }, 'deleteSystemReminder', (id) => ({ id })],
    ['OpenHarmony', 'addWeeklySystemReminder', [onWednesdays], 'deleteSystemReminder', (ids) => ids],
  ])('local reminders of %s', async (shell, action, payload, deletion, idsForm) => {
    const { phone, globals, send } = startPhone(shell)
    const answered = vi.fn()
    globals.addNotificationResult = answered
    const returned = send(action, payload)
    await vi.runAllTimersAsync()

    const answer = (await returned) ?? answered.mock.calls[0]![0]
    const [{ localhostId, reminderId }] = typeof answer === 'string' ? JSON.parse(answer) : answer
    const id = shell === 'Android' || shell === 'IOS' ? localhostId : reminderId
    expect(phone.reminders).toMatchObject([{ title: '甲:1片', next: '2025-03-05 08:05' }])
    expect(String(id).includes('IOS')).toBe(shell === 'IOS')

    send(deletion, idsForm([String(id)]))
    expect(phone.reminders).toEqual([])
  })
})

test.each<[ShellName, number]>([
  ['HOM', 30],
  ['IOS', 60],
])('%s holds %i local reminders and refuses a batch that would exceed them', async (shell, limit) => {
  const { phone, globals, send } = startPhone(shell)
  const answers: unknown[] = []
  globals.addNotificationResult = (answer: unknown) => answers.push(answer)
  const add = async (count: number) => {
    const entries = Array.from({ length: count }, () => daily)
    const returned = send(
      shell === 'IOS' ? 'addNotification' : 'addSystemReminder',
      shell === 'IOS' ? { localHostData: entries } : { data: entries },
    )
    await vi.runAllTimersAsync()
    return returned ?? answers.pop()
  }
  expect(await add(limit - 1)).not.toBe('error')
  expect(await add(2)).toBe('error')
  expect(phone.reminders).toHaveLength(limit - 1)
  expect(await add(1)).not.toBe('error')
})

test('a late answer comes when it is let through, one that never comes leaves the entry on the phone', async () => {
  const { phone, globals, send } = startPhone('Android')
  const answered = vi.fn()
  globals.addCalendarResult = answered
  const add = () => send('addCalendar', { calendarData: [calendarEntry] })

  phone.answers('addCalendar', 'late')
  add()
  await vi.advanceTimersByTimeAsync(9_000)
  expect(answered).not.toHaveBeenCalled()
  phone.deliver()
  expect(answered).toHaveBeenCalledOnce()

  phone.answers('addCalendar', 'never')
  add()
  await vi.runAllTimersAsync()
  expect(answered).toHaveBeenCalledOnce()
  expect(phone.calendar).toHaveLength(2)
})

test('a promise that only announces the callback', async () => {
  const { phone, globals, send } = startPhone('OpenHarmony')
  globals.addSystemReminderResult = vi.fn()
  phone.answers('addLocalReminder', 'callback')
  await expect(send('addSystemReminder', [daily])).resolves.toBe(true)
  await vi.runAllTimersAsync()
  expect(globals.addSystemReminderResult).toHaveBeenCalledWith([{ id: '-1', reminderId: expect.any(Number) }])
})

test('the phone outlives a reload and an emptied storage', async () => {
  const { phone, send } = startPhone('HOM')
  send('loginToken', { webAction: 'loginToken', loginToken: 'a-token' })
  localStorage.clear()
  phone.save()
  expect(startPhone('HOM').send('getDosivaToken', { webAction: 'getDosivaToken' })).toBe('a-token')
  expect(startPhone('Android').send('getDosivaToken')).toBe('')
})

test.each([
  ['a recurrence whose two texts differ', { ...calendarEntry, rule: 'DAILY,interval=4,' }],
  ['an unknown recurrence', { ...calendarEntry, freq: 'FREQ=MONTHLY;', rule: 'MONTHLY,' }],
  ['a day that does not exist', { ...calendarEntry, startMonth: '02', startDate: '30' }],
  ['an end before the start', { ...calendarEntry, endMinute: '01' }],
])('a payload with %s is refused and noted', (_what, entry) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { phone, send } = startPhone('Android')
  send('addCalendar', { webAction: 'addCalendar', calendarData: [entry] })
  expect(phone.calendar).toEqual([])
  expect(phone.actions[0]!.problem).toBeTruthy()
})
