/*
 * Sends one plan on 24 random journeys of 20 days and checks that a day, once over, reads the same
 * ever after. tick() takes the doses, edit() changes the times and press() works the adapter; each
 * reads the plan or the adapter anew, since a step before may have changed it. The process zone
 * and the fake clock carry the walk: the clock goes forward, while the local date can fall back
 * after a flight. The last test follows a fixed journey with two plans.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { adherenceOf } from '@/domain/adherence.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { dayCard } from '@/domain/daySchedule.ts'
import { takenStatus } from '@/domain/dayStatus.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { savedBy } from '@/shell/phoneEntries/storeIds.ts'
import { changeTakeTimes } from '@/shell/records/takeTimeHistory.ts'
import { moveClockOn } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { keepLogin } from '@/shell/user/loginState.ts'
import { dice } from '../../../../tests/setup/dice.ts'
import { pass, renewBackend, request } from '../../../../tests/setup/inNode.ts'
import { useTzAdapter } from './useTzAdapter.ts'

/**
 * Somebody who travels about, switches the adapter on and off, changes his plan and takes every dose: the days that are over
 * stay as they were. A walk that fails names its steps; the same seed walks them again.
 */

vi.mock('@/shell/backend/transport.ts', async (actual) =>
  (await import('../../../../tests/setup/inNode.ts')).transportInNode(await actual()),
)
vi.mock('@/shell/navigation/router.ts', () => ({
  router: { isReady: async () => {}, currentRoute: { value: { path: '/' } }, afterEach: () => {} },
}))
vi.mock('@/shell/toast/toast.ts', () => ({ ToastError: () => {}, ToastSuccess: () => {} }))
vi.mock('@/shell/popups/modalOverlay.ts', () => ({
  $modalOverlay: { alert: async () => {}, confirm: async () => true, choose: async () => 'other' },
}))

const home = process.env.TZ
const firstDay = '2027-01-04'
beforeEach(() => {
  process.env.TZ = 'Asia/Shanghai'
  vi.useFakeTimers({ now: new Date(`${firstDay}T07:00`) })
  vi.stubGlobal('navigator', { onLine: true })
  if (!globalThis.window) vi.stubGlobal('window', Object.create(globalThis))
  localStorage.clear()
  renewBackend()
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
    process.env.TZ = home
  }
})

/** What he does takes a minute. */
async function act<Result>(action: () => Promise<Result>): Promise<Result> {
  moveClockOn()
  // Started but not awaited yet: the fake clock moves on in pass(), so an action that waits for a
  // timer would otherwise never end.
  const running = action()
  await pass(1)
  return running
}

const today = () => dayOfDate(new Date())
const readPlan = async (): Promise<Remind> =>
  (await $read('/remind/getRemindClockList', { clockBeginDate: firstDay, clockEndDate: '2027-12-31' }))![0]!

const plan = {
  medicineName: '钙',
  takeTime: '08:00;20:00',
  dose: 1,
  unit: '片',
  takeUser: '',
  remindWay: '3',
  remindTime: firstDay,
  remindTimeEnd: '2027-12-31',
}
async function addPlan(): Promise<void> {
  const init = { method: 'POST', body: '{"registered":true}' }
  const { token, user } = await (await request('/sandbox-control/account', init)).json()
  keepLogin({ data: { code: 200, data: user }, headers: { token }, status: 200 })
  await $post('/remind/addRemind', plan)
}

/** Ticks off what is due until an hour. */
async function tick(until: number): Promise<void> {
  const { id: remindId, ...plan } = await readPlan()
  const card = dayCard({ id: remindId, ...plan }, today(), tzAdapterState.getState())
  // Compares hours alone and leaves out the minutes: at 13 a dose at 13:00 counts as due, one at
  // 21:00 waits for the call with 24.
  const open = (card?.takeTimeList ?? []).filter(
    ({ isSelect, newTime }) => !isSelect && Number(newTime.slice(0, 2)) <= until,
  )
  // A dose is due by the time shown, newTime, but is reported under its clockTime.
  for (const { clockTime } of open) await $post('/remind/clockIn', { remindId, clockDate: today(), clockTime }, {})
}

/** As the editor does it. */
async function edit(shown: string): Promise<void> {
  const plan = await readPlan()
  const { id, takeUser, dose, clockList: _clocks, ...fields } = plan
  const takeTime = tzAdapterState.storedTakeTimeString(shown, takeUser).split(';').sort().join(';')
  const store = () => savedBy($post('/remind/updateRemind', { ...fields, id, takeUser, dose, takeTime }))
  await changeTakeTimes(plan, { takeTime, dose }, store)
  if (tzAdapterState.isOn()) tzAdapterState.setSnapshot(id, shown)
}

async function press(pick: <Item>(items: readonly Item[]) => Item): Promise<string> {
  const adapter = useTzAdapter()
  await act(adapter.load)
  // Realigning is on offer only while the adapter asks for it and the difference to home is not
  // zero; otherwise a running adapter can just be switched off. The name goes back for the list of
  // steps.
  const button = !adapter.adapterOn
    ? 'confirmOn'
    : pick(
        adapter.needRealign && !tzAdapterState.isDeltaZero()
          ? (['confirmRealign', 'confirmOff'] as const)
          : (['confirmOff'] as const),
      )
  await act(adapter[button])
  return button
}

const zones = [
  'Asia/Shanghai',
  'Europe/Berlin',
  'Asia/Bangkok',
  'America/Los_Angeles',
  'Asia/Tokyo',
  'Pacific/Honolulu',
]

test.each(Array.from({ length: 24 }, (_, at) => at + 1))('each day stays as it was taken: walk %s', async (seed) => {
  const { pick, chance } = dice(seed * 7919)
  const steps: string[] = []
  const note = (step: string) => steps.push(`${today()} ${new Date().toTimeString().slice(0, 5)} ${step}`)
  /** how the days read when they were over */
  const known = new Map<string, string>()
  /** Over the date line a day comes twice, and its plan may have changed in between. */
  const livedTwice = new Set<string>()
  await act(addPlan)

  for (let day = 0; day < 20; day++) {
    for (const hour of [8, 13, 20]) {
      const moment = new Date(`${today()}T${String(hour).padStart(2, '0')}:05`)
      // After a flight the hour may be past: 08:05 in Shanghai is 14:05 of the day before in
      // Honolulu, so the stop at 13:05 is made without setting the clock back.
      if (moment.getTime() > Date.now()) vi.setSystemTime(moment)
      // ISO days compare as text. A day already judged that is today or later will be lived again,
      // so its record can no longer be the measure.
      for (const past of known.keys()) if (past >= today()) livedTwice.add(past)
      await act(() => tick(hour))
      // Of an edit abroad, with the adapter switched off, nobody knows later on which day it was.
      if (chance(0.07) && (tzAdapterState.isOn() || tzAdapterState.isDeltaZero())) {
        const times = pick(['08:00;20:00', '09:00;20:00', '08:00', '07:30;13:00;21:00'])
        note(`takes it at ${times}`)
        await act(() => edit(times))
      }
      if (!chance(0.2)) continue
      if (chance(0.5)) note(`flies to ${(process.env.TZ = pick(zones))}`)
      // At least one press, and sometimes several on the spot: off, on and off again within
      // minutes must leave the past alone as well.
      do note(await press(pick))
      while (chance(0.3))
    }
    // Takes what the stops have missed, such as a dose at 21:00, so the day counts as complete
    // below.
    await act(() => tick(24))
    const isComplete = today()
    vi.setSystemTime(new Date(`${addDays(today(), 1)}T07:00`))

    const plan = await act(readPlan)
    const tz = tzAdapterState.getState()
    for (let past = firstDay; past < today(); past = addDays(past, 1)) {
      if (livedTwice.has(past)) continue
      const slots = dayCard(plan, past, tz)!.takeTimeList.map(({ newTime, time, isSelect }) => [
        newTime,
        isSelect && time,
      ])
      const status = takenStatus(plan, past, getTakeTime(plan, past, { tz }).times, tz)
      // The day that has just ended had its open doses ticked, so it must read 1.
      if (past === isComplete) expect(status, steps.join('\n')).toBe(1)
      const seen = JSON.stringify([status, slots, adherenceOf(plan, tz)(past)])
      // The first reading of a day has nothing to compare with and passes; from the next morning
      // on it is the measure.
      expect(seen, [...steps, past].join('\n')).toBe(known.get(past) ?? seen)
      known.set(past, seen)
    }
  }
})

test('a plan that somebody at home has set back herself does not date the return of the traveller', async () => {
  await act(addPlan)
  await act(() => $post('/remind/addRemind', { ...plan, medicineName: '铁' }))
  process.env.TZ = 'America/Los_Angeles'
  const adapter = useTzAdapter()
  await act(adapter.load)
  await act(adapter.confirmOn)
  const shown = async (day: string) =>
    dayCard(await act(readPlan), day, tzAdapterState.getState())!.takeTimeList.map(({ newTime }) => newTime)

  vi.setSystemTime('2027-01-06T12:00')
  const hers = (await act(() => $read('/remind/getRemindList1')))!.find(({ medicineName }) => medicineName === '铁')!
  const { takeTime, dose } = plan
  // Goes past edit(), which would write a snapshot on his phone: the change stands for one made by
  // somebody else.
  await act(() =>
    changeTakeTimes(hers, { takeTime, dose }, () => savedBy($post('/remind/updateRemind', { ...hers, takeTime }))),
  )
  vi.setSystemTime('2027-01-10T12:00')
  // The 8th lies between her change on the 6th and his return on the 10th. It has to read 08:00
  // and 20:00 before and after he switches off; her change must not pass for his return.
  expect(await shown('2027-01-08')).toEqual(['08:00', '20:00'])
  await act(adapter.confirmOff)
  expect(await shown('2027-01-08')).toEqual(['08:00', '20:00'])
})
