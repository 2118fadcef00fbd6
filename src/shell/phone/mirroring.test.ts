/*
 * Runs the mirroring functions against a simulated phone for the four shells, under fake timers. A
 * test starts a phone, sends requests without awaiting them, moves the clock with `pass` and only
 * then looks at the outcomes and at what the phone holds. That order matters: answers and time
 * limits fire only when the clock moves, so awaiting a delayed answer first would hang. The answer
 * queues in mirroring.ts are module state and outlast a test, which is why the clock also runs on
 * after each one.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { clearHarmonyLocalByMedicine, mirrorCalendar, mirrorLocalReminders, removeMirrored } from './mirroring.ts'
import { getCalendarData, getSystemReminderData } from './reminderPayloadBuilder.ts'
import { localStore } from '../storage.ts'

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

/**
 * Must run before the first request of a test, since the bridge looks up `window` and the stored
 * phone model at each call. The page inherits from globalThis, so `window.setTimeout` in
 * mirroring.ts still finds the faked timer.
 */
function startPhone(shell: ShellName) {
  // The root screen listens for lists of reminders that nobody here asks for.
  const page = Object.assign(Object.create(globalThis), { getDSVNotificationResult: () => {} })
  vi.stubGlobal('window', page)
  localStore.set('phoneModel', shell)
  return new SandboxPhone(shell, page, localStorage)
}

/**
 * Two times of day make two calendar entries per request, hence id pairs such as "101,102" below;
 * a local reminder has one time and makes one entry.
 */
const calendarData = (title: string) => getCalendarData(['08:00', '20:00'], { title }, 'FREQ=DAILY;', 'DAILY,')
const reminderData = (drugName: string, weeks: string[] = []) =>
  getSystemReminderData(['08:00'], { drugName, dose: 1, unit: '片' }, 'FREQ=DAILY;', 'DAILY,', weeks)
const titles = (entries: { title: string }[]) => entries.map(({ title }) => title)

/** The outcome so far: a promise that is still open stays `undefined`. */
function watch<T>(promise: Promise<T>) {
  // An object rather than a bare value: it is returned while the promise is still open, and the
  // caller sees the value appear in it later.
  const seen: { value?: T } = {}
  void promise.then((value) => (seen.value = value))
  return seen
}
/**
 * The async form lets promise callbacks run between timers; `mirror` needs that, because its
 * outcome passes through several promises.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  localStorage.clear()
  // The phone complains there about what it can't read.
  vi.spyOn(console, 'error').mockImplementation((text) => expect.fail(text))
})
// A minute exceeds both the 15-second limit and the longest delay used here, 20 seconds, so open
// timers fire within their own test and not in the next one.
afterEach(() => pass(60_000))

test.each(shells)('%s holds what was mirrored until it is removed by its ids', async (shell) => {
  const phone = startPhone(shell)
  // The weekday is written differently for iOS ("MO") than for the other shells ("1").
  const made = [mirrorCalendar(calendarData('甲')), mirrorLocalReminders(reminderData('乙', shell === 'IOS' ? ['MO'] : ['1']))]
  await pass(100)
  const [calendar, reminders] = await Promise.all(made)
  expect(calendar).toMatchObject({ outcome: 'created', ids: phone.calendar.map(({ id }) => id).join() })
  expect(reminders).toMatchObject({ outcome: 'created', ids: phone.reminders[0]!.id })
  // Name, colon, dose and unit: the part before the colon is what `clearHarmonyLocalByMedicine`
  // compares later.
  expect(titles(phone.reminders)).toEqual(['乙:1片'])

  // Removal has no answer to wait for, so the phone must be empty without the clock moving.
  removeMirrored({ calendarId: calendar!.ids, localhostId: reminders!.ids })
  expect([...phone.calendar, ...phone.reminders]).toEqual([])
})

test.each(shells)('%s refuses without permission', async (shell) => {
  const phone = startPhone(shell)
  phone.set({ calendarAllowed: false, notifications: 'denied' })
  const made = Promise.all([mirrorCalendar(calendarData('甲')), mirrorLocalReminders(reminderData('甲'))])
  await pass(100)
  expect((await made).map(({ outcome }) => outcome)).toEqual(['noPermission', 'noPermission'])
})

test('a page without a shell, and a shell without the action, say so at once', async () => {
  // First the model is unknown and the bridge returns null; then it is Android, whose bridge
  // object lacks the action, so the call throws and `attempt` turns that into false. `mirror`
  // reads both as "noShell" and settles without the clock moving.
  vi.stubGlobal('window', Object.create(globalThis, { AndroidWebView: { value: {} } }))
  localStore.set('phoneModel', 'unKnow')
  expect((await mirrorCalendar(calendarData('甲'))).outcome).toBe('noShell')
  localStore.set('phoneModel', 'Android')
  expect((await mirrorCalendar(calendarData('甲'))).outcome).toBe('noShell')
  expect(() => removeMirrored({ calendarId: '1', localhostId: '2' })).not.toThrow()
})

test('two requests get their own answers, in the order sent', async () => {
  const phone = startPhone('Android')
  const made = Promise.all([mirrorCalendar(calendarData('甲')), mirrorCalendar(calendarData('乙'))])
  await pass(100)
  const ids = (await made).map((result) => result.ids)
  expect(ids).toEqual(['101,102', '103,104'])
  expect(phone.calendar).toHaveLength(4)
})

// The limit is checked to the millisecond: open at 14,999, "error" at 15,000. The answer arrives
// at 16,000, when nobody will record its ids any more, so the queue has to delete those entries
// itself.
test('an answer that comes after 15 seconds removes what was created', async () => {
  const phone = startPhone('HOM')
  phone.answers('addCalendar', { after: 16_000 })
  const made = watch(mirrorCalendar(calendarData('甲')))
  await pass(14_999)
  expect(made.value).toBeUndefined()
  await pass(1)
  expect(made.value).toMatchObject({ outcome: 'error', ids: '' })
  phone.answers('addCalendar', 'usual')
  await pass(2_000)
  expect(phone.calendar).toEqual([])
  expect(phone.actions.at(-1)).toMatchObject({ operation: 'deleteCalendar' })
})

// On one clock: 甲 is sent at 0 s and given up at 15 s, 乙 is sent at 16 s. The answer at 20 s is
// 甲's, so at 20.5 s 乙 must still be open; its own comes at 21 s. Only 乙's two entries remain, as
// 甲's were removed.
test('a late answer is not taken for the next request', async () => {
  const phone = startPhone('IOS')
  phone.answers('addCalendar', { after: 20_000 })
  void mirrorCalendar(calendarData('甲'))
  await pass(16_000)
  phone.answers('addCalendar', { after: 5_000 })
  const second = watch(mirrorCalendar(calendarData('乙')))
  await pass(4_500)
  expect(second.value).toBeUndefined()
  await pass(1_000)
  expect(second.value?.outcome).toBe('created')
  expect(titles(phone.calendar)).toEqual(['乙', '乙'])
})

test('after a lost answer the next request still gets its own, and the one after that at once', async () => {
  const phone = startPhone('Android')
  phone.answers('addCalendar', 'never')
  void mirrorCalendar(calendarData('甲'))
  await pass(16_000)
  phone.answers('addCalendar', 'usual')
  const second = watch(mirrorCalendar(calendarData('乙')))
  await pass(15_000)
  // Ids start at 103 because the phone did create 101 and 102 for 甲 and only its answer was lost.
  // Those two stay, which gives the six entries at the end.
  expect(second.value).toMatchObject({ outcome: 'created', ids: '103,104' })
  const third = watch(mirrorCalendar(calendarData('丙')))
  await pass(100)
  expect(third.value).toMatchObject({ outcome: 'created', ids: '105,106' })
  expect(phone.calendar).toHaveLength(6)
})

// The call returns a promise, so the 8-second limit applies, but the entries come through the
// global callback. The request has to stay open for them.
test('OpenHarmony may promise an answer and give it through the callback', async () => {
  const phone = startPhone('OpenHarmony')
  phone.answers('addLocalReminder', { way: 'callback', after: 3_000 })
  const made = watch(mirrorLocalReminders(reminderData('甲')))
  await pass(3_000)
  expect(made.value).toMatchObject({ outcome: 'created', ids: phone.reminders[0]!.id })
})

test('an OpenHarmony promise is waited for 8 seconds; what it brings later is removed', async () => {
  const phone = startPhone('OpenHarmony')
  phone.answers('addLocalReminder', { after: 9_000 })
  const made = watch(mirrorLocalReminders(reminderData('甲')))
  await pass(8_000)
  expect(made.value?.outcome).toBe('error')
  await pass(1_000)
  expect(phone.reminders).toEqual([])
})

// The same entries may arrive twice, by promise and by callback. A repeat must neither settle the
// request that is open now nor, when none is open, be treated as a late answer, which would delete
// reminders that a record still refers to.
test('an answer that is repeated through a callback belongs to nobody else', async () => {
  const phone = startPhone('OpenHarmony')
  const first = mirrorLocalReminders(reminderData('甲'))
  await pass(100)
  const { entries } = await first
  phone.answers('addLocalReminder', { after: 500 })
  const second = watch(mirrorLocalReminders(reminderData('乙')))
  phone.callBack('addSystemReminderResult', entries)
  await pass(100)
  expect(second.value).toBeUndefined()
  await pass(500)
  expect(second.value).toMatchObject({ ids: phone.reminders[1]!.id })
  phone.callBack('addSystemReminderResult', second.value!.entries)
  expect(phone.reminders).toHaveLength(2)
})

// The two medicine names differ only in the case of one letter, so they are compared exactly.
// OpenHarmony is left out because it receives the bare list, without a field name.
test.each<[ShellName, field: string | undefined]>([
  ['Android', 'localhostData'],
  ['IOS', 'localHostData'],
  ['HOM', 'data'],
])('%s gets water reminders under "data", medicine reminders under "%s"', async (shell, field) => {
  const phone = startPhone(shell)
  void mirrorLocalReminders(reminderData('甲'))
  void mirrorLocalReminders(reminderData('水'), 'water')
  await pass(100)
  expect(phone.actions.map(({ payload }) => Object.keys(payload as object).filter((key) => /data$/i.test(key)))).toEqual([
    [field],
    ['data'],
  ])
})

// "碳酸钙" ends in "钙" and must survive, so the whole name counts. On both Harmony shells just the
// first reminder goes, since the third one's id is among the held ones; iOS is left untouched.
test.each<[ShellName, left: string[]]>([
  ['HOM', ['碳酸钙:1片', '钙:1片']],
  ['OpenHarmony', ['碳酸钙:1片', '钙:1片']],
  ['IOS', ['钙:1片', '碳酸钙:1片', '钙:1片']],
])('%s forgets a medicine, but neither its namesakes nor what other reminders hold', async (shell, left) => {
  const phone = startPhone(shell)
  for (const name of ['钙', '碳酸钙', '钙']) void mirrorLocalReminders(reminderData(name))
  await pass(100)
  const mothers = phone.reminders[2]!.id
  // A blank name must end the call early and remove nothing.
  void clearHarmonyLocalByMedicine(' ', [])
  void clearHarmonyLocalByMedicine(' 钙 ', [undefined, `${mothers},999`])
  await pass(100)
  expect(titles(phone.reminders)).toEqual(left)
})
