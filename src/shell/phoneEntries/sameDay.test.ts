/*
 * Compares what a sandbox phone rings with what the schedule shows, for two plans of which one
 * takes over from the other at noon. `fill` sends the entries of both plans to the phone, then
 * `rings` and `doses` bring phone and schedule into the same sorted text, so that the lists can be
 * compared day by day. The clock is shared: the entries depend on it when they are built, and
 * `rings` moves it.
 */
import { expect, test, vi } from 'vitest'
import type { ShellName } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { daySchedule } from '@/domain/daySchedule.ts'
import { addDays } from '@/domain/days.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import type { SandboxPhone } from '../../../sandbox/phone/phone.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { remindEntries } from './wantedEntries.ts'

vi.mock('../user/loginState.ts', () => ({ accountId: () => '1' }))

const plan = { takeTime: '08:00;20:00', dose: '1;2', unit: '片', takeUser: 1, remindWay: '2,3', localhostId: 'x' }
/** One plan ends on 3 January at noon, and the next one begins. */
const plans = (repeat: Partial<Remind>) =>
  [
    { id: 1, medicineName: '旧', remindTime: '2026-12-31', remindTimeEnd: '2027-01-03', remindTimeEndTime: '12:00' },
    { id: 2, medicineName: '新', remindTime: '2027-01-03', remindTimeTime: '12:00:00', remindTimeEnd: '2027-01-13' },
  ].map((remind) => ({ ...plan, ...remind, ...repeat }) as Remind)

async function fill(phone: SandboxPhone, reminds: Remind[]): Promise<void> {
  for (const remind of reminds) {
    const { calendar, local } = remindEntries(remind)
    if (calendar) nativeBridge.addCalendar(calendar)
    if (local) nativeBridge.addLocalReminder(local)
  }
  phone.deliver()
}

/** What rings on a day, as "20:00 新 2片". */
function rings(phone: SandboxPhone, day: string): string[] {
  // Midnight comes before the first dose, so `next` can still name any dose of this day. An entry
  // adds one line at most.
  setClock(`${day}T00:00`)
  return phone.calendar
    .flatMap(({ next, title, dose }) => (next?.startsWith(day) ? `${next.slice(11)} ${title} ${dose}` : []))
    .sort()
}

const doses = (reminds: Remind[], day: string) =>
  daySchedule(reminds, day)
    .cards.flatMap(({ medicineName, takeTimeList }) =>
      takeTimeList.map(({ newTime, planDose }) => `${newTime} ${medicineName} ${planDose}片`),
    )
    .sort()

/**
 * `changeOver` is what rings on 3 January 2027, a Sunday: 08:00 still belongs to the old plan,
 * 20:00 to the new one. Every third day from 31 December also falls on it, Fridays don't.
 */
const repeats: [string, Partial<Remind>, changeOver: string[]][] = [
  ['every day', {}, ['08:00 旧 1片', '20:00 新 2片']],
  ['every third day', { repeatFrequency: 2 }, ['08:00 旧 1片', '20:00 新 2片']],
  ['on Sundays and Wednesdays', { repeatWeekFrequency: '["日","三"]' }, ['08:00 旧 1片', '20:00 新 2片']],
  ['on Fridays', { repeatWeekFrequency: '["五"]' }, []],
]
const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

test.each(repeats)(
  'where one plan follows another %s, the calendar rings for the doses of the day',
  async (_, repeat, changeOver) => {
    // `rings` has left the clock at 15 January, so each shell has to start again before the first
    // plan begins.
    for (const shell of shells) {
      setClock('2026-12-30T12:00')
      const phone = hostedBy(shell)
      const reminds = plans(repeat)
      await fill(phone, reminds)
      expect(rings(phone, '2027-01-03')).toEqual(changeOver)
      for (let day = '2026-12-31'; day < '2027-01-16'; day = addDays(day, 1))
        expect(rings(phone, day), `${shell} ${day}`).toEqual(doses(reminds, day))
    }
  },
)

test('on its last day a reminder that ends at noon leaves the phone no dose of the evening', () => {
  const [old] = plans({})
  setClock('2027-01-02T07:00')
  hostedBy('IOS')
  const before = remindEntries(old!)
  setClock('2027-01-03T07:00')
  const { local, madeFor } = remindEntries(old!)
  // The day before, both take times have a reminder. On the last day 20:00 lies after the end at
  // 12:00, and only 08:00 is left.
  expect([before.local!.data!.length, local!.data!.map(({ title }) => title)]).toEqual([2, ['旧:1片']])
  // So the phone takes notice.
  expect(madeFor).not.toBe(before.madeFor)
})
