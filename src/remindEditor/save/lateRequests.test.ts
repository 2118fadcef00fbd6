/*
 * Runs saves of the reminder editor against a backend that carries out some requests late, and
 * checks what the plan holds afterwards. The mocked transport holds requests to the paths in
 * `slow.paths`, and `arrive` lets them through, possibly after the application has had its
 * timeout. A typical test makes paths slow for a few seconds, makes a newer change, releases the
 * old requests and compares the record, its history and the phone's calendar. `slow.paths` has to
 * be emptied before the newer change, or its requests would be held too.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import type * as Transport from '@/shell/backend/transport.ts'
import { followRecords } from '@/shell/phoneEntries/followRecords.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { keepTimes } from '@/shell/records/moveTimes.ts'
import { settleTakeTimes } from '@/shell/records/takeTimeHistory.ts'
import { localStore } from '@/shell/state/storage.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { Handset, newPerson } from '../../../tests/setup/handset.ts'
import { renewBackend } from '../../../tests/setup/inNode.ts'
import { useStored } from '../edit/useStored.ts'
import { useUpdate } from '../edit/useUpdate.ts'
import type { ReminderEditor } from '../editor/useReminderEditor.ts'
import { recordForm } from '../form/recordForm.ts'
import { newRemindForm } from '../form/remindForm.ts'
import type { RemindForm } from '../form/remindForm.ts'
import { useCreation } from './useCreation.ts'

/** What the application sends while nobody waits for it, and the backend carries out late. */

/** Requests to these paths wait for `carryOut`. The application gives them up after 30 s. */
const slow = vi.hoisted(() => ({ paths: [] as string[], requests: [] as (() => Promise<void>)[] }))
/**
 * Bodies sent to `/updateRemind`, in the order of sending. `beforeEach` does not empty the list,
 * so a test can rely on its last entry but not on its length.
 */
const stored = vi.hoisted(() => ({ updates: [] as unknown[] }))
vi.mock('@/shell/backend/transport.ts', async (actual) => {
  const real = (await actual()) as typeof Transport
  const transport = (await import('../../../tests/setup/inNode.ts')).transportInNode(real)
  const send: typeof real.send = (request) => {
    if (request.url.endsWith('/updateRemind')) stored.updates.push(request.body)
    // Matching by the end of the URL keeps the paths apart: `/updateRemind` does not hold
    // `/updateRemindTakeTime`.
    return slow.paths.some((path) => request.url.endsWith(path))
      ? new Promise((resolve, reject) => {
          // Once the timeout has rejected the promise, `resolve` has no effect, yet the request
          // still reaches the backend: a change made after its sender has given up.
          slow.requests.push(async () => resolve(await transport.send(request)))
          setTimeout(() => reject(new real.HttpError('timeout', request.url)), 30_000)
        })
      : transport.send(request)
  }
  return { ...transport, send }
})
vi.mock('@/shell/navigation/router.ts', () => ({
  $routPush: async () => {},
  firstScreenDrawn: async () => {},
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } }, afterEach: () => {} },
}))
vi.mock('@/shell/navigation/typedInput.ts', () => ({ typedInputLeft: async () => {} }))
vi.mock('@/shell/screen/framePainted.ts', () => ({ framePainted: async () => {} }))
vi.mock('@/shell/toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
vi.mock('@/shell/toast/phoneMayAsk.ts', () => ({ sayPhoneMayAsk: () => () => {} }))
// Every question is answered with yes at once, so no save stops at a dialog.
vi.mock('@/shell/popups/modalOverlay.ts', () => ({
  $modalOverlay: { alert: async () => {}, confirm: async () => true, askInPassing: async () => true },
}))

beforeEach(() => {
  // The clock starts at 09:00 local time, between the 08:00 of the plans and the 10:00 they are
  // corrected to.
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  vi.stubGlobal('navigator', { onLine: true })
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  renewBackend()
  // The transport looks up both lists through `slow` at each request, so replacing them is enough
  // to drop what an earlier test left held.
  Object.assign(slow, { paths: [], requests: [] })
  // Vitest runs the returned function after the test.
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

const wait = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000))
const today = () => dayOfDate(new Date())
/**
 * Takes the first plan of today's list, so a test must have made one, and no more than one, before
 * it reads.
 */
const readPlan = async (): Promise<Remind> =>
  (await $read('/remind/getRemindClockList', { clockBeginDate: today(), clockEndDate: today() }))![0]!

/** As much of the editor as a save needs. */
const editorOf = (form: RemindForm): ReminderEditor =>
  ({
    form,
    ways: { rows: {}, conditions: {} },
    medicine: { isChosenMedicine: true },
    chests: { chestOf: () => undefined },
    times: { readIsApp() {} },
    cases: { getCaseList() {} },
    changes: { fillIn: (fill: () => void) => fill() },
  }) as never
const attempt = () => ({ notices: [], stop: () => false as const })

/** Makes a plan of 8:00 with a medicine of the chest, of which the user has counted 20 or nothing. */
async function create(medicineCount: number | ''): Promise<unknown> {
  // Goes straight to the backend, since the medicine has to exist before a form can refer to its
  // id.
  const { data } = await $post('/medicine/addMedicine', { medicineName: '钙', medicineCount: 5 })
  const form = newRemindForm(today())
  // An empty count falls back to 5, the number the medicine was just added with, so there is no
  // new stock to send. With 20 the two differ, and `followMedicine` goes on to store the stock.
  const medicine = { medicineName: '钙', medicineId: data.data!.id, medicineCount: medicineCount || 5 }
  Object.assign(form, { medicine: data.data, takeTimeList: ['08:00'], checkVal: ['2'] })
  // The end is set here because `useSave`, which fills in a missing one, is bypassed.
  Object.assign(form.reminderData, medicine, { dose: '1', remindTimeEnd: '2027-12-31' })
  return useCreation(editorOf(form)).create(attempt())
}

/** Opens the form of the plan. Resolves to how it is saved with another time. */
async function open() {
  const remind = await readPlan()
  const form = recordForm(remind, { kind: 'stored', today: today(), takeTime: remind.takeTime })
  const editor = editorOf(form)
  const { readSurroundings, readMedicine } = useStored(editor, remind)
  const { update } = useUpdate(editor, remind, readMedicine)
  await readSurroundings()
  // The returned function keeps the form as it was opened: what reaches the plan in between is not
  // read into it here.
  return (time: string) => {
    form.takeTimeList = [time]
    return update(attempt())
  }
}

/** One of an earlier version has no history. */
const addOldPlan = () => {
  // Created without the editor, so nothing that `useCreation` sends after a new plan is sent for
  // this one.
  const plan = { medicineName: '钙', takeTime: '08:00', dose: 1, unit: '片', takeUser: '', isOneself: 1 as const }
  const period = { remindTime: '2027-01-01', remindTimeEnd: '2027-12-31' }
  return createRemind('/remind/addRemind', { ...plan, ...period, remindWay: '2' }, false)
}

/** What is sent while its user goes on: by which steps, and to which paths. */
const sent: [string, () => unknown, string[]][] = [
  ['the first entry of an old plan', () => addOldPlan().then(open), ['/updateRemindTakeTime']],
  ['what follows a new plan', () => create(''), ['/recordChangeClockTime', '/updateRemind', '/updateMedicine']],
  ['the stock of a new plan', () => create(20), ['/recordChangeClockTime', '/updateRemind', '/updateMedicine']],
  [
    'what follows an edit',
    () =>
      create('')
        .then(open)
        .then((save) => save('09:00')),
    ['/recordChangeClockTime'],
  ],
]

/**
 * `splice(0)` empties the queue first, so each request is carried out once; awaiting them in turn
 * keeps the order in which they were sent.
 */
const arrive = async () => {
  for (const carryOut of slow.requests.splice(0)) await carryOut()
}
const correct = async () => (await open())('10:00')

/** How the plan gets another time, and when the backend carries out what was sent before. */
const moments: [string, (phone: Handset, begin: () => Promise<void>) => Promise<unknown>][] = [
  [
    '12 s late',
    (phone, begin) =>
      phone.use(() =>
        begin()
          .then(correct)
          .then(() => wait(12))
          .then(arrive),
      ),
  ],
  [
    '60 s late',
    (phone, begin) =>
      phone.use(() =>
        begin()
          .then(correct)
          .then(() => wait(60))
          .then(arrive),
      ),
  ],
  [
    'after the application was opened anew',
    async (phone, begin) => {
      // The held requests lie in `slow`, outside both uses of the phone, so they can still arrive
      // in the second.
      await phone.use(begin)
      await phone.use(() => correct().then(arrive))
    },
  ],
  [
    'after another phone has changed the plan',
    (phone, begin) =>
      phone.use(async () => {
        await begin()
        // The history is left out of the body, as it gets its new entry by the request of its own
        // that follows.
        const { remindTakeTimeList: _times, ...remind } = await readPlan()
        await $post('/remind/updateRemindTakeTime', { id: remind.id, takeTime: '10:00', dose: '1' })
        await $post('/remind/updateRemind', { ...remind, takeTime: '10:00' })
        await arrive()
      }),
  ],
]

/** At its next start, some minutes later. */
async function expectAgreement(phone: Handset): Promise<void> {
  // Moves the clock on by six minutes without firing the timers in between.
  vi.setSystemTime(Date.now() + 6 * 60_000)
  await phone.use(settleTakeTimes)
  await phone.look()
  const remind = await phone.use(readPlan)
  expect([remind.takeTime, getTakeTime(remind, today()).times]).toEqual(['10:00', ['10:00']])
  // The whole list is compared, so a leftover entry at the old time fails as much as a missing
  // one. `slice(11)` cuts off the date and the separator.
  expect(await phone.use(({ calendar }) => calendar.map(({ next }) => next?.slice(11)))).toEqual(['10:00'])
  expect(await phone.use(() => localStore.has('changedTakeTimes'))).toBe(false)
}

// Four things sent and four moments make 16 tests.
test.each(sent.flatMap(([what, begin, paths]) => moments.map(([when, run]) => ({ what, when, begin, paths, run }))))(
  '$what, carried out $when, takes nothing back: record, home screen and phone agree',
  async ({ begin, paths, run }) => {
    const phone = new Handset('HOM')
    await phone.logIn(await newPerson())
    await run(phone, async () => {
      slow.paths = paths
      // Not awaited, because a held request may answer only by its timeout. What is sent to the
      // slow paths within the next 3 s is held; the correction afterwards passes at once.
      void begin()
      await wait(3)
      slow.paths = []
    })
    await expectAgreement(phone)
  },
)

test('a change waits some seconds for what was sent before: the history needs no correction', async () => {
  const phone = new Handset('HOM')
  await phone.logIn(await newPerson())
  const history = await phone.use(async () => {
    await addOldPlan()
    slow.paths = ['/updateRemindTakeTime']
    const save = await open()
    await wait(1)
    slow.paths = []
    // Has to be started before the save and not awaited: the first history entry arrives 3 s
    // later, while the save is waiting for it. The expected order, 08:00 before 10:00, shows that
    // it was stored first.
    void wait(3).then(arrive)
    await save('10:00')
    await wait(3)
    return (await readPlan()).remindTakeTimeList!.map(({ takeTime }) => takeTime)
  })
  expect(history).toEqual(['08:00', '10:00'])
})

// Of the two delays, 8 s lies below the 30 s timeout of a held request and 40 s above it.
test.each(
  ['/updateRemindTakeTime', '/updateRemind'].flatMap((path) =>
    [8, 40].flatMap((late) => [true, false].map((isRead) => ({ path, late, isRead }))),
  ),
)(
  'an edit without an answer to $path, carried out $late s after the next one, takes nothing back; read by the home screen: $isRead',
  async ({ path, late, isRead }) => {
    const phone = new Handset('HOM')
    await phone.logIn(await newPerson())
    await phone.use(async () => {
      await create('')
      const save = await open()
      slow.paths = [path]
      const first = save('09:00')
      await wait(3)
      slow.paths = []
      // Awaited only after the paths are quick again, so whatever the edit sends after those 3 s
      // is not held.
      await first
    })
    await phone.use(async () => {
      await correct()
      await wait(late)
      await arrive()
      if (isRead) await followRecords((await $read('/remind/getRemindList1'))!)
    })
    await expectAgreement(phone)
  },
)

test('what is given back after a late edit leaves a plan ended that somebody has ended meanwhile', async () => {
  const phone = new Handset('HOM')
  await phone.logIn(await newPerson())
  await phone.use(async () => {
    await create('')
    const save = await open()
    slow.paths = ['/updateRemind']
    void save('09:00')
    // Its user has read by then that nobody knows.
    await wait(60)
    slow.paths = []
    await correct()
    const { id: remindId } = await readPlan()
    await $post('/remindFeedback/addRemindFeedback', { remindId, recordStatus: '0', effectDesc: '已停服' })
    // The old 09:00 body now overwrites the plan after both the correction and the ending. The 15
    // s that follow leave the application time to put it right.
    await arrive()
    await wait(15)
  })
  // The held 09:00 body was noted when it was sent, not now, so the last entry has to be a later
  // update, with the corrected time and the ending together.
  expect(stored.updates.at(-1)).toMatchObject({ takeTime: '10:00', isCutOff: 1 })
})

// Berlin is 420 minutes behind home, so the plan's 08:00 shows as 01:00, and saving 01:00 means
// 08:00 at home. A newly set 03:00 is expected as it stands, without the 7 hours added.
test.each([
  ['leaves its time as somebody at home has set it', '01:00', [], '08:00'],
  ['sets another time', '03:00', [], '03:00'],
  ['sets another time, and gets no answer', '03:00', ['/updateRemind'], '03:00'],
])('an edit in Berlin that %s: what the plan has at home is known', async (_, shown, paths, atHome) => {
  const phone = new Handset('HOM')
  await phone.logIn(await newPerson())
  await phone.use(async () => {
    await addOldPlan()
    const { id } = await readPlan()
    // The remembered 05:00 is outdated on purpose: it equals none of the expected results, so a
    // snapshot that is not renewed fails each case.
    tzAdapterState.saveState({ on: true, deltaMin: 420, applyTime: Date.now(), snapshot: { [id]: '05:00' } })
    const save = await open()
    slow.paths = paths
    await save(shown)
    slow.paths = []
    await arrive()
    keepTimes([await readPlan()])
    expect(tzAdapterState.getSnapshot(id)).toBe(atHome)
  })
})
