/*
 * Puts requests to a simulated phone for each shell and checks what askPhone reports, what then
 * stands in the phone, and what is removed again. A test starts a phone, sets when and how it
 * answers, sends requests through askCalendar or askLocal, then moves a fake clock on and looks at
 * the outcome without awaiting it. The queue and the waiting chain of a place live in the module
 * of phoneRequests.ts, so they outlast a test: a request left open would hold up the next one.
 * Window, storage and the stored phone model, in contrast, are set anew.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { localStore } from '../state/storage.ts'
import { askPhone } from './phoneRequests.ts'
import type { PhoneAnswer } from './phoneRequests.ts'
import { removeFromPhone } from './removeFromPhone.ts'
import { getCalendarData, getSystemReminderData } from './reminderPayloadBuilder.ts'

vi.mock('../user/loginState.ts', () => ({ accountId: () => '1' }))
/** The question whether to give up, as long as it stands. */
const question = vi.hoisted(() => ({ giveUp: undefined as (() => void) | undefined }))
// Keeps the giveUp that ask hands over when the user has tapped, so that a test can give up in his
// place. The function returned is what ask calls as endWait, which is why question.giveUp is
// undefined again once the request has its answer.
vi.mock('../toast/phoneMayAsk.ts', () => ({
  sayPhoneMayAsk: (giveUp: () => void) => {
    question.giveUp = giveUp
    return () => (question.giveUp = undefined)
  },
}))

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

/**
 * Must run before the first request of a test, because askPhone reads the model from storage and
 * the phone from window. The page inherits from globalThis: timers and the rest are still found,
 * while callbacks installed on it end with this page.
 */
function startPhone(shell: ShellName) {
  // The root screen listens for lists of reminders that nobody here asks for.
  const page = Object.assign(Object.create(globalThis), { getDSVNotificationResult: () => {} })
  vi.stubGlobal('window', page)
  localStore.set('phoneModel', shell)
  return new SandboxPhone(shell, page, localStorage)
}

/**
 * Two take times make two entries per request. Unseen is the default here, so these requests give
 * up after 15 seconds; with false they have 120 and can be given up through question.
 */
const askCalendar = (title: string, isUnseen = true) =>
  askPhone('calendar', getCalendarData(['08:00', '20:00'], { title }, 'FREQ=DAILY;', 'DAILY,'), { isUnseen })
/**
 * Passes no Asking, so it counts as tapped for: the limit is 120 seconds, or 8 where OpenHarmony
 * returns a promise.
 */
const askLocal = (drugName: string, weeks: string[] = []) =>
  askPhone('local', getSystemReminderData(['08:00'], { drugName, dose: 1, unit: '片' }, 'FREQ=DAILY;', 'DAILY,', weeks))
const titles = (entries: { title: string }[]) => entries.map(({ title }) => title)

/** The outcome and the native ids; an answer that is still awaited has none. */
const read = (answer?: PhoneAnswer) => answer && [answer.outcome, answer.made.map(({ nativeId }) => nativeId).join()]
/**
 * Lets a test look at a request that is still open. Awaiting it directly would hang, as the fake
 * clock stands still until pass moves it.
 */
function watch(promise: Promise<PhoneAnswer>) {
  let answer: PhoneAnswer | undefined
  void promise.then((value) => (answer = value))
  return () => read(answer)
}
/**
 * The async variant also lets promise callbacks run between the timers. Even pass(0) is of use: a
 * request is sent only in a then of the one before.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  localStorage.clear()
  // The phone complains there about what it can't read.
  vi.spyOn(console, 'error').mockImplementation((text) => expect.fail(text))
})
// Uses up the 15 seconds of unseen requests and the answers still on their way, so that the next
// test finds no request waiting in the shared queues.
afterEach(() => pass(60_000))

test.each(shells)('%s makes what it is asked for and removes it by its ids', async (shell) => {
  const phone = startPhone(shell)
  // Both requests are under way at once, since the calendar and the local reminders have a waiting
  // chain each. iOS takes weekdays as "MO", the others as "1"; one time on one weekday makes a
  // single reminder either way.
  const [calendar, local] = [watch(askCalendar('甲')), watch(askLocal('乙', shell === 'IOS' ? ['MO'] : ['1']))]
  await pass(100)
  expect(phone.calendar).toHaveLength(2)
  expect(titles(phone.reminders)).toEqual(['乙:1片'])
  const [calendarId, localhostId] = [phone.calendar, phone.reminders].map((list) =>
    list.map(({ id }) => id).join(),
  ) as [string, string]
  expect([calendar(), local()]).toEqual([
    ['made', calendarId],
    ['made', localhostId],
  ])

  // The ids go back as the same comma-joined text that the answers gave, and the entries are gone
  // without any time passing.
  removeFromPhone({ calendarId, localhostId })
  expect([...phone.calendar, ...phone.reminders]).toEqual([])
})

test.each(shells)('%s refuses without permission', async (shell) => {
  const phone = startPhone(shell)
  phone.set({ calendarAllowed: false, notifications: 'denied' })
  const made = [watch(askCalendar('甲')), watch(askLocal('甲'))]
  await pass(100)
  // A refusal is told apart from "failed", and it brings no ids, so there is nothing to store or
  // to remove.
  expect(made.map((answer) => answer())).toEqual([
    ['noPermission', ''],
    ['noPermission', ''],
  ])
})

// Awaited without pass: where the call isn't taken, ask answers the queue itself with "error", and
// no timer has to run out. As isTaken is false, that becomes "noShell" and not "failed".
test('a page without a shell, and a shell without the action, say so at once', async () => {
  vi.stubGlobal('window', Object.create(globalThis, { AndroidWebView: { value: {} } }))
  localStore.set('phoneModel', 'unKnow')
  expect((await askCalendar('甲')).outcome).toBe('noShell')
  localStore.set('phoneModel', 'Android')
  expect((await askCalendar('甲')).outcome).toBe('noShell')
  expect(() => removeFromPhone({ calendarId: '1', localhostId: '2' })).not.toThrow()
})

test('a request waits for the answer to the one before', async () => {
  const phone = startPhone('Android')
  phone.answers('addCalendar', { after: 500 })
  const [first, second] = [watch(askCalendar('甲')), watch(askCalendar('乙'))]
  // The answer is due at 500 ms, yet the phone has made both entries of the first request already.
  // The second isn't sent before that answer, so at 400 ms nothing of it is there; its own answer
  // follows at about 1000 ms, within the 1100 passed.
  await pass(400)
  expect(titles(phone.calendar)).toEqual(['甲', '甲'])
  await pass(700)
  expect([first(), second()]).toEqual([
    ['made', '101,102'],
    ['made', '103,104'],
  ])
})

test('an answer that comes after 15 seconds removes what was made', async () => {
  const phone = startPhone('HOM')
  phone.answers('addCalendar', { after: 16_000 })
  const made = watch(askCalendar('甲'))
  // One millisecond before the limit for unseen requests the answer is still open; the next one
  // ends it. The phone's answer at 16 seconds then finds nobody waiting, and the queue releases
  // the entries that it names.
  await pass(14_999)
  expect(made()).toBeUndefined()
  await pass(1)
  expect(made()).toEqual(['unanswered', ''])
  phone.answers('addCalendar', 'usual')
  await pass(2_000)
  expect(phone.calendar).toEqual([])
  expect(phone.actions.at(-1)).toMatchObject({ operation: 'deleteCalendar' })
})

test('while the phone asks its user, so long does his tap wait', async () => {
  const phone = startPhone('IOS')
  phone.answers('addCalendar', { isAsking: true, after: 100_000 })
  const made = watch(askCalendar('甲', false))
  // Below the 120 seconds that a tapped request has, and far beyond the 15 of an unseen one. While
  // the phone is asking its user, it has made no entries yet.
  await pass(99_000)
  expect([made(), phone.calendar]).toEqual([undefined, []])
  await pass(2_000)
  expect(made()).toEqual(['made', phone.calendar.map(({ id }) => id).join()])
  expect(question.giveUp).toBeUndefined()
})

test.each(shells)('whoever gives up on %s and taps again has one set of entries', async (shell) => {
  const phone = startPhone(shell)
  phone.answers('addCalendar', { isAsking: true, after: 20_000 })
  const first = watch(askCalendar('甲', false))
  await pass(18_000)
  question.giveUp!()
  await pass(0)
  expect(first()).toEqual(['unanswered', ''])
  // The phone has forgotten about the second one, or answers it when nobody waits any more.
  phone.answers('addCalendar', { isAsking: true, after: 40_000 })
  // Asked at 18 seconds. The answer to the first request is due at 20, that to this one at 58, if
  // it comes at all. At 36 seconds the second request already has the entries that stand in the
  // calendar; whatever is made later must not stay beside them, so after another minute there are
  // still two, with the same ids.
  const second = watch(askCalendar('甲', false))
  await pass(18_000)
  expect(second()).toEqual(['made', phone.calendar.map(({ id }) => id).join()])
  await pass(60_000)
  expect(phone.calendar).toHaveLength(2)
  expect(second()).toEqual(['made', phone.calendar.map(({ id }) => id).join()])
})

test('a late answer is not taken for the next request', async () => {
  const phone = startPhone('IOS')
  phone.answers('addCalendar', { after: 20_000 })
  void askCalendar('甲')
  await pass(16_000)
  phone.answers('addCalendar', { after: 5_000 })
  // Asked at 16 seconds, so its own answer is due at 21. The answer to the first comes at 20 and
  // must not settle it: at 20.5 it is still open, at 21.5 it is made, and the entries of the first
  // are gone.
  const second = watch(askCalendar('乙'))
  await pass(4_500)
  expect(second()).toBeUndefined()
  await pass(1_000)
  expect(second()?.[0]).toBe('made')
  expect(titles(phone.calendar)).toEqual(['乙', '乙'])
})

test('after a lost answer the next request still gets its own, and the one after that at once', async () => {
  const phone = startPhone('Android')
  phone.answers('addCalendar', 'never')
  void askCalendar('甲')
  await pass(16_000)
  phone.answers('addCalendar', 'usual')
  const second = watch(askCalendar('乙'))
  await pass(15_000)
  // The phone made 101 and 102 for the first request and only the answer was lost, hence 103 and
  // 104. Answers don't say whose they are, so the second may have to wait for its own, but gets it
  // before its 15 seconds end in "unanswered". The third shows that the lost answer is no longer
  // reckoned with.
  expect(second()).toEqual(['made', '103,104'])
  const third = watch(askCalendar('丙'))
  await pass(100)
  expect(third()).toEqual(['made', '105,106'])
})

test('OpenHarmony may promise an answer and give it through the callback', async () => {
  const phone = startPhone('OpenHarmony')
  // The promise brings nothing that isAnswer accepts, so finish ignores it and the request stays
  // open for the installed callback, here within the 8 seconds.
  phone.answers('addLocalReminder', { way: 'callback', after: 3_000 })
  const made = watch(askLocal('甲'))
  await pass(3_000)
  expect(made()).toEqual(['made', phone.reminders[0]!.id])
})

test('an OpenHarmony promise is waited for 8 seconds; what it brings later is removed', async () => {
  const phone = startPhone('OpenHarmony')
  phone.answers('addLocalReminder', { after: 9_000 })
  const made = watch(askLocal('甲'))
  await pass(8_000)
  expect(made()).toEqual(['unanswered', ''])
  await pass(1_000)
  expect(phone.reminders).toEqual([])
})

test('an answer that is repeated through a callback belongs to nobody else', async () => {
  const phone = startPhone('OpenHarmony')
  await Promise.all([askLocal('甲'), pass(100)])
  phone.answers('addLocalReminder', { after: 500 })
  const second = watch(askLocal('乙'))
  await pass(0)
  // Sends what the phone has already answered once more, in the form of a callback. The native id
  // goes under reminderId, the field that is read on HOM and OpenHarmony.
  const repeat = (place: number) => {
    const { id, sent } = phone.reminders[place]!
    phone.callBack('addSystemReminderResult', [{ id: sent.id, reminderId: Number(id) }])
  }
  // Comes while the second request is open. Taken for its answer, it would give 乙 the id of 甲's
  // reminder.
  repeat(0)
  await pass(100)
  expect(second()).toBeUndefined()
  await pass(500)
  expect(second()).toEqual(['made', phone.reminders[1]!.id])
  // Now nobody is waiting. A repeated answer must not be treated like a late one, whose entries
  // are removed: these are in use.
  repeat(1)
  expect(phone.reminders).toHaveLength(2)
})

// The names differ between the shells, for Android and iOS by one capital letter alone. The key is
// checked in the message, and the reminder made shows that the phone could read it.
test.each<[ShellName, field: string]>([
  ['Android', 'localhostData'],
  ['IOS', 'localHostData'],
  ['HOM', 'data'],
])('%s reads local reminders under "%s"', async (shell, field) => {
  const phone = startPhone(shell)
  await Promise.all([askLocal('甲'), pass(100)])
  expect(Object.keys(phone.actions[0]!.payload as object)).toContain(field)
  expect(phone.reminders).toHaveLength(1)
})
