import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { isYes } from '@/contract/core.ts'
import type { ShellName } from '@/contract/native.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { addDays, dayDiff, dayOfDate, weekDaily, weekdayOf } from '@/domain/days.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { keepLogin } from '@/shell/user/loginState.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import { followRecords } from '@/shell/phoneEntries/followRecords.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { moveClockOn } from '@/shell/time/now.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { createBackend } from '../../../sandbox/backend/server.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import { useDoseRecords } from './useDoseRecords.ts'
import { useReminderActions } from './useReminderActions.ts'

/**
 * Random users, whose network and phone fail them now and then: on the second morning at the latest the phone rings for
 * exactly the doses that the records plan. A walk that fails names its steps; the same seed walks them again.
 */

const world = vi.hoisted(() => ({
  send: undefined as ((path: string, init: RequestInit) => Promise<Response>) | undefined,
  /** answers of the backend that are lost: before it has done its work, or after */
  lost: (_path: string): '' | 'before' | 'after' => '',
  underWay: 0,
}))

vi.mock('@/shell/navigation/router.ts', () => ({
  $routPush: async () => {},
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } } },
}))
vi.mock('@/shell/toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
vi.mock('@/shell/toast/phoneMayAsk.ts', () => ({ sayPhoneMayAsk: () => () => {} }))
vi.mock('@/shell/popups/modalOverlay.ts', () => ({
  $modalOverlay: {
    alert: async () => {},
    // Who is asked for another try with a phone that refuses has had enough.
    confirm: async (question: unknown) => typeof question === 'string',
  },
}))
vi.mock('@/shell/backend/transport.ts', async (actual) => {
  const transport = await actual<typeof import('@/shell/backend/transport.ts')>()
  const send: typeof transport.send = async ({ method, url, query = {}, headers, body }) => {
    const fate = world.lost(url)
    if (fate === 'before') throw new transport.HttpError('silence', url)
    world.underWay++
    const search = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]))
    const response = await world.send!(`${url}?${search}`, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    const data = await response.json().finally(() => world.underWay--)
    if (fate === 'after') throw new transport.HttpError('silence', url)
    return { status: response.status, headers: Object.fromEntries(response.headers), data }
  }
  return { ...transport, send }
})

const { setImmediate } = globalThis
/** Lets time pass, and the backend finish whatever it is at. */
async function pass(minutes: number): Promise<void> {
  const end = Date.now() + minutes * 60_000
  while (Date.now() < end) {
    do await new Promise((resolve) => setImmediate(resolve))
    while (world.underWay)
    if (vi.getTimerCount()) await vi.advanceTimersToNextTimerAsync()
    else vi.setSystemTime(end)
  }
}

const spanOfDays = Array.from({ length: 9 }, (_, day) => day)

/** What the phone rings for from now on, a line a time. */
function rings(phone: SandboxPhone): string[] {
  const present = Date.now()
  const today = dayOfDate(new Date())
  const lines = spanOfDays.flatMap((distance) => {
    const day = addDays(today, distance)
    if (distance) vi.setSystemTime(`${day}T00:00`)
    const local = phone.reminders.map(({ next, title }) => ({ next, title: `${title.split(':')[0]} local` }))
    return [...phone.calendar, ...local].flatMap(({ next, title }) =>
      next?.startsWith(day) ? [`${next} ${title}`] : [],
    )
  })
  vi.setSystemTime(present)
  return lines.sort()
}

function isDue({ remindTime, repeatFrequency, repeatWeekFrequency }: Remind, day: string): boolean {
  if (day < remindTime) return false
  if (Number(repeatFrequency)) return dayDiff(day, remindTime) % (Number(repeatFrequency) + 1) === 0
  return !repeatWeekFrequency || repeatWeekFrequency.includes(weekDaily[weekdayOf(day)]!)
}

/** What the records plan. Local reminders know no last day: the morning after it they end. */
function planned(reminds: Remind[]): string[] {
  const today = dayOfDate(new Date())
  const present = `${today} ${new Date().toTimeString().slice(0, 5)}`
  const running = reminds.filter(
    ({ isPause, isCutOff, remindTimeEnd }) => !isYes(isPause) && !isYes(isCutOff) && remindTimeEnd! >= today,
  )
  const linesOf = (remind: Remind, day: string) =>
    remind.takeTime.split(';').flatMap((time) => {
      const line = `${day} ${time} ${remind.medicineName}`
      const isInCalendar = remind.remindWay!.includes('2') && day <= remind.remindTimeEnd!
      return [...(isInCalendar ? [line] : []), ...(remind.localhostId ? [`${line} local`] : [])]
    })
  const days = spanOfDays.map((distance) => addDays(today, distance))
  const lines = running.flatMap((remind) =>
    days.filter((day) => isDue(remind, day)).flatMap((day) => linesOf(remind, day)),
  )
  return lines.filter((line) => line > present && !line.startsWith(`${present} `)).sort()
}

/** The same numbers for the same seed. */
function dice(seed: number) {
  let state = seed
  const next = () => (state = (state * 48271) % 2147483647) / 2147483647
  return {
    chance: (part: number) => next() < part,
    pick: <Item>(items: readonly Item[]): Item => items[Math.floor(next() * items.length)]!,
  }
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  moveClockOn()
  vi.stubGlobal('navigator', { onLine: true })
  return () => vi.useRealTimers()
})

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

test.each(shells)(
  '%s rings for exactly the doses that the records plan',
  async (shell) => {
    for (const seed of [1, 2, 3, 4, 5]) {
      localStorage.clear()
      await walk(hostedBy(shell), dice(seed * 100 + shells.indexOf(shell)))
    }
  },
  30_000,
)

async function walk(phone: SandboxPhone, { chance, pick }: ReturnType<typeof dice>): Promise<void> {
  const backend = createBackend()
  world.send = async (path, init) => backend.request(path, init)
  expect(await settled($post('/user/login', { phone: '', password: '', accountSource: 3 }).then(keepLogin))).toBe(true)
  const read = async () => (await settled($read('/remind/getRemindList1')))!
  const look = async () => {
    void followRecords(await read())
    await pass(2)
  }

  let names = 0
  const someTimes = () => pick(['08:00', '08:00;20:00', '07:30;12:00;23:15'])
  const create = () => {
    const today = dayOfDate(new Date())
    const frequency = pick([{}, { repeatFrequency: 2 }, { repeatWeekFrequency: '["一","五"]' }])
    const remindWay = pick(['2', '3', '2,3'])
    const period = { remindTime: today, remindTimeEnd: addDays(today, pick([4, 90])) }
    const medicine = { medicineName: `药${++names}`, dose: 1, unit: '片', takeTime: someTimes() }
    const body: RemindBody = { ...medicine, ...period, ...frequency, remindWay, takeUser: '', isOneself: 1 }
    return createRemind('/remind/addRemind', body, remindWay !== '2' && !('repeatFrequency' in frequency))
  }
  const edit = (remind: Remind) => {
    const changed = {
      ...remind,
      ...pick([{}, { medicineName: `药${++names}` }, { takeTime: someTimes() }, { dose: 2 }]),
    }
    return replaceEntries([remindEntries(changed)], {
      isEnough: ({ calendar = 'made' }) => calendar === 'made',
      save: ([ids]) => savedBy($post('/remind/updateRemind', { ...changed, ...ids })),
    })
  }
  const day = { currenTime: ref(''), cardsOf: () => [], changeRemind: () => {}, readAgain: async () => {} }
  const { pauseReminder, clostStop, deleteReminder } = useReminderActions(day, useDoseRecords(day), () => {})
  const actions = {
    create,
    edit,
    'pause or resume': pauseReminder!,
    'end or restart': clostStop!,
    delete: deleteReminder!,
  }
  const steps: string[] = []

  for (let step = 0; step < 12; step++) {
    const remind = pick(await read())
    const name = remind ? pick(Object.keys(actions) as (keyof typeof actions)[]) : 'create'
    const isDisturbed = chance(0.4)
    if (isDisturbed) {
      const odds = pick([0, 0.3, 0.6])
      world.lost = () => (chance(odds) ? pick(['before', 'after']) : '')
      phone.answers(
        pick(['addCalendar', 'addLocalReminder']),
        pick(['usual', 'error', 'noPermission', 'half', 'late', 'asking']),
      )
    }
    steps.push(`${name} ${remind?.medicineName ?? ''}${isDisturbed ? ', disturbed' : ''}`)
    void actions[name](remind!)
    await pass(2)

    world.lost = () => ''
    for (const operation of ['addCalendar', 'addLocalReminder'] as const) phone.answers(operation, 'usual')
    // Lost answers are settled within some minutes, and what the phone has refused is made up for on the next mornings.
    for (let mornings = isDisturbed ? 2 : 0; mornings > 0; mornings--) {
      await pass(10)
      vi.setSystemTime(`${addDays(dayOfDate(new Date()), 1)}T07:00`)
      await look()
    }
    await look()
    expect(rings(phone), steps.join('\n')).toEqual(planned(await read()))
  }
}

/** A phone with one reminder, and what its user does with that. */
async function startWithOne(lastDay = '2027-03-01') {
  localStorage.clear()
  const phone = hostedBy('HOM')
  const backend = createBackend()
  world.send = async (path, init) => backend.request(path, init)
  await settled($post('/user/login', { phone: '', password: '', accountSource: 3 }).then(keepLogin))
  const plan = { takeTime: '20:00', remindTime: '2027-01-28', remindTimeEnd: lastDay, remindWay: '2,3' }
  const body = { medicineName: '钙', dose: 1, unit: '片', takeUser: '', isOneself: 1 as const, ...plan }
  void createRemind('/remind/addRemind', body, true)
  await pass(1)
  const read = async () => (await settled($read('/remind/getRemindList1')))!
  void followRecords(await read())

  const day = { currenTime: ref(''), cardsOf: () => [], changeRemind: () => {}, readAgain: async () => {} }
  const actions = useReminderActions(day, useDoseRecords(day), () => {})
  const act = async (method: 'pauseReminder' | 'clostStop') => {
    await settled(Promise.resolve(actions[method]!((await read())[0]!)))
    await pass(1)
  }
  return { phone, backend, read, actions, act }
}

test('a plan that is restarted on its last day rings once more', async () => {
  const { phone, act } = await startWithOne('2027-01-28')
  const before = rings(phone)
  await act('clostStop')
  expect(rings(phone)).toEqual([])
  await act('clostStop')
  expect(rings(phone)).toEqual(before)
  expect(before).toContain('2027-01-28 20:00 钙')
})

test('a plan whose deletion never reached the backend rings on', async () => {
  const { phone, read, actions } = await startWithOne()
  const before = rings(phone)
  world.lost = (path) => (path.includes('deleteRemind') ? 'before' : '')
  await settled(Promise.resolve(actions.deleteReminder!((await read())[0]!)))
  await pass(1)
  world.lost = () => ''
  expect(rings(phone)).toEqual(before)
})

test('a paused plan that is ended and restarted stays silent', async () => {
  const { phone, act } = await startWithOne()
  for (const method of ['pauseReminder', 'clostStop', 'clostStop'] as const) await act(method)
  expect(rings(phone)).toEqual([])
})

test.each([
  ['paused', 'pauseReminder', 0, 5],
  ['resumed', 'pauseReminder', 1, 50],
  ['ended', 'clostStop', 0, 170],
  ['restarted', 'clostStop', 1, 5],
] as const)('the phone follows a reminder that is %s only after a lost answer', async (_, method, times, seconds) => {
  const { phone, backend, read, actions, act } = await startWithOne()
  for (let before = 0; before < times; before++) await act(method)
  // The backend is still at work when the application gives up.
  let isLost = false
  const isIt = (path: string) => !isLost && /pauseToggle|addRemindFeedback/.test(path)
  world.lost = (path) => (isIt(path) ? 'after' : '')
  world.send = async (path, init) => {
    if (!isIt(path)) return backend.request(path, init)
    isLost = true
    setTimeout(() => void backend.request(path, init), seconds * 1000)
    return Response.json({})
  }
  void actions[method]!((await read())[0]!)
  for (let minute = 0; minute < 4; minute++) {
    await vi.dynamicImportSettled()
    await pass(1)
  }
  expect(rings(phone)).toEqual(planned(await read()))
  expect(rings(phone).length > 0).toBe(times === 1)
})

async function settled<Result>(running: Promise<Result>): Promise<Result> {
  await pass(0.01)
  return running
}
