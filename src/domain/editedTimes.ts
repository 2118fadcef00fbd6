import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay, secondNumber } from './days.ts'
import { doseAt } from './doseAt.ts'
import { historyOf } from './timesHistory.ts'
import { deviceDay, display, shiftBy, shiftTime } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** What held on the day for a while. */
interface Version {
  from: number
  /** in the order of the day */
  times: string[]
  /** as stored */
  takeTime: string
  doseOf: (time: string) => string
}

/** What held on the day, one after the other. */
function versionsOf(remind: Remind, day: string, tz?: TzAdapter | null): Version[] {
  const { takeUser } = remind
  const entries = historyOf(remind)
  if (entries.length < 2) return []
  const date = dayNumber(day)
  const first = entries.findIndex(({ createTime }) => deviceDay(tz, createTime, takeUser) === date)
  if (first < 0) return []
  const shown = (time: string) => minuteOfDay(display(tz, time, day, takeUser))
  return entries
    .slice(Math.max(first - 1, 0))
    .filter(({ createTime }) => deviceDay(tz, createTime, takeUser) <= date)
    .map(({ takeTime, createTime }, at, held) => {
      const times = takeTime.split(';').filter(Boolean)
      const dose = String(held.slice(at).find((entry) => String(entry.dose ?? ''))?.dose ?? '')
      return {
        from: at ? secondNumber(createTime) : -Infinity,
        times: [...times].sort((a, b) => shown(a) - shown(b)),
        takeTime,
        doseOf: (time) => doseAt(dose, times.indexOf(time)),
      }
    })
}

export interface EditedTimes {
  /** the present take times that a dose can count for, the likeliest first */
  timesOf: (clock: RemindClock) => string[]
  /** how much was due when it was taken */
  doseOf: (clock: RemindClock) => string
}

const without = ({ times }: Version, other: Version) => times.filter((time) => !other.times.includes(time))

const byDistance = (times: readonly string[], from: string): string[] => {
  const distance = (time: string) => Math.abs(minuteOfDay(time) - minuteOfDay(from))
  return [...times].sort((a, b) => distance(a) - distance(b))
}

/** All were moved alike, as a traveller's are: this phone may be that of somebody else, who has stayed at home. */
function moveBetween(before: Version, after: Version): number | undefined {
  if (without(before, after).length < before.times.length) return undefined
  const minutes = minuteOfDay(after.takeTime) - minuteOfDay(before.takeTime)
  return shiftBy(before.takeTime, minutes) === after.takeTime ? minutes : undefined
}

/** What an edit has made of a take time. */
function nameAfter(time: string, before: Version, after: Version): string {
  if (after.times.includes(time)) return time
  const moved = moveBetween(before, after)
  if (moved !== undefined) return shiftTime(time, moved)
  if (before.times.length !== after.times.length) return byDistance(after.times, time)[0] ?? time
  return without(after, before)[without(before, after).indexOf(time)] ?? time
}

/**
 * Doses that were taken before their take times were edited that day: each stays taken. One whose time is still there keeps
 * it, whatever else was changed. Any other counts for the time that has come in place of its own or, where their number has
 * changed, for the nearest one, in the amount that was due then. Undefined: nothing was edited on the day.
 */
export function editedTimes(remind: Remind, day: string, tz?: TzAdapter | null): EditedTimes | undefined {
  const versions = versionsOf(remind, day, tz)
  const present = versions.pop()
  if (!present || !versions.length) return undefined

  const held = [...versions, present]
  function versionAt(at: number, { clockTime }: RemindClock): Version | undefined {
    const holding = held.filter(({ times }) => times.includes(clockTime))
    return holding.filter(({ from }) => from <= at).pop() ?? holding.pop()
  }

  return {
    timesOf(clock) {
      const { id, clockTime, createTime } = clock
      // A time that the user corrected has no seconds: it doesn't tell when the dose was clocked in.
      const version = versionAt(id && createTime.endsWith(':00') ? Infinity : secondNumber(createTime), clock)
      if (!version || present.times.includes(clockTime)) return [clockTime]
      const later = held.slice(held.indexOf(version))
      const name = later.reduce((time, next, at) => (at ? nameAfter(time, later[at - 1]!, next) : time), clockTime)
      return version.times.length === present.times.length ? [name] : byDistance(present.times, name)
    },
    doseOf: (clock) => versionAt(secondNumber(clock.createTime), clock)?.doseOf(clock.clockTime) ?? '',
  }
}
