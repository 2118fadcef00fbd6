/*
 * Runs the real entry code against a sandbox phone and a backend kept in memory, and compares what
 * the phone holds with what the records name. A test usually hosts a shell, has entries made and
 * stored, then changes an answer, a record or the clock and lets the code catch up. Time is faked,
 * so waiting for a slow phone or a lost request takes no real time, and how far a test advances it
 * decides which timers have run. An application that ends is played by copying its notes out of
 * localStorage in the middle of a change and putting them back later. The modules stay loaded from
 * one test to the next, so each test lets its timers run out at its end.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Consultation } from '@/contract/consultation.ts'
import type { Drink } from '@/contract/drink.ts'
import type { ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import type { AnswerMode } from '../../../sandbox/phone/answers.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { shells } from '../../../sandbox/phone/shells.ts'
import { silencePhone } from './accountEntries.ts'
import { removeEntries, replaceEntries, tryCalendar } from './entries.ts'
import type { IdsToStore, Places, Saved } from './entries.ts'
import { heldEntries, openChanges, removeLeft } from './entryNotes.ts'
import { followRecords, followWater } from './followRecords.ts'
import {
  clearHarmonyLocalByMedicine,
  clearUnanswered,
  listLocalReminders,
  localIdsHere,
  removeLocalReminder,
} from './localReminders.ts'
import { getCalendarData } from './reminderPayloadBuilder.ts'
import { settleEntries } from './settleEntries.ts'
import { tellUnanswered } from './tellUnanswered.ts'
import { saveState } from '../time/tzAdapterState.ts'
import { remindEntries, remindHolder, revisitEntries, revisitHolder, waterEntries } from './wantedEntries.ts'

/** What the backend holds, and how it answers next. */
const backend = vi.hoisted(() => ({
  reminds: [] as Record<string, unknown>[],
  drink: null as Drink | null,
  visits: [] as Partial<Consultation>[] | undefined,
  visitsOfCase: [] as Partial<Consultation>[],
  answers: [] as Saved[],
  pushSwitch: '0',
  /** the notification switches beside that of medicines */
  otherSwitches: '0',
  /** left out of the list, and found all the same */
  unlisted: [] as unknown[],
  /** what it is asked about a single record or case stays without an answer */
  isSilent: false,
  /** how often it was asked */
  readings: 0,
}))

// The account stays the same throughout, so the checks for another account that came meanwhile
// pass.
vi.mock('../user/loginState.ts', () => ({ accountId: () => '1' }))
/**
 * Vitest moves the mocks above the imports, so what their factories use has to be hoisted as well.
 */
const onNotice = vi.hoisted(() => vi.fn())
// An undefined answer is neither yes, no nor "sent away": the question about copies then returns
// false, stores nothing and may be asked again.
vi.mock('../popups/modalOverlay.ts', () => ({
  $modalOverlay: { askInPassing: async () => undefined, alert: async () => onNotice() },
}))
vi.mock('../toast/phoneMayAsk.ts', () => ({ sayPhoneMayAsk: () => () => {} }))
vi.mock('../backend/http.ts', () => ({
  // This matches what $post throws: the string "unknown" stands for a request of which nobody can
  // tell whether it arrived.
  mayHaveArrived: (error: unknown) => error === 'unknown',
  $find: async (path: string, { remindId }: { remindId?: unknown }) => {
    // Undefined means that no answer came, null further down that the record does not exist. The
    // code may drop entries after the second, but not after the first.
    if (backend.isSilent) return undefined
    // It searches all records, also those in `unlisted`, so a reminder can be absent from the list
    // and still exist.
    return path === '/remind/findRemind'
      ? (backend.reminds.find(({ id }) => id === remindId) ?? null)
      : backend.visitsOfCase
  },
  $read: async (path: string) => {
    // Requests through $find and $post are not counted, just those that come through here.
    backend.readings++
    if (path === '/push/getSwitchInfo') {
      // With an empty `pushSwitch` the whole answer is undefined, as if the switches could not be
      // read.
      const [one, other] = [backend.pushSwitch, backend.otherSwitches]
      const others = { remindTwoSwitch: other, medicineCountSwitch: other, medicineExpirationSwitch: other }
      return one ? { remindOneSwitch: one, ...others, wxMessageSwitch: other } : undefined
    }
    if (path === '/drink/getDrinkInfo') return backend.drink && { ...backend.drink }
    if (path === '/consultation/getConsultationList') return backend.visits
    // Copies are handed out: a later change of the backend's record must not reach a list that the
    // application has read already.
    return backend.reminds.filter(({ id }) => !backend.unlisted.includes(id)).map((remind) => ({ ...remind }))
  },
  $post: async (_path: string, body: { id: unknown } | { id: unknown }[]) => {
    // Each save takes one answer off the queue, and an empty queue means success. So a test lists
    // just the answers that differ, in the order of the saves.
    const answer = backend.answers.shift() ?? 'stored'
    if (answer === 'refused') return { data: { code: 401 } }
    // Thrown before anything is written, so an "unknown" from this queue is a request that got
    // lost. A test where it was stored and just the answer got lost passes its own `save`.
    if (answer === 'unknown') throw answer
    // Fields that a row does not name stay as they are. A row whose id the backend lacks throws in
    // Object.assign, so a save for an unknown record can't pass unnoticed.
    if (Array.isArray(body))
      for (const row of body)
        Object.assign(
          backend.reminds.find(({ id }) => id === row.id)!,
          row,
        )
    else Object.assign(backend.drink!, body)
    return { data: { code: 200 } }
  },
}))

const day = 86_400_000
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
/** Lets the phone answer meanwhile. */
async function done<Result>(running: Promise<Result>, ms = 130_000): Promise<Result> {
  // The work has begun before time moves, as the caller passes a running promise. The full time
  // passes even when the work ends sooner, so later timers fire too: a test that wants to look
  // while a lost answer is still in doubt passes a short time, such as 1000.
  await pass(ms)
  return running
}

/**
 * Two take times give two entries in the calendar and two local reminders, which is where the 2
 * and 4 in the expectations come from. The "x" is an id that the phone has not made: where it is
 * still there afterwards, nothing was stored in its place.
 */
const fields = {
  takeTime: '08:00;20:00',
  dose: '1',
  unit: '片',
  takeUser: 1,
  remindWay: '2,3',
  localhostId: 'x',
  isOneself: '1',
} as const
/**
 * The object returned is the very one the backend holds. Whatever a save writes shows in it at
 * once, so a test that needs an older state has to copy it first.
 */
function addRemind(id: number, more: Partial<Remind> = {}): Remind {
  const remind = { id, medicineName: `药${id}`, ...fields, ...more } as unknown as Remind
  backend.reminds.push(remind as unknown as Record<string, unknown>)
  return remind
}
const stored = (id: number) => backend.reminds.find((remind) => remind.id === id) as unknown as Remind
/**
 * Joined by commas, as records of medicines have their ids. Water settings use semicolons, so
 * tests of these replace the commas.
 */
const idsOf = (entries: { id: string }[]) => entries.map(({ id }) => id).join()
/**
 * Named like the fields of a record, so that it can be matched against one directly. The order
 * counts too: the ids of the record have to stand as the phone lists its entries.
 */
const held = (phone: SandboxPhone) => ({ calendarId: idsOf(phone.calendar), localhostId: idsOf(phone.reminders) })
const nothing = { calendarId: '', localhostId: '' }
const titles = (phone: SandboxPhone) => phone.reminders.map(({ title }) => title)

/** A reminder that this phone has, and its record knows. */
async function start(shell: ShellName = 'HOM', id = 7, answer: AnswerMode = 'usual') {
  const phone = hostedBy(shell)
  phone.set({ notifications: 'granted' })
  // Set before the first entries are made, so that the chosen way of answering applies to both
  // places from the start. It holds for later requests as well, until a test sets another.
  for (const operation of ['addCalendar', 'addLocalReminder'] as const) phone.answers(operation, answer)
  const remind = addRemind(id)
  await done(replaceEntries([remindEntries(remind)]))
  // `before` holds strings and stays as it was, while `phone` and `remind` go on changing.
  return { phone, remind, before: held(phone) }
}
/**
 * For `isEnough`: a change that fails in one of the two places is then not saved at all.
 */
const needsBoth = ({ calendar, local }: Places) => calendar === 'made' && local === 'made'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2025-06-10T12:00') })
  localStorage.clear()
  // It marks the entries as noted already. Tests about an earlier version remove it again, so that
  // the records are taken over first.
  localStorage.setItem('entriesFollowedOn', '')
  backend.reminds = []
  backend.drink = null
  backend.visits = []
  backend.answers = []
  backend.pushSwitch = '0'
  backend.otherSwitches = '0'
  backend.unlisted = []
  backend.isSilent = false
  // Vitest runs a returned function after the test. Ten minutes outlast the search for lost
  // answers, so no timer of one test reaches into the next, and the real clock comes back after
  // that.
  return async () => {
    await pass(10 * 60_000)
    vi.useRealTimers()
  }
})

/**
 * Every shell is tried with every form, because an answer may come as the result of the call,
 * through a promise or through a callback, and the ids have to reach the record in each case.
 */
const forms: AnswerMode[] = ['usual', 'atOnce', 'promise', 'callback', 'null', 'announced', 'plain', 'asking']
test.each(shells.flatMap((shell) => forms.map((form) => [shell, form] as const)))(
  'on %s, which answers by "%s", the record names what the phone holds, and nothing else stays',
  async (shell, form) => {
    const { phone, before } = await start(shell, 7, form)
    expect(stored(7)).toMatchObject(before)
    expect(phone.calendar).toHaveLength(2)
    // The promise of OpenHarmony is waited for 8 seconds: the server reminds in its place.
    const isServers = shell === 'Android' || (shell === 'OpenHarmony' && form === 'asking')
    // Where the local place is not used or gives up waiting, the phone must hold none at all: a
    // reminder that came late would ring beside the server's.
    expect(phone.reminders).toHaveLength(isServers ? 0 : 2)
    if (shell !== 'Android')
      expect((await done(listLocalReminders()))?.map(({ id }) => id).join()).toBe(before.localhostId)
    // From two times to one: a single entry is right just when both old ones have gone and the new
    // one was made once.
    await done(replaceEntries([remindEntries({ ...stored(7), takeTime: '09:00' })]))
    expect(phone.calendar).toHaveLength(1)
    expect(stored(7)).toMatchObject(held(phone))
    await done(removeEntries([remindHolder(stored(7))]))
    expect(held(phone)).toEqual(nothing)
  },
)

test.each<[string, Parameters<SandboxPhone['answers']>[1]]>([
  ['says no', 'error'],
  ['has no permission', 'noPermission'],
  ['never answers', 'never'],
  ['makes half of them', 'half'],
  ['names none', { value: [{}, {}] }],
  ['names none that exists', { value: [{ calendarId: '-1' }, { calendarId: '-1' }] }],
])('a phone whose calendar %s keeps the old entries, and nothing is saved', async (_, answer) => {
  const { phone, remind, before } = await start()
  phone.answers('addCalendar', answer)
  // Stays uncalled: with `needsBoth`, a calendar that fails ends the change before anything is
  // sent to the backend.
  const save = vi.fn()
  const { saved, places } = await done(replaceEntries([remindEntries(remind)], { isEnough: needsBoth, save }))
  expect([saved, places[0]!.calendar === 'made', save.mock.calls]).toEqual(['notSaved', false, []])
  const left = held(phone)
  expect(left.localhostId).toBe(before.localhostId)
  // A phone that never answers may have made the entries all the same, and nobody knows their ids.
  // So just in that case the calendar may differ from before.
  expect(answer === 'never' || left.calendarId === before.calendarId).toBe(true)
})

test('a refused save leaves the old entries, a stored one the new', async () => {
  const { phone, remind, before } = await start()
  // The backend answers with code 401, which is a clear no. Unlike a lost answer it leaves no
  // doubt, so the new entries can go at once.
  backend.answers = ['refused']
  expect((await done(replaceEntries([remindEntries(remind)]))).saved).toBe('refused')
  expect(held(phone)).toEqual(before)
})

test.each([true, false])(
  'after a lost answer both stay until it is known whether it was stored: %s',
  async (isStored) => {
    const { phone, remind, before } = await start()
    const save = async ([ids]: IdsToStore[]) => {
      // The record is written although the caller hears "unknown": the request arrived and its
      // answer got lost. Without this line the request itself was lost.
      if (isStored) Object.assign(stored(7), ids)
      return 'unknown' as const
    }
    expect((await done(replaceEntries([remindEntries(remind)], { save }), 1000)).saved).toBe('unknown')
    // Two old and two new entries. While nobody knows which ids the record will name, removing
    // either pair could leave it pointing at nothing.
    expect(phone.calendar).toHaveLength(4)
    // The application starts anew, and again.
    await done(settleEntries(), 0)
    // A second start must neither end the doubt too early nor remove anything twice.
    await done(settleEntries(), 0)
    // A record that names the new ids settles it at once, and the old pair goes. One that still
    // names the old ids proves nothing yet, since the request may be on its way, so all four stay
    // until the wait is over.
    expect(phone.calendar).toHaveLength(isStored ? 2 : 4)
    await pass(7 * 60_000)
    expect(openChanges()).toEqual([])
    expect(stored(7)).toMatchObject(held(phone))
    expect(held(phone).calendarId === before.calendarId).toBe(!isStored)
  },
)

test.each([
  ['runs', {}, 2],
  ['was paused meanwhile', { isPause: '1' as const }, 0],
])('a restarted reminder whose ids did not arrive has its entries while it %s', async (_, change, count) => {
  const phone = hostedBy('IOS')
  // This request is lost before it is written, so the record learns of the ids later, when the
  // application looks for them, and then just if the reminder still runs.
  backend.answers = ['unknown']
  await done(replaceEntries([remindEntries(addRemind(7))]), 1000)
  Object.assign(stored(7), change)
  await pass(7 * 60_000)
  expect([phone.calendar.length, phone.reminders.length]).toEqual([count, count])
  if (count) expect(stored(7)).toMatchObject(held(phone))
})

test('a lost answer that is looked for while the phone says no to the next change leaves nothing that rings twice', async () => {
  const { phone } = await start()
  const save = async ([ids]: IdsToStore[]) => (Object.assign(stored(7), ids), 'unknown' as const)
  await done(replaceEntries([remindEntries(stored(7), { only: 'local' })], { save }), 1000)
  phone.answers('addLocalReminder', { value: 'error', after: 5000 })
  // Together with the first second this makes 58. The phone says no five seconds after the next
  // request, at about 63, so a search that falls due in between meets a change that is still
  // running.
  await pass(57_000)
  await done(replaceEntries([remindEntries(stored(7), { only: 'local' })]))
  // The record names no local reminder and the phone has none. Had the late search put ids back
  // into the record, or entries into the phone, one of the two would be left over.
  expect([stored(7).localhostId, phone.reminders]).toEqual(['', []])
})

test('a second window that starts meanwhile does not interfere', async () => {
  const { phone, remind } = await start('IOS')
  phone.answers('addLocalReminder', { after: 5000 })
  // Not awaited: the local reminders are answered after five seconds, and the settling starts
  // while this change is still open. It must not take the half-made entries for remains.
  const running = replaceEntries([remindEntries({ ...remind, takeTime: '09:00' })])
  await done(settleEntries(), 1000)
  await done(running)
  expect([phone.calendar.length, phone.reminders.length, openChanges().length]).toEqual([1, 1, 0])
  expect(stored(7)).toMatchObject(held(phone))
})

test('a later change ends the doubt about an earlier one', async () => {
  const { phone, remind } = await start()
  // One lost answer for the first change. The second finds the queue empty and is stored.
  backend.answers = ['unknown']
  await done(replaceEntries([remindEntries(remind)]), 1000)
  await done(replaceEntries([remindEntries({ ...remind, takeTime: '09:00' })]), 1000)
  // The first pair and the doubtful pair have both gone: the stored change names new ids, so none
  // of the earlier ones can be meant any more.
  expect(phone.calendar).toHaveLength(1)
  // The search for the first answer would have run by now. It must not bring its entries back.
  await pass(7 * 60_000)
  expect(phone.calendar).toHaveLength(1)
  expect(stored(7)).toMatchObject(held(phone))
})

test('a backend that is slower than the application is still found to be done', async () => {
  const { phone, remind } = await start()
  const names: { calendarId?: string; localhostId?: string }[] = []
  // It keeps the ids that were sent without writing them. The test writes them itself three
  // minutes later, like a backend that is slow to do its work.
  const save = async (records: typeof names) => (names.push(...records), 'unknown' as const)
  await done(replaceEntries([remindEntries(remind)], { save }), 1000)
  await done(settleEntries(), 3 * 60_000)
  Object.assign(stored(7), names[0])
  // One look at the record is not enough: at first it still names the old ids, and just a later
  // look finds the new ones.
  await pass(2 * 60_000)
  expect(held(phone)).toEqual({ calendarId: names[0]!.calendarId, localhostId: names[0]!.localhostId })
})

test.each<[string, isSent: boolean, isStored: boolean]>([
  ['before the request has left', false, false],
  ['and the request was lost', true, false],
  ['and the request has arrived', true, true],
])(
  'an application that ended in the middle of a change, %s, rings once from its next start on',
  async (_, isSent, isStored) => {
    const { phone, remind, before } = await start()
    // Without an answer for the local reminders the change stays before its save, so the backend
    // has not been asked yet.
    if (!isSent) phone.answers('addLocalReminder', 'never')
    const save = async ([ids]: IdsToStore[]) => {
      if (isStored) Object.assign(stored(7), ids, { dose: '2' })
      // The save stays open for five seconds. The copy of the notes after 100 ms is therefore
      // taken while the request is under way.
      await new Promise((resolve) => setTimeout(resolve, 5000))
      return 'unknown' as const
    }
    void replaceEntries([remindEntries({ ...remind, dose: '2' })], { isEnough: needsBoth, save })
    await pass(100)
    expect(phone.calendar).toHaveLength(4)
    // The state at the moment the application ends: its notes, its open changes and the phone
    // itself, which has all four calendar entries by then.
    const left = ['heldEntries', 'openEntries', 'sandboxPhone:HOM'].map(
      (key) => [key, localStorage.getItem(key)!] as const,
    )
    // The code that is still in memory can't be stopped, so it runs to its end here. What it did
    // is undone by putting the copied state back.
    await pass(3 * 60_000)

    for (const [key, value] of left) localStorage.setItem(key, value)
    phone.load()
    // An hour later the request can't be on its way any more, so the first look at the record
    // decides, and 100 ms are enough for it.
    vi.setSystemTime(Date.now() + 60 * 60_000)
    await done(settleEntries(), 100)
    expect(phone.calendar.map(({ dose }) => dose)).toEqual(isStored ? ['2片', '2片'] : ['1片', '1片'])
    expect(held(phone).calendarId === before.calendarId).toBe(!isStored)
    expect(openChanges()).toEqual([])
  },
)

test('whoever reads the record ends the doubt about what it holds', async () => {
  const { phone, remind } = await start()
  const save = async ([ids]: IdsToStore[]) => (Object.assign(stored(7), ids, { dose: '2' }), 'unknown' as const)
  await done(replaceEntries([remindEntries({ ...remind, dose: '2' })], { save }), 1000)
  expect(phone.calendar).toHaveLength(4)
  // The record that was read names the new ids, so the old pair goes within 100 ms, long before
  // the timed search would have looked.
  await done(followRecords([stored(7)]), 100)
  expect(titles(phone)).toEqual(['药7:2片', '药7:2片'])
  expect(stored(7)).toMatchObject(held(phone))
})

test.each<Saved>(['stored', 'refused'])(
  'a full phone makes room; when the save is %s it has what the record says',
  async (answer) => {
    const { phone, remind } = await start('HOM')
    // The two old reminders fill the phone, so the new ones fit in just after the old ones were
    // removed.
    phone.set({ reminderLimit: 2 })
    backend.answers = [answer]
    await done(replaceEntries([remindEntries({ ...remind, dose: '3' })]))
    // After a refused save the old reminders are gone already and have to be made anew. They carry
    // the old dose but new ids.
    expect(titles(phone)).toEqual(answer === 'stored' ? ['药7:3片', '药7:3片'] : ['药7:1片', '药7:1片'])
    await done(removeEntries([remindHolder(stored(7))]))
    expect(held(phone)).toEqual(nothing)
  },
)

test('what had to make room for two saves that never arrived comes back once', async () => {
  const { phone, remind } = await start('HOM')
  phone.set({ reminderLimit: 2 })
  const save = async () => 'unknown' as const
  // Each save stays without an answer for one second and stores nothing. The second change starts
  // while the first is in doubt, so both could want to restore the entries with dose 1.
  for (const dose of ['2', '3']) await done(replaceEntries([remindEntries({ ...remind, dose })], { save }), 1000)
  phone.set({ reminderLimit: 30 })
  await pass(10 * 60_000)
  // Two and not four: the original reminders are made again once for both changes together.
  expect(titles(phone)).toEqual(['药7:1片', '药7:1片'])
})

test('what had to make room and came back only in part is whole again the day after', async () => {
  const { phone, remind } = await start('IOS')
  await done(followRecords([stored(7)]))
  // One of the two reminders is made and the calendar refuses, so the change fails. Putting the
  // old ones back meets the same phone and also succeeds just by half.
  phone.answers('addLocalReminder', 'half')
  phone.answers('addCalendar', 'error')
  await done(replaceEntries([remindEntries({ ...remind, dose: '3' })], { isEnough: needsBoth }))
  expect(titles(phone)).toEqual(['药7:1片'])
  phone.answers('addLocalReminder', 'usual')
  phone.answers('addCalendar', 'usual')
  await pass(day)
  await done(followRecords([stored(7)]))
  expect(titles(phone)).toEqual(['药7:1片', '药7:1片'])
})

test('what has no room is pushed by the server', async () => {
  const { phone, remind } = await start()
  phone.answers('addLocalReminder', 'error')
  const { places } = await done(replaceEntries([remindEntries(remind)]))
  // Without `isEnough` a change in which the calendar succeeds is saved although the local place
  // failed. The emptied `localhostId` replaces the ids of reminders that are gone.
  expect(places).toEqual([{ calendar: 'made', local: 'failed' }])
  expect(stored(7).localhostId).toBe('')
  expect(phone.reminders).toEqual([])
})

test('many reminders need one request for each place, and each gets its own ids', async () => {
  const phone = hostedBy('IOS')
  const reminds = [addRemind(1), addRemind(2, { takeTime: '12:00' }), addRemind(3)]
  await done(replaceEntries(reminds.map((remind) => remindEntries(remind))))
  // One request for the calendar and one for the local reminders, however many records there are.
  // The ids in the answer have to be sorted out by record afterwards.
  expect(phone.actions).toHaveLength(2)
  for (const { id, medicineName } of reminds) {
    expect(idsOf(phone.calendar.filter(({ title }) => title === medicineName))).toBe(stored(id).calendarId)
    // The title of a local reminder has the dose after the name, as in "药1:1片", so just its
    // beginning is compared.
    expect(idsOf(phone.reminders.filter(({ title }) => title.startsWith(medicineName)))).toBe(stored(id).localhostId)
  }
  const save = vi.fn(async () => 'stored' as const)
  await done(replaceEntries([waterEntries({ ...drink, remindWay: '2' })], { save }))
  expect(save).toHaveBeenCalledWith([
    { id: 3, calendarId: idsOf(phone.calendar.slice(-2)).replace(',', ';'), localhostId: '' },
  ])
})

test('entries that the phone has made for several reminders without saying whose they are go again', async () => {
  const phone = hostedBy('HOM')
  // Four ids for two reminders with two times each, and nothing that tells them apart. Guessing by
  // order could give a record the entries of another, so both count as failed and all four ids are
  // deleted.
  phone.answers('addCalendar', { value: [1, 2, 3, 4].map((calendarId) => ({ calendarId })) })
  const { places } = await done(
    replaceEntries([addRemind(1), addRemind(2)].map((remind) => remindEntries(remind, { only: 'calendar' }))),
  )
  expect(places).toEqual([{ calendar: 'failed' }, { calendar: 'failed' }])
  expect(phone.actions.at(-1)).toMatchObject({
    operation: 'deleteCalendar',
    payload: { calendarIds: ['1', '2', '3', '4'] },
  })
})

test('ids that another phone has made are left alone, whatever the record says', async () => {
  const { phone, before } = await start()
  // This record names the ids of reminder 7, as if another phone happened to have given the same
  // numbers. The phone has no note of reminder 8, so removing it must not touch them.
  const fromElsewhere = addRemind(8, before)
  await done(removeEntries([remindHolder(fromElsewhere)]))
  expect(held(phone)).toEqual(before)
  // The other phone has made its own for the first one too.
  Object.assign(stored(7), { calendarId: '1,2', localhostId: '3,4' })
  // The record names foreign ids by now, but the phone goes by its own note and finds what it has
  // made.
  await done(removeEntries([remindHolder(stored(7))]))
  expect(held(phone)).toEqual(nothing)
})

test('a second phone whose numbers look alike does not make a reminder of this one count as lost', async () => {
  const { phone, before } = await start()
  const [first] = phone.reminders
  // One of the two ids looks familiar and the other does not exist here. The result comes from the
  // phone's own note, so both of its reminders are found.
  expect(localIdsHere({ ...stored(7), localhostId: `${first!.id},9999` }).join()).toBe(before.localhostId)
})

test("in another person's phone nothing is made, and the ids stay as they are", async () => {
  const phone = hostedBy('HOM')
  const remind = addRemind(7, { isOneself: '0', userId: 2, createBy: 1, calendarId: '5' })
  const save = vi.fn(async () => 'stored' as const)
  await done(
    replaceEntries([remindEntries(remind)], { save, isEnough: ({ calendar = 'made' }) => calendar === 'made' }),
  )
  // The row has the id alone, so the "5" that the other phone has put into the record is not
  // overwritten.
  expect(save).toHaveBeenCalledWith([{ id: 7 }])
  expect(phone.actions).toEqual([])
})

test('a pause right after a restart waits for the slow phone', async () => {
  const { phone, remind } = await start()
  phone.answers('addCalendar', { after: 5000 })
  // Left running on purpose: the calendar answers after five seconds, and the removal has to wait
  // for it. Otherwise the entries would appear after everything was cleared.
  void replaceEntries([remindEntries(remind)])
  await done(removeEntries([remindHolder(remind)]))
  expect(held(phone)).toEqual(nothing)
})

test.each<[string, change: Partial<Remind>, titles: string[]]>([
  ['has ended', { isCutOff: '1' }, []],
  ['was paused', { isPause: '1' }, []],
  ['is past its last day', { remindTimeEnd: '2025-06-09' }, []],
  ['has another dose', { dose: '2' }, ['药7:2片', '药7:2片']],
  ['has another time', { takeTime: '09:00' }, ['药7:1片']],
  ['is due on other weekdays', { repeatWeekFrequency: '["一"]' }, ['药7:1片', '药7:1片']],
  ['is as it was', {}, ['药7:1片', '药7:1片']],
])(
  'the phone follows a reminder that %s on another phone, the same day and the day after',
  async (_, change, expected) => {
    // Both waits run in one test, so the state that `beforeEach` prepares has to be set up again
    // for the second round.
    for (const wait of [0, day]) {
      backend.reminds = []
      localStorage.clear()
      localStorage.setItem('entriesFollowedOn', '')
      const { phone } = await start()
      const before = phone.actions.length
      await done(followRecords([stored(7)]))
      await pass(wait)
      Object.assign(stored(7), change)
      await done(followRecords([stored(7)]))
      expect(titles(phone)).toEqual(expected)
      // An unchanged reminder must cause no request to the phone. This also covers the change of
      // weekdays, where the titles stay the same and just the number of requests shows that
      // something was done.
      expect(phone.actions.length === before).toBe(!Object.keys(change).length)
    }
  },
)

test('a list that was read before a reminder was paused here brings back none of its entries', async () => {
  const { phone } = await start()
  await done(followRecords([stored(7)]))
  // A copy, since `stored` returns the live record, which is paused in the next step.
  const older = { ...stored(7) }
  Object.assign(stored(7), { isPause: '1' })
  await done(removeEntries([remindHolder(stored(7))], { mayRestart: true }))
  await done(followRecords([older]))
  expect(held(phone)).toEqual(nothing)
})

test('a phone that refuses is asked again the day after, and not at each reading', async () => {
  const { phone } = await start('Android')
  await done(followRecords([stored(7)]))
  // The dose has changed, so the calendar is out of date and the phone has to be asked at least
  // once.
  Object.assign(stored(7), { dose: '3' })
  phone.answers('addCalendar', 'noPermission')
  await done(followRecords([stored(7)]))
  const asked = phone.actions.length
  await done(followRecords([stored(7)]))
  // The refusal is remembered for the day: a second reading makes no further request.
  expect(phone.actions.length).toBe(asked)
  phone.answers('addCalendar', 'usual')
  await pass(day)
  await done(followRecords([stored(7)]))
  expect(phone.calendar[0]!.sent).toMatchObject({ dose: '3' })
})

test.each<[string, first: Partial<Remind>, change: Partial<Remind>, pushSwitch?: string]>([
  ['was paused', { remindWay: '3', localhostId: '' }, { isPause: '1' }],
  ['is past its last day', { remindWay: '3', localhostId: '' }, { remindTimeEnd: '2025-06-09' }],
  ['is silent with all others', { remindWay: '3' }, { dose: '2' }, '1'],
])(
  'the backend is not asked at each reading about a reminder without entries that %s',
  async (_, first, change, pushSwitch = '0') => {
    hostedBy('IOS')
    await done(followRecords([]))
    await done(replaceEntries([remindEntries(addRemind(7, first))]))
    backend.pushSwitch = pushSwitch
    Object.assign(stored(7), change)
    // The first readings may still ask the backend in order to settle the change. From the third
    // on it must be quiet.
    for (let reading = 0; reading < 2; reading++) await done(followRecords([stored(7)]))
    const before = backend.readings
    await done(followRecords([stored(7)]))
    expect(backend.readings).toBe(before)
  },
)

test('the phone goes on as it was set while the times of a traveller are still to be moved', async () => {
  const { phone, before } = await start()
  saveState({ on: true, deltaMin: 420, snapshot: { 7: '08:00;20:00' } })
  await done(followRecords([stored(7)]))
  expect(held(phone)).toEqual(before)
})

test('a reminder whose record lacks its take times rings on as it was set', async () => {
  const { phone, before } = await start()
  // Empty times are missing data and not a wish for no reminder, so the entries stay.
  Object.assign(stored(7), { takeTime: '' })
  await done(followRecords([stored(7)]))
  expect(held(phone)).toEqual(before)
})

test('a new reminder that gets another name on the same day leaves nothing under its old one', async () => {
  const phone = hostedBy('IOS')
  await done(followRecords([]))
  const remind = addRemind(7)
  // A new reminder has no id in the ids to store, so the id is written last and the record can
  // still be found.
  const save = async ([ids]: IdsToStore[]) => (Object.assign(stored(7), ids, { id: 7 }), 'stored' as const)
  await done(replaceEntries([remindEntries({ ...remind, id: undefined })], { save }))
  // The note was made without an id. This reading ties it to record 7, and the rename after it can
  // find the entries under the old name.
  await done(followRecords([stored(7)]))
  Object.assign(stored(7), { medicineName: '钙' })
  await done(replaceEntries([remindEntries(stored(7))]))
  expect([phone.calendar.length, titles(phone)]).toEqual([2, ['钙:1片', '钙:1片']])
})

test('of a new reminder that the server pushes one note is kept, however long it runs', async () => {
  hostedBy('IOS')
  const { id: _id, ...fresh } = addRemind(7, { remindWay: '3', localhostId: '' })
  await done(replaceEntries([remindEntries(fresh, { isLocal: false })], { save: async () => 'stored' }))
  // First both plans are listed for four days, then reminder 7 is missing from the list for four
  // more. Two notes remain all the time: one for 7, and one for 8, whose calendar entry "5" this
  // phone has not made.
  for (const [list, notes] of [
    [[stored(7), addRemind(8, { calendarId: '5' })], 2],
    [[stored(8)], 2],
  ] as const)
    for (let days = 0; days < 4; days++) {
      await done(followRecords([...list]))
      expect(heldEntries()).toHaveLength(notes)
      await pass(day)
    }
})

const drink = {
  id: 3,
  drinkTime: '08:00;10:00',
  drinkTimeCheckList: '1;1',
  remindWay: '2;3',
  calendarId: '',
  localhostId: '',
} as Drink

test.each<[string, change: Partial<Drink>, hours: string[]]>([
  ['other times', { drinkTime: '09:00;12:00' }, ['09', '12']],
  ['a time less in use', { drinkTimeCheckList: '1;0' }, ['08']],
  ['no reminder', { remindWay: '' }, []],
  ['nothing new', {}, ['08', '10']],
])(
  'the phone follows water settings with %s from another phone, whatever version has made its entries',
  async (_, change, hours) => {
    const phone = hostedBy('IOS')
    const save = async ([ids]: IdsToStore[]) => ((backend.drink = { ...drink, ...ids, id: 3 }), 'stored' as const)
    await done(replaceEntries([waterEntries(drink)], { save }))
    // With its notes gone the phone is as after an earlier version: the entries exist, and just
    // the record names them. The reading that follows notes them from there.
    localStorage.removeItem('heldEntries')
    localStorage.removeItem('entriesFollowedOn')
    await done(followRecords([]))

    const before = phone.actions.length
    Object.assign(backend.drink!, change)
    await done(followWater(backend.drink!))
    expect(phone.calendar.map(({ sent }) => String(sent.hourOfDay).padStart(2, '0'))).toEqual(hours)
    expect(phone.reminders).toHaveLength(hours.length)
    // Just a real difference may lead to requests. Water that is as it was leaves the phone alone.
    expect(phone.actions.length === before).toBe(!Object.keys(change).length)
    if (hours.length) expect(backend.drink!.calendarId).toBe(idsOf(phone.calendar).replaceAll(',', ';'))
  },
)

test('water that an earlier version reminds of rings once, whenever it is read beside the first reminders', async () => {
  for (let ticks = 0; ticks < 12; ticks++) {
    localStorage.clear()
    const phone = hostedBy('IOS')
    const save = async ([ids]: IdsToStore[]) => ((backend.drink = { ...drink, ...ids, id: 3 }), 'stored' as const)
    await done(replaceEntries([waterEntries(drink)], { save }))
    localStorage.removeItem('heldEntries')
    const comparing = followRecords([])
    // Each round starts the water settings a few steps later within the reading of the reminders.
    // So they also meet the moment where the earlier entries are not noted yet and could be made a
    // second time.
    for (let tick = 0; tick < ticks; tick++) await Promise.resolve()
    await done(Promise.all([comparing, followWater(backend.drink!)]))
    expect([phone.calendar.length, phone.reminders.length]).toEqual([2, 2])
  }
})

test('water reminders that had to make room for others that never came are made again', async () => {
  const phone = hostedBy('IOS')
  const save = async ([ids]: IdsToStore[]) => ((backend.drink = { ...drink, ...ids, id: 3 }), 'stored' as const)
  await done(followRecords([]))
  await done(replaceEntries([waterEntries({ ...drink, remindWay: '3' })], { save }))
  // The new times can't be made, and neither can the old ones be put back afterwards, so the phone
  // ends up without any.
  phone.answers('addLocalReminder', 'error')
  await done(
    replaceEntries([waterEntries({ ...backend.drink!, remindWay: '3', drinkTime: '09:00;12:00' })], {
      isEnough: ({ local }) => local === 'made',
      save,
    }),
  )
  expect(phone.reminders).toEqual([])
  phone.answers('addLocalReminder', 'usual')
  await done(followWater({ ...backend.drink!, remindWay: '3' }))
  expect(phone.reminders).toHaveLength(2)
})

test('water reminders that had just made room when the application ended come back', async () => {
  const phone = hostedBy('IOS')
  const save = async ([ids]: IdsToStore[]) => ((backend.drink = { ...drink, ...ids, id: 3 }), 'stored' as const)
  await done(replaceEntries([waterEntries({ ...drink, remindWay: '3' })], { save }))
  phone.answers('addLocalReminder', 'error')
  phone.answers('addCalendar', { after: null, value: 'error' })
  // Left open on purpose: the local reminders fail and the calendar does not finish, so after 100
  // ms the change stands between removing the old ones and restoring them.
  void replaceEntries([waterEntries(backend.drink!)], { isEnough: needsBoth, save })
  await pass(100)
  // Just the notes are copied. The phone is not reset, and its state after the interruption is
  // what the next start finds.
  const left = ['heldEntries', 'openEntries'].map((key) => [key, localStorage.getItem(key)!] as const)
  await pass(60_000)

  phone.answers('addLocalReminder', 'usual')
  for (const [key, value] of left) localStorage.setItem(key, value)
  await done(settleEntries(), 10 * 60_000)
  expect(phone.reminders).toHaveLength(2)
})

test('a reminder that was paused here and goes on elsewhere gets its entries again', async () => {
  const { phone } = await start()
  // The note has to outlast the removal, since a reminder that goes on elsewhere is to get its
  // entries back here.
  await done(removeEntries([remindHolder(stored(7))], { mayRestart: true }))
  await done(followRecords([{ ...stored(7), isPause: '1' }]))
  expect(held(phone)).toEqual(nothing)
  await pass(day)
  await done(followRecords([stored(7)]))
  expect(stored(7)).toMatchObject(held(phone))
  expect(phone.calendar).toHaveLength(2)
})

test.each<[string, how: (remind: Remind, phone: SandboxPhone) => unknown]>([
  ['one was removed by hand', (_, phone) => removeLocalReminder(phone.reminders[0]!.id)],
  [
    'they were made of a record that was read before',
    (remind) => replaceEntries([remindEntries({ ...remind, takeTime: '07:00' }, { only: 'local' })]),
  ],
])('the day after, the phone has all times of a reminder again of which %s', async (_, change) => {
  const { phone } = await start()
  // One change returns a promise and the other perhaps not; Promise.resolve lets both be awaited
  // alike.
  await done(Promise.resolve(change(stored(7), phone)))
  expect(phone.reminders).toHaveLength(1)
  await done(followRecords([stored(7)]))
  expect(phone.reminders).toHaveLength(2)
  expect(stored(7)).toMatchObject(held(phone))
})

test('entries of a reminder go once it was deleted on another phone, and are back once it is restored there', async () => {
  const { phone, before } = await start()
  await done(followRecords([stored(7)]))
  // The records are set aside and come back later as the same objects, with the ids of entries
  // that this phone has removed meanwhile.
  const bin = backend.reminds
  backend.reminds = []
  // Without an answer nobody knows whether it is gone.
  backend.isSilent = true
  await done(followRecords([]))
  expect(held(phone)).toEqual(before)
  backend.isSilent = false
  // It can be restored for ten days.
  for (let days = 0; days < 9; days += 3) {
    await done(followRecords([]))
    expect(held(phone)).toEqual(nothing)
    await pass(3 * day)
  }
  backend.reminds = bin
  await done(followRecords([stored(7)]))
  expect([phone.calendar.length, phone.reminders.length]).toEqual([2, 2])
  expect(stored(7)).toMatchObject(held(phone))
})

test('a reminder that a list lacks now and then keeps its entries', async () => {
  const { phone, before } = await start()
  // The list lacks the reminder but the backend still finds it when asked for it alone, so a
  // missing row is no proof of deletion.
  for (const list of [[], [stored(7)], [], []]) {
    await done(followRecords(list))
    await pass(day)
  }
  expect(held(phone)).toEqual(before)
})

test('the calendar loses a re-visit that is gone on a second day, and keeps one that somebody has only changed', async () => {
  const phone = hostedBy('HOM')
  const visit = { caseId: 3, content: '复查', remindTime: '2025-07-01 08:00:00', remindWay: '2' }
  await done(replaceEntries([revisitEntries(visit)], { save: async () => 'stored' }))
  const { calendarId } = held(phone)
  // The stored visit has an id and another text, neither of which the phone knew when it made the
  // entry. The calendar id is what they still share.
  backend.visits = backend.visitsOfCase = [{ ...visit, id: 5, calendarId, content: '复查血压' }]
  const nextDay = async () => {
    await pass(day)
    await done(followRecords([]))
    return phone.calendar.length
  }
  expect([await nextDay(), await nextDay()]).toEqual([1, 1])
  // A list that was cut short proves nothing.
  backend.visits = []
  expect([await nextDay(), await nextDay()]).toEqual([1, 1])
  backend.visitsOfCase = []
  // Nobody answers about the case, so its absence is not confirmed and the entry stays one more
  // day.
  backend.isSilent = true
  expect(await nextDay()).toBe(1)
  backend.isSilent = false
  expect(await nextDay()).toBe(0)
})

test('who logs out takes the reminders along, and leaves the re-visits in the calendar', async () => {
  const { phone } = await start()
  const visit = { caseId: 3, content: '复查', remindTime: '2025-07-01 08:00:00', remindWay: '2' }
  await done(replaceEntries([revisitEntries(visit)], { save: async () => 'stored' }))
  // It is not awaited, and one second is enough: leaving an account must not hang on a slow phone.
  silencePhone()
  await pass(1000)
  expect([phone.calendar.map(({ title }) => title), phone.reminders]).toEqual([['复查'], []])
})

test('what an earlier version has made counts as the records name it', async () => {
  const { phone, before } = await start()
  localStorage.removeItem('heldEntries')
  localStorage.removeItem('entriesFollowedOn')
  await done(followRecords([stored(7)]))
  expect(held(phone)).toEqual(before)
  await done(removeEntries([remindHolder(stored(7))]))
  expect(held(phone)).toEqual(nothing)
})

test('a re-visit that an earlier version has put into the calendar leaves it when it is deleted, also after the update', async () => {
  const phone = hostedBy('HOM')
  const visit = {
    id: 5,
    createBy: 1,
    caseId: 3,
    content: '复查',
    consultationTime: '2025-07-01 08:00:00',
    remindTime: '2025-07-01 08:00:00',
    remindWay: '2',
  }
  await done(replaceEntries([revisitEntries(visit)], { save: async () => 'stored' }))
  const { calendarId } = held(phone)
  localStorage.removeItem('heldEntries')
  localStorage.removeItem('entriesFollowedOn')
  // The visits can't be read at the first try, so taking over the earlier entries is not finished.
  // The next reading has to try again, or the visit would stay unnoted and its entry could not be
  // removed. Its day, 2025-07-01, is not yet past, which the taking over requires.
  backend.visits = undefined
  await done(followRecords([]))
  backend.visits = [{ ...visit, calendarId, localhostId: '' }]
  await done(followRecords([]))
  await done(removeEntries([revisitHolder(backend.visits[0]!)]))
  expect(phone.calendar).toEqual([])
})

test('while the user has switched reminding off, only the calendar follows, and the record keeps the ids for later', async () => {
  const { phone, before } = await start()
  Object.assign(stored(7), { dose: '2' })
  // What can't be read says neither yes nor no.
  backend.pushSwitch = ''
  await done(followRecords([stored(7)]))
  expect(held(phone)).toEqual(before)
  backend.pushSwitch = '1'
  await done(followRecords([stored(7)]))
  expect(phone.reminders).toEqual([])
  // The calendar ids are new because the dose has changed. The local ids name reminders that are
  // gone from here, but an emptied field would tell the server to remind instead.
  expect(stored(7)).toMatchObject({ calendarId: idsOf(phone.calendar), localhostId: before.localhostId })
})

test('reminding that another phone switches on again comes back here at the next reading', async () => {
  const { phone } = await start()
  backend.pushSwitch = '1'
  await done(followRecords([stored(7)]))
  expect(phone.reminders).toEqual([])
  backend.pushSwitch = '0'
  // Ids that the other phone has written when it switched reminding on. They must not count as
  // reminders of this phone, which makes two of its own.
  Object.assign(stored(7), { localhostId: 'IOS-1,IOS-2' })
  await done(followRecords([stored(7)]))
  expect(phone.reminders).toHaveLength(2)
})

test('with everything switched off, the phone keeps what it has, as its plans change, and makes nothing new', async () => {
  const { phone } = await start('IOS')
  // All switches are off here, unlike in the cases above where just the one for medicines is. The
  // phone then keeps its local reminders.
  backend.pushSwitch = backend.otherSwitches = '1'
  await done(followRecords([stored(7)]))
  for (const dose of ['2', '3']) {
    await pass(day)
    Object.assign(stored(7), { dose })
    // Reminders 2 and 3 arrive while everything is off. The titles that follow name just reminder
    // 7, so nothing was made for them.
    addRemind(Number(dose))
    await done(followRecords(backend.reminds as never))
    expect(titles(phone)).toEqual([`药7:${dose}片`, `药7:${dose}片`])
    expect(stored(7)).toMatchObject({ localhostId: held(phone).localhostId })
  }
  // The server says nothing either, until the switches are on again.
  expect(stored(2).localhostId).toBe('x')
})

test('a reminder that has ended elsewhere, and is in no list any more, leaves the phone on that day', async () => {
  const { phone, before } = await start()
  await done(followRecords([stored(7)]))
  // Missing from the list, but still found alone and still running, so it keeps its entries. Once
  // the record says that it has ended, they go without waiting for another day.
  backend.unlisted = [7]
  await done(followRecords([]))
  expect(held(phone)).toEqual(before)
  Object.assign(stored(7), { isCutOff: '1' })
  await done(followRecords([]))
  expect(held(phone)).toEqual(nothing)
})

test('the application ends while its calendar follows another phone: from the next start on it rings at the new time', async () => {
  const { phone } = await start()
  await done(followRecords([stored(7)]))
  Object.assign(stored(7), { takeTime: '09:30' })
  phone.answers('addCalendar', { after: null, value: 'error' })
  void followRecords([stored(7)])
  await pass(100)
  const left = ['heldEntries', 'openEntries'].map((key) => [key, localStorage.getItem(key)!] as const)
  // The open change is marked as not sent yet: the application ended while the phone was making
  // entries, so the record can't have learned of any new ids.
  expect(left[1]![1]).toContain('isUnsent')
  await pass(60_000)

  phone.answers('addCalendar', 'usual')
  for (const [key, value] of left) localStorage.setItem(key, value)
  await done(settleEntries())
  // Its user is to tidy the calendar up: by then it has what it should.
  onNotice.mockImplementation(() => expect(phone.calendar.map(({ sent }) => sent.hourOfDay)).toEqual(['09']))
  await done(tellUnanswered(['药7']))
  expect(onNotice).toHaveBeenCalledOnce()
  expect(stored(7)).toMatchObject(held(phone))
})

test('stages of a course that the calendar has refused are put into it the day after', async () => {
  const phone = hostedBy('HOM')
  await done(followRecords([]))
  phone.answers('addCalendar', 'noPermission')
  // Both stages share one name and have no id when they are entered. Just the dose tells them
  // apart: 2 for the first and 1 for the second.
  const stages = [1, 2].map((id) => ({
    id,
    medicineName: '泼尼松',
    remindWay: '2',
    localhostId: '',
    dose: `${3 - id}`,
  }))
  const save = async () => {
    for (const { id, ...stage } of stages) addRemind(id, { ...stage, calendarId: '' })
    return 'stored' as const
  }
  const wanted = stages.map((stage) => remindEntries({ ...fields, ...stage, id: undefined } as never))
  await done(replaceEntries(wanted, { save }))
  await done(followRecords([stored(1), stored(2)]))
  expect(phone.calendar).toEqual([])
  phone.answers('addCalendar', 'usual')
  await pass(day)
  await done(followRecords([stored(1), stored(2)]))
  // Two entries for each stage. Had the two been mixed up under their common name, one dose would
  // be missing or stand there too often.
  expect(phone.calendar.map(({ dose }) => dose).sort()).toEqual(['1片', '1片', '2片', '2片'])
  expect([stored(1).calendarId, stored(2).calendarId].join()).toBe(idsOf(phone.calendar))
})

test('what the shell fails to remove goes at the next start, once it takes it', async () => {
  const { phone, remind } = await start()
  const shell = window as unknown as Record<string, { call: () => unknown }>
  const fail = () => {
    throw new Error('busy')
  }
  const deletions = [shell.deleteCalendar!, shell.deleteSystemReminder!].map((action) => vi.spyOn(action, 'call'))
  // Each deletion fails twice and works from the third call on. The removal uses up the first
  // failure and one `removeLeft` the second, so everything is still there. The next one succeeds.
  for (const deletion of deletions) deletion.mockImplementationOnce(fail).mockImplementationOnce(fail)
  await done(removeEntries([remindHolder(remind)]))
  removeLeft()
  expect([phone.calendar.length, phone.reminders.length]).toEqual([2, 2])
  removeLeft()
  removeLeft()
  expect(held(phone)).toEqual(nothing)
  // The last `removeLeft` found nothing left to do: three calls in total and not four.
  expect(deletions[0]).toHaveBeenCalledTimes(3)
})

test('one place can be renewed alone, or emptied', async () => {
  const { phone, remind, before } = await start()
  await done(replaceEntries([remindEntries(remind, { only: 'local' })]))
  expect(stored(7)).toMatchObject(held(phone))
  // The calendar keeps its ids while the local ones are new, so renewing one place did not touch
  // the other.
  expect([held(phone).calendarId, held(phone).localhostId === before.localhostId]).toEqual([before.calendarId, false])
  await done(replaceEntries([remindEntries(remind, { only: 'local', isLocal: false })]))
  expect(held(phone)).toEqual({ ...before, localhostId: '' })
  expect(stored(7)).toMatchObject({ ...before, localhostId: '' })
})

test.each([undefined, 20_000])('a test of the calendar leaves nothing there (answered after %s ms)', async (after) => {
  const phone = hostedBy('HOM')
  phone.answers('addCalendar', { after })
  const answer = tryCalendar(getCalendarData(['03:00'], { title: '检测' }))
  // An answer after 20 seconds is too late for the test, which says "unanswered". The entry it
  // names is still removed when it comes, well within the 130 seconds that pass here.
  expect(await done(answer)).toBe(after ? 'unanswered' : 'made')
  expect(phone.calendar).toEqual([])
})

test.each<[ShellName, string[] | null]>([
  ['Android', null],
  ['IOS', ['药7:1片', '药7:1片']],
  ['HOM', ['药7:1片', '药7:1片']],
  ['OpenHarmony', ['药7:1片', '药7:1片']],
])('%s lists its local reminders: %j', async (shell, list) => {
  const { phone } = await start(shell)
  // An unreadable list is undefined and becomes null here, so it can't be mistaken for an empty
  // one.
  const read = async () => (await done(listLocalReminders()))?.map(({ title }) => title) ?? null
  expect(await read()).toEqual(list)
  phone.answers('queryLocalReminders', 'error')
  expect(await read()).toBeNull()
  phone.answers('queryLocalReminders', 'never')
  if (shell !== 'HOM') expect(await read()).toBeNull()
})

test('the phone forgets a medicine, but neither its namesakes nor what records hold', async () => {
  const phone = hostedBy('HOM')
  for (const [id, medicineName] of [
    [1, '钙'],
    [2, '碳酸钙'],
    [3, '钙'],
  ] as const) {
    await done(replaceEntries([remindEntries(addRemind(id, { medicineName, takeTime: '08:00' }))]))
  }
  const kept = stored(3).localhostId
  // Without notes just the backend's records can protect a reminder, and of these the next line
  // leaves number 3 alone.
  localStorage.removeItem('heldEntries')
  backend.reminds = [{ ...stored(3) }]
  // A blank name matches nothing. It must not count as part of every title.
  await done(clearHarmonyLocalByMedicine(' '))
  // The spaces are cut off and the whole name is compared, so "碳酸钙" stays although it ends in "钙".
  // Of the two with the same name, the one that record 3 names stays.
  await done(clearHarmonyLocalByMedicine(' 钙 '))
  expect(phone.reminders.map(({ id, title }) => [title, id === kept])).toEqual([
    ['碳酸钙:1片', false],
    ['钙:1片', true],
  ])
})

test('what the phone was making when the application ended is removed at the next start', async () => {
  const { phone, remind, before } = await start()
  phone.answers('addLocalReminder', 'never')
  void replaceEntries([remindEntries({ ...remind, id: undefined, takeTime: '10:00' }, { isLocal: true })], {
    save: async () => 'refused',
  })
  await pass(100)
  // Two old reminders and the new one, which the phone has made without saying so. No id of it is
  // known, so it has to be found by other means than the notes of ids.
  expect(phone.reminders).toHaveLength(3)
  await done(clearUnanswered())
  expect(idsOf(phone.reminders)).toBe(before.localhostId)
})

test('what the phone is making at that moment stays', async () => {
  const { phone, remind } = await start()
  phone.answers('addLocalReminder', { after: 5000 })
  const running = replaceEntries([remindEntries({ ...remind, takeTime: '10:00' })])
  await pass(100)
  // The clearing starts while the phone owes an answer for five seconds. The reminder it finds
  // without an owner belongs to the running change and must wait for its ids.
  await done(Promise.all([clearUnanswered(), running]))
  expect(phone.reminders).toHaveLength(1)
  expect(stored(7)).toMatchObject(held(phone))
})

test('the phone forgets nothing of a reminder that may still be stored', async () => {
  const phone = hostedBy('HOM')
  const unsure = { ...addRemind(1, { medicineName: '钙' }), id: undefined }
  await done(replaceEntries([remindEntries(unsure, { isLocal: true })], { save: async () => 'unknown' }), 1000)
  // Five seconds lie within the time in which the request may still be stored. The record does not
  // exist yet, so the open change alone protects the two reminders.
  await done(clearHarmonyLocalByMedicine('钙'), 5000)
  expect(titles(phone)).toEqual(['钙:1片', '钙:1片'])
})
