import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayNumber, minuteOfDay, secondNumber } from './days.ts'
import { deviceDay, display } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

/** Take times that held on one and the same day, in the order of the day. */
interface Version {
  from: number
  times: string[]
}

/** What held on the day, one after the other. */
function versionsOf({ takeUser, remindTakeTimeList = [] }: Remind, day: string, tz?: TzAdapter | null): Version[] {
  if (remindTakeTimeList.length < 2) return []
  const date = dayNumber(day)
  const entries = [...remindTakeTimeList].sort((a, b) => secondNumber(a.createTime) - secondNumber(b.createTime))
  const first = entries.findIndex(({ createTime }) => deviceDay(tz, createTime, takeUser) === date)
  if (first < 0) return []
  const shown = (time: string) => minuteOfDay(display(tz, time, day, takeUser))
  return entries
    .slice(Math.max(first - 1, 0))
    .filter(({ takeTime, createTime }) => takeTime && deviceDay(tz, createTime, takeUser) <= date)
    .map(({ takeTime, createTime }, at) => ({
      from: at ? secondNumber(createTime) : -Infinity,
      times: takeTime.split(';').filter(Boolean).sort((a, b) => shown(a) - shown(b)),
    }))
}

export interface EditedTimes {
  /** the present take times that a dose can count for, the likeliest first */
  timesOf: (clock: RemindClock) => string[]
  /** what a present take time was called before, where no present one has that name */
  earlierName: (time: string) => string | undefined
}

/**
 * Doses that were taken before their time was edited that day: each stays taken. It counts for the time that has come in
 * its place or, where their number has changed, for the nearest one. Undefined: nothing was edited on the day.
 */
export function editedTimes(remind: Remind, day: string, tz?: TzAdapter | null): EditedTimes | undefined {
  const versions = versionsOf(remind, day, tz)
  const present = versions.pop()
  if (!present || !versions.length) return undefined

  function versionOf({ id, clockTime, createTime }: RemindClock): Version | undefined {
    const holding = [...versions, present!].filter(({ times }) => times.includes(clockTime))
    // A time that the user corrected has no seconds: it doesn't tell when the dose was clocked in.
    const at = id && createTime.endsWith(':00') ? Infinity : secondNumber(createTime)
    return holding.filter(({ from }) => from <= at).pop() ?? holding.pop()
  }

  return {
    timesOf(clock) {
      const { clockTime } = clock
      const version = versionOf(clock)
      if (!version || version === present) return [clockTime]
      if (version.times.length === present.times.length) return [present.times[version.times.indexOf(clockTime)]!]
      if (present.times.includes(clockTime)) return [clockTime]
      const distance = (time: string) => Math.abs(minuteOfDay(time) - minuteOfDay(clockTime))
      return [...present.times].sort((a, b) => distance(a) - distance(b))
    },
    earlierName(time) {
      const place = present.times.indexOf(time)
      const names = versions.filter(({ times }) => times.length === present.times.length).map(({ times }) => times[place]!)
      return names.filter((name) => !present.times.includes(name)).pop()
    },
  }
}
