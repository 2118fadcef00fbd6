import type { Remind } from '@/contract/remind.ts'
import { dayNumber, dayText } from '@/domain/days.ts'

/** What the list of all reminders can be narrowed to. */

/** months back from today, 0 all, or two days of the user's choice */
export type RangeChoice = 0 | 1 | 3 | 6 | 'time'

export interface TimeRange {
  /** YYYY/M/D, both included */
  startTime: string
  endTime: string
}

export interface RecordChoices {
  /** 0 not ended, 1 ended */
  isStatus: '全部' | 0 | 1
  /** newest first */
  isCreateTime: boolean
  timeDate: TimeRange
}

export const noChoices = (): RecordChoices => ({
  isStatus: '全部',
  isCreateTime: true,
  timeDate: { startTime: '', endTime: '' },
})

export const rangeChoices: readonly RangeChoice[] = [0, 1, 3, 6, 'time']

/** What is left of stored choices that this version can read. */
export function readChoices(
  stored: { isStatus?: unknown; isCreateTime?: unknown; timeDate?: unknown } | undefined,
): RecordChoices {
  const none = noChoices()
  const range = (stored?.timeDate ?? {}) as Partial<TimeRange>
  const isRange = !Number.isNaN(dayNumber(range.startTime) + dayNumber(range.endTime))
  return {
    isStatus: stored?.isStatus === 0 || stored?.isStatus === 1 ? stored.isStatus : none.isStatus,
    isCreateTime: stored?.isCreateTime !== false,
    timeDate: isRange ? (range as TimeRange) : none.timeDate,
  }
}

export const slashed = (day: string): string => day.split('-').map(Number).join('/')

/** The span of a choice. A day that an earlier month lacks rolls on into the next one. */
export function rangeOf(choice: Exclude<RangeChoice, 'time'>, reminds: readonly Remind[], today: string): TimeRange {
  const endTime = slashed(today)
  if (!choice) {
    const first = Math.min(
      ...reminds.map(({ createTime }) => dayNumber(createTime)).filter((day) => !Number.isNaN(day)),
    )
    return { startTime: Number.isFinite(first) ? slashed(dayText(first)) : endTime, endTime }
  }
  const [year = 0, month = 0, day = 0] = today.split('-').map(Number)
  return { startTime: slashed(dayText(Date.UTC(year, month - 1 - choice, day) / 86_400_000)), endTime }
}

/** A range in which one end was picked anew: the earlier day begins it. */
export function withEnd({ startTime, endTime }: TimeRange, end: keyof TimeRange, picked: string): TimeRange {
  const other = end === 'startTime' ? endTime : startTime
  return dayNumber(picked) <= dayNumber(other)
    ? { startTime: picked, endTime: other }
    : { startTime: other, endTime: picked }
}

export function filterRecords(
  reminds: readonly Remind[],
  { isStatus, isCreateTime, timeDate }: RecordChoices,
  today: string,
): Remind[] {
  const first = dayNumber(timeDate.startTime)
  // For the backend a new reminder may be of tomorrow: its clock is ahead of a phone in the west.
  const last = dayNumber(timeDate.endTime) >= dayNumber(today) ? Infinity : dayNumber(timeDate.endTime)
  const created = ({ createTime }: Remind) => dayNumber(createTime)
  // Some records don't say whether they were ended: they are neither.
  const hasStatus = ({ isCutOff }: Remind) => isStatus === '全部' || (isCutOff != null && Number(isCutOff) === isStatus)
  return reminds
    .filter((remind) => created(remind) >= first && created(remind) <= last && hasStatus(remind))
    .sort((a, b) => (isCreateTime ? created(b) - created(a) : created(a) - created(b)))
}
