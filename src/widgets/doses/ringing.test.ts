import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { ShellName } from '@/contract/native.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { keepLogin } from '@/shell/user/loginState.ts'
import { followRecords } from '@/shell/phoneEntries/followRecords.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { moveClockOn } from '@/shell/time/now.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { dice, heardRings, plannedRings, randomUser } from '../../../tests/setup/randomUser.ts'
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

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2027-01-28T09:00') })
  moveClockOn()
  vi.stubGlobal('navigator', { onLine: true })
  return () => vi.useRealTimers()
})

const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

test.each(shells)('%s rings for exactly the doses that the records plan', async (shell) => {
  for (const seed of [1, 2, 3, 4, 5]) {
    localStorage.clear()
    await walk(hostedBy(shell), dice(seed * 100 + shells.indexOf(shell)))
  }
})

async function walk(phone: SandboxPhone, { chance, pick }: ReturnType<typeof dice>): Promise<void> {
  const backend = createBackend()
  world.send = async (path, init) => backend.request(path, init)
  expect(await settled($post('/user/login', { phone: '', password: '', accountSource: 3 }).then(keepLogin))).toBe(true)
  const read = async () => (await settled($read('/remind/getRemindList1')))!
  const look = async () => {
    void followRecords(await read())
    await pass(2)
  }

  const actions = randomUser({ chance, pick })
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
    const reminds = await read()
    expect(heardRings(phone, reminds), steps.join('\n')).toEqual(plannedRings(reminds))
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
  const rings = async () => heardRings(phone, await read())
  return { backend, read, rings, actions, act }
}

test('a plan that is restarted on its last day rings once more', async () => {
  const { rings, act } = await startWithOne('2027-01-28')
  const before = await rings()
  await act('clostStop')
  expect(await rings()).toEqual([])
  await act('clostStop')
  expect(await rings()).toEqual(before)
  expect(before).toContain('2027-01-28 20:00 钙 calendar')
})

test('a plan whose deletion never reached the backend rings on', async () => {
  const { read, rings, actions } = await startWithOne()
  const before = await rings()
  world.lost = (path) => (path.includes('deleteRemind') ? 'before' : '')
  await settled(Promise.resolve(actions.deleteReminder!((await read())[0]!)))
  await pass(1)
  world.lost = () => ''
  expect(await rings()).toEqual(before)
})

test('a paused plan that is ended and restarted stays silent', async () => {
  const { rings, act } = await startWithOne()
  for (const method of ['pauseReminder', 'clostStop', 'clostStop'] as const) await act(method)
  expect(await rings()).toEqual([])
})

test.each([
  ['paused', 'pauseReminder', 0, 5],
  ['resumed', 'pauseReminder', 1, 50],
  ['ended', 'clostStop', 0, 170],
  ['restarted', 'clostStop', 1, 5],
] as const)('the phone follows a reminder that is %s only after a lost answer', async (_, method, times, seconds) => {
  const { backend, read, rings, actions, act } = await startWithOne()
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
  expect(await rings()).toEqual(plannedRings(await read()))
  expect((await rings()).length > 0).toBe(times === 1)
})

async function settled<Result>(running: Promise<Result>): Promise<Result> {
  await pass(0.01)
  return running
}
