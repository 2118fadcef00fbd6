/*
 * Plays 300 random courses of one reminder, eight steps each: a dose is ticked off, a take time
 * moved, the plan changed or the day passed. After each step the slots of the last four days are
 * checked against the clock-ins, and the other screens' rules, the month view and the day's status
 * against those slots. The helpers read the current `remind` and `day` from the closure, and the
 * log names the steps in a failure message.
 */
import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { dice } from '../../tests/setup/dice.ts'
import { addDays } from './days.ts'
import { daySchedule, type DayRules } from './daySchedule.ts'
import { evaluateDay } from './dayStatus.ts'
import { monthDays, remindStatuses } from './monthStatus.ts'
import { calendarRules, memberDayRules } from './screenRules.ts'

const hours = ['06:00', '08:00', '10:00', '12:00', '14:00', '16:00', '18:00', '20:00']

/** Some days with a plan: doses are ticked off, and its times, days and beginning are changed in between. */
function live(seed: number): void {
  const { chance, pick } = dice(seed * 7919)
  let day = '2027-03-08'
  let minute = 0
  // Minutes run on over all days, so each change is later than the one before. The seconds are 07
  // because editedTimes takes a stored clock-in ending in ':00' for a time that the user
  // corrected.
  const now = () => `${day} 07:${String(++minute).padStart(2, '0')}:07`
  const start = addDays(day, pick([-1, 0, 1, 2]))
  const takeTime = hours.filter((_, at) => at % 3 === seed % 3).join(';')
  let remind = {
    id: 1,
    takeTime,
    dose: '1',
    takeUser: 5,
    remindTime: start,
    createTime: now(),
    updateTime: now(),
    clockList: [],
    remindTakeTimeList: [{ takeTime, createTime: `${start} 00:00:00` }],
  } as unknown as Remind
  const log = [`from ${start}: ${takeTime}`]
  const slotsOn = (date: string, rules?: DayRules) =>
    daySchedule([remind], date, null, rules).cards.flatMap(({ takeTimeList }) => takeTimeList)

  function look(): void {
    // Eight steps pass eight days at most, so the dates looked at lie between 5 and 16 March and
    // never leave this month.
    const statuses = remindStatuses(remind, monthDays('2027-03'))
    for (const date of [0, 1, 2, 3].map((before) => addDays(day, -before))) {
      const slots = slotsOn(date)
      const taken = slots.filter(({ isSelect }) => isSelect).length
      const where = `${log.join(', ')}: ${date}`
      expect(taken, where).toBe(remind.clockList!.filter(({ clockDate }) => clockDate === date).length)
      for (const rules of [calendarRules, memberDayRules]) expect(slotsOn(date, rules), where).toEqual(slots)
      // 1 is all taken, 2 some, 3 none; no slots means no status, which evaluateDay gives as -1.
      const status = !slots.length ? undefined : taken === slots.length ? 1 : taken ? 2 : 3
      expect(statuses[Number(date.slice(8)) - 1] || undefined, where).toBe(status)
      expect(evaluateDay([remind], date, new Date(`${day}T12:00`)).dayStatus, where).toBe(status ?? -1)
    }
  }

  for (let step = 0; step < 8; step++) {
    const slots = slotsOn(day)
    const open = slots.filter(({ isSelect }) => !isSelect)
    if (open.length && chance(0.5)) {
      const { clockTime } = pick(open)
      const clock = { id: step + 1, remindId: 1, clockDate: day, clockTime, createTime: now() }
      remind = { ...remind, clockList: [...remind.clockList!, clock] }
      log.push(`${day} ${clockTime} taken`)
    } else if (chance(0.4)) {
      const times = remind.takeTime.split(';')
      const moved = pick(times)
      const kept = times.filter((time) => time !== moved)
      // The backend keeps one dose of each name, so a time that was left today is not chosen again.
      const isUsed = (time: string) =>
        remind.clockList!.some((clock) => clock.clockDate === day && clock.clockTime === time)
      // Never empty: a time that was used and has left the plan took both a tick and a move, so
      // eight steps can't block all eight hours.
      const free = hours.filter((time) => !times.includes(time) && !isUsed(time))
      const edited = [...kept, pick(free)].sort().join(';')
      const entry = { takeTime: edited, dose: '1', createTime: now() }
      const remindTakeTimeList = [...remind.remindTakeTimeList!, entry]
      remind = { ...remind, takeTime: edited, updateTime: entry.createTime, remindTakeTimeList }
      log.push(`${day} times ${edited}`)
      const taken = slots.filter(({ newTime, isSelect }) => isSelect && kept.includes(newTime))
      // Read after the edit, whereas `slots` is from before it. With 08:00 taken and 14:00 moved
      // to 10:00, 08:00 must not turn up as open.
      const missing = slotsOn(day).filter(({ isSelect }) => !isSelect)
      for (const { newTime } of taken)
        expect(
          missing.map((slot) => slot.newTime),
          log.join(', '),
        ).not.toContain(newTime)
    } else if (chance(0.5)) {
      // A start put up to two days ahead can take today out of the plan after a dose was taken;
      // look() still expects that dose.
      const changed = pick([
        { repeatFrequency: 1 },
        { repeatFrequency: '' },
        { remindTime: addDays(day, pick([-2, -1, 0, 1, 2])) },
      ])
      remind = { ...remind, ...changed, updateTime: now() }
      log.push(`${day} ${JSON.stringify(changed)}`)
    } else day = addDays(day, 1)
    look()
  }
}

it('whatever is edited between two doses, none that was taken is lost or open again, and all screens show the same', () => {
  for (let seed = 1; seed <= 300; seed++) live(seed)
})
