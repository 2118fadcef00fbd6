/*
 * Takes a traveller with two doses a day through time zones and checks that each dose keeps its
 * mark and its time. The adapter, the reminder and its clock-ins live in the closure of
 * `traveller`, whose methods change them step by step; the slots of a day are worked out anew from
 * them at each look. The phone's zone is `process.env.TZ`: `align` sets it and `switchOff` leaves
 * it, so a test that comes home sets it back itself.
 */
import { afterEach, expect, test } from 'vitest'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { adherenceOf } from './adherence.ts'
import { clockInBody, newClock, serverTime, serverTimeOf } from './doseClock.ts'
import { timeOfAdministrations } from './doseSlots.ts'
import { movedAt } from './movedTimes.ts'
import { movedOn, shiftBy, switchedOff, switchedOn, withCorrected } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

const home = process.env.TZ
afterEach(() => void (process.env.TZ = home))

const day = '2027-07-07'

/** A traveller with two doses a day, whose phone may be some minutes ahead of the server. */
function traveller(ahead = 0) {
  let tz: TzAdapter = { on: false }
  const remind = {
    id: 1,
    takeTime: '08:00;20:00',
    dose: '1',
    remindTime: '2027-07-01',
    takeUser: 5,
    clockList: [] as RemindClock[],
    remindTakeTimeList: [],
  } as unknown as Remind
  const clocks = remind.clockList!
  const slots = (date = day) => timeOfAdministrations(remind, date, undefined, { tz })
  // Finds a dose by the time that the phone shows at this moment, so the same dose must be looked
  // up again after the adapter has changed.
  const slotOf = (shown: string, date?: string) => slots(date).find(({ newTime }) => newTime === shown)!

  return {
    /** Each dose of a day as its chip shows it; "+": taken. */
    shown: (date?: string) =>
      slots(date)
        .map(({ newTime, time, isSelect }) => (isSelect ? `${newTime}+${time}` : newTime))
        .join(' '),
    /** switches the adapter on, or aligns it anew */
    align(zone: string, at: string) {
      process.env.TZ = zone
      const moment = new Date(at)
      // getTimezoneOffset counts westward from UTC, so the difference is 0 at +08:00, 480 + 240 =
      // 720 in New York's summer and 480 - 540 = -60 in Tokyo. It needs the zone set above. Only
      // `applyTime` runs ahead with the phone; the history below is written with the true moment.
      const here = {
        deltaMin: 480 + moment.getTimezoneOffset(),
        applyTime: moment.getTime() + ahead * 60_000,
        applyDate: at.slice(0, 10),
      }
      // The snapshot holds the times of home, so it is taken before `takeTime` is shifted, and
      // only when the adapter was off. Each later shift starts from it, so differences don't add
      // up over two places.
      tz = tz.on ? movedOn(tz, here) : { ...switchedOn(tz, here), snapshot: { 1: remind.takeTime } }
      // A plan that was never changed has no history: its first entry is made for the move.
      const history = remind.remindTakeTimeList!
      // One second earlier, it stays ahead of the shifted times that are pushed for the same
      // moment.
      if (!history.length) history.push({ takeTime: remind.takeTime, createTime: serverTime(new Date(+moment - 1000)) })
      remind.takeTime = shiftBy(tz.snapshot![1]!, here.deltaMin)
      history.push({ takeTime: remind.takeTime, createTime: serverTime(moment) })
      tz = { ...tz, applyTime: movedAt(tz, [remind]) }
    },
    /** `isOld`: under a version that kept nothing of a journey but its difference. */
    switchOff(at: string, isOld = false) {
      // Read from the snapshot while `tz` is still the adapter of the journey, which the line
      // after next replaces.
      remind.takeTime = tz.snapshot![1]!
      remind.remindTakeTimeList!.push({ takeTime: remind.takeTime, createTime: serverTime(new Date(at)) })
      tz = switchedOff(tz, { applyTime: Date.parse(at), applyDate: at.slice(0, 10), zone: tz.deltaMin })
      if (isOld) delete tz.pastStays
    },
    taken: (date?: string) =>
      slots(date)
        .filter(({ isSelect }) => isSelect)
        .map(({ newTime }) => newTime)
        .join(' '),
    punctual: () => adherenceOf(remind, tz)(day)!.punctual,
    // The clock-in takes its dose from the slot and its createTime from `at`, whose written offset
    // makes the moment independent of the phone's zone.
    tap(shown: string, at: string, date = day) {
      const clock = newClock(clockInBody(1, slotOf(shown, date), date), serverTime(new Date(at)))
      clocks.push({ ...clock, id: clocks.length + 1 })
    },
    /** The backend ticks off by itself, at the time of the dose. */
    tickAlone(shown: string) {
      const { clockTime } = slotOf(shown)
      clocks.push({ ...newClock({ remindId: 1, clockDate: day, clockTime }, `${day} ${clockTime}:00`), id: 9 })
    },
    correct(shown: string, time: string, date = day) {
      const clock = slotOf(shown, date).clock!
      // The new time is typed as the dose's day shows it, and the old createTime goes along to
      // tell which stay it belongs to.
      const createTime = serverTimeOf(tz, date, time, 5, clock.createTime)
      if (tz.on) tz = withCorrected(tz, clock.createTime, createTime)
      // indexOf goes by identity: the slot has to hand out the very object that is in the list, as
      // -1 would make splice replace the last clock-in.
      clocks.splice(clocks.indexOf(clock), 1, { ...clock, createTime })
    },
  }
}

/**
 * The offsets are those of July, when New York and Berlin have summer time; they must fit the
 * dates used below.
 */
const zones = [
  ['America/New_York', '-04:00'],
  ['Europe/Berlin', '+02:00'],
  ['Asia/Tokyo', '+09:00'],
] as const
const cases = zones.flatMap(([zone, offset]) => [0, 10].flatMap((ahead) => [{ zone, offset, ahead }]))

test.each(cases)(
  'in $zone, phone $ahead minutes ahead: each tap marks its dose, and what was taken at home reads as it did there',
  ({ zone, offset, ahead }) => {
    for (const morning of ['08:00+08:01', '08:00']) {
      // The round before has left the phone abroad, and the morning dose is taken at home.
      process.env.TZ = home
      const phone = traveller(ahead)
      if (morning !== '08:00') phone.tap('08:00', `${day}T08:01:12+08:00`)
      phone.align(zone, `${day}T20:00:30${offset}`)
      expect(phone.shown()).toBe(`${morning} 20:00`)
      // On a phone ten minutes ahead the switch reads 20:10:30, so this tap at 20:03:12 seems to
      // come before it.
      phone.tap('20:00', `${day}T20:03:12${offset}`)
      expect(phone.shown()).toBe(`${morning} 20:00+20:03`)
      // 08:01 and 20:03 are both within 30 minutes of their times; with the morning dose still
      // open only the evening one counts.
      expect(phone.punctual()).toBe(morning === '08:00' ? 1 : 2)
      // Both doses need a clock-in before they can be corrected.
      if (morning === '08:00') phone.tap('08:00', `${day}T20:04:12${offset}`)
      phone.correct('08:00', '07:50')
      phone.correct('20:00', '19:30')
      expect(phone.shown()).toBe('08:00+07:50 20:00+19:30')
    }
  },
)

test.each([
  ['Europe/Berlin', '+02:00', 'America/New_York', '-04:00'],
  ['America/New_York', '-04:00', 'Europe/Berlin', '+02:00'],
])('the days in %s stay as they were there after the traveller has gone on', (first, there, second, beyond) => {
  const phone = traveller()
  const next = '2027-07-08'
  phone.align(first, `${day}T20:00:30${there}`)
  phone.tap('20:00', `${day}T20:05:12${there}`)
  phone.tap('08:00', `${next}T08:06:12${there}`, next)
  phone.align(second, `${next}T19:00:30${beyond}`)
  expect(phone.shown()).toBe('08:00 20:00+20:05')
  expect(phone.shown(next)).toBe('08:00+08:06 20:00')
  phone.tap('20:00', `${next}T20:02:12${beyond}`, next)
  // The dose was taken at the first place and is corrected at the second: 08:15 has to be read by
  // the clock of the first.
  phone.correct('08:00', '08:15', next)
  expect(phone.shown(next)).toBe('08:00+08:15 20:00+20:02')
})

test.each(zones)('in %s, each dose stays taken however often the adapter is switched off and on', (zone, offset) => {
  for (const morning of ['08:00', '']) {
    process.env.TZ = home
    const phone = traveller()
    if (morning) phone.tap('08:00', `${day}T08:01:12+08:00`)
    phone.align(zone, `${day}T19:00:30${offset}`)
    // The phone stays in the foreign zone with its adapter off, so only which doses are taken is
    // compared, not the minutes.
    phone.switchOff(`${day}T19:10:30${offset}`)
    expect(phone.taken()).toBe(morning)
    phone.align(zone, `${day}T19:20:30${offset}`)
    phone.tap('20:00', `${day}T20:03:12${offset}`)
    const taken = `${morning} 20:00`.trim()
    phone.switchOff(`${day}T20:10:30${offset}`)
    expect(phone.taken()).toBe(taken)
    phone.align(zone, `${day}T20:20:30${offset}`)
    expect(phone.taken()).toBe(taken)
  }
})

test('a dose that ticks itself off on the evening of the arrival reads as planned', () => {
  const phone = traveller()
  phone.align('Europe/Berlin', `${day}T19:00:30+02:00`)
  phone.tickAlone('20:00')
  expect(phone.shown()).toBe('08:00 20:00+20:00')
})

test.each([true, false])(
  'a second journey leaves the doses of the first one taken, also where an earlier version ended it: %s',
  (isOld) => {
    const phone = traveller()
    const last = '2027-07-08'
    phone.tap('08:00', `${day}T08:01:12+08:00`)
    phone.align('Europe/Berlin', `${day}T13:00:30+02:00`)
    phone.tap('20:00', `${day}T20:05:12+02:00`)
    phone.tap('08:00', `${last}T08:06:12+02:00`, last)
    phone.switchOff(`${last}T13:00:30+02:00`, isOld)
    process.env.TZ = home
    phone.tap('20:00', `${last}T20:06:12+08:00`, last)
    phone.align('Asia/Bangkok', '2027-07-20T13:00:30+07:00')
    for (const away of [true, false]) {
      if (!away) phone.switchOff('2027-07-22T13:00:30+07:00')
      // Both slots must carry a "+", whatever times they show, first during the second journey and
      // then after its end.
      for (const date of [day, last]) expect(phone.shown(date)).toMatch(/^\S+\+\S+ \S+\+\S+$/)
    }
  },
)
