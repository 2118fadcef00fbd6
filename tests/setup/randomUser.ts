/*
 * Changes reminders at random, and lists as sorted lines of text both the rings that are due and
 * those that really come. The changes take the same paths through creation, replacement and
 * actions as the screens. `plannedRings` reckons from the records alone, `heardRings` from what
 * the phone holds plus what the server pushes. Both cover today and the eight days after it in the
 * same form of line, so a test can compare them directly. Both start from the current clock, which
 * `heardRings` moves and sets back.
 */
import { ref } from 'vue'
import { isYes } from '@/contract/core.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { addDays, dayDiff, dayOfDate, weekDaily, weekdayOf } from '@/domain/days.ts'
import { $post } from '@/shell/backend/http.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { createRemind } from '@/shell/records/remindCreation.ts'
import { useDoseRecords } from '@/widgets/doses/useDoseRecords.ts'
import { useReminderActions } from '@/widgets/doses/useReminderActions.ts'
import { vi } from 'vitest'
import type { SandboxPhone } from '../../sandbox/phone/phone.ts'
import { dice } from './dice.ts'

export { dice }

/** Somebody who changes his reminders at random, and the question whether his phone still rings for exactly these. */

let names = 0

/** What he does, as the screens do it. */
export function randomUser({ pick }: ReturnType<typeof dice>) {
  const someTimes = () => pick(['08:00', '08:00;20:00', '07:30;12:00;23:15'])
  const create = () => {
    const today = dayOfDate(new Date())
    const frequency = pick([{}, { repeatFrequency: 2 }, { repeatWeekFrequency: '["一","五"]' }])
    const remindWay = pick(['2', '3', '2,3'])
    const period = { remindTime: today, remindTimeEnd: addDays(today, pick([4, 90])) }
    // The running number keeps names unique: `heardRings` finds the record of a ring by its
    // medicine name.
    const medicine = { medicineName: `药${++names}`, dose: 1, unit: '片', takeTime: someTimes() }
    const body: RemindBody = { ...medicine, ...period, ...frequency, remindWay, takeUser: '', isOneself: 1 }
    return createRemind('/remind/addRemind', body, remindWay !== '2' && !('repeatFrequency' in frequency))
  }
  const edit = (remind: Remind) => {
    const changed = {
      ...remind,
      ...pick([{}, { medicineName: `药${++names}` }, { takeTime: someTimes() }, { dose: 2 }]),
    }
    // The ids of the new entries are spread last, so they replace the old ones in the record. A
    // result without `calendar` counts as made, since not each way of reminding needs a calendar
    // entry.
    return replaceEntries([remindEntries(changed)], {
      isEnough: ({ calendar = 'made' }) => calendar === 'made',
      save: ([ids]) => savedBy($post('/remind/updateRemind', { ...changed, ...ids })),
    })
  }
  // The actions expect the day of a screen; this one has no cards, and its callbacks do nothing.
  const day = { currenTime: ref(''), cardsOf: () => [], changeRemind: () => {}, readAgain: async () => {} }
  const { pauseReminder, clostStop, deleteReminder } = useReminderActions(day, useDoseRecords(day), () => {})
  return {
    create,
    edit,
    'pause or resume': pauseReminder!,
    'end or restart': clostStop!,
    delete: deleteReminder!,
  }
}

const nextDays = () => Array.from({ length: 9 }, (_, distance) => addDays(dayOfDate(new Date()), distance))

/**
 * Both ends of the period count. A `repeatFrequency` of 2 divides the distance by 3, so days 0, 3
 * and 6 are due. Otherwise the weekday's character is looked for in the JSON text of
 * `repeatWeekFrequency`; without that text, each day is due.
 */
function isDue({ remindTime, remindTimeEnd, repeatFrequency, repeatWeekFrequency }: Remind, day: string): boolean {
  if (day < remindTime || day > remindTimeEnd!) return false
  if (Number(repeatFrequency)) return dayDiff(day, remindTime) % (Number(repeatFrequency) + 1) === 0
  return !repeatWeekFrequency || repeatWeekFrequency.includes(weekDaily[weekdayOf(day)]!)
}

/** A line for each dose of which reminders that ring here are to remind, by the calendar or in the name of the app. */
export function plannedRings(reminds: Remind[], places = { 2: 'calendar', 3: 'app' }): string[] {
  const present = `${dayOfDate(new Date())} ${new Date().toTimeString().slice(0, 5)}`
  const running = reminds.filter(({ isPause, isCutOff }) => !isYes(isPause) && !isYes(isCutOff))
  const linesOf = (remind: Remind, day: string) =>
    remind.takeTime.split(';').flatMap((time) =>
      Object.entries(places)
        .filter(([way]) => remind.remindWay!.includes(way))
        .map(([, place]) => `${day} ${time} ${remind.medicineName} ${place}`),
    )
  const lines = running.flatMap((remind) =>
    nextDays()
      .filter((day) => isDue(remind, day))
      .flatMap((day) => linesOf(remind, day)),
  )
  // Day and time have a fixed width, so they compare as text. At 10:20 a dose of 10:20 is left
  // out, one of 12:00 stays.
  return lines.filter((line) => line.slice(0, present.length) > present).sort()
}

/** What is heard of: from the phone, and from the server, which pushes what no record names as this phone's own. */
export function heardRings(phone: SandboxPhone, reminds: Remind[]): string[] {
  const present = Date.now()
  // Local reminders know no last day: the morning after it they end.
  const isOver = (name: string, day: string) =>
    reminds.some(({ medicineName, remindTimeEnd }) => medicineName === name && day > remindTimeEnd!)
  const lines = nextDays().flatMap((day, distance) => {
    // An entry tells only its next ring, so the clock goes to each later midnight to ask again.
    // Today is asked from the present moment, which leaves out what has already rung.
    if (distance) vi.setSystemTime(`${day}T00:00`)
    const own = phone.reminders
      .map(({ next, title }) => ({ next, title: title.split(':')[0]! }))
      .filter(({ title }) => !isOver(title, day))
    const entries = [
      ...phone.calendar.map(({ next, title }) => ({ next, title: `${title} calendar` })),
      ...own.map(({ next, title }) => ({ next, title: `${title} app` })),
    ]
    return entries.flatMap(({ next, title }) => (next?.startsWith(day) ? [`${next} ${title}`] : []))
  })
  // `plannedRings` below reads the clock too, so it must be back first.
  vi.setSystemTime(present)
  const pushed = reminds.filter(({ localhostId }) => !localhostId)
  return [...lines, ...plannedRings(pushed, { 3: 'app' } as never)].sort()
}
