import { isYes } from '@/contract/core.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { minuteOfDay } from '@/domain/days.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'

/** The doses of a day by the times at which they are taken. */

/** One dose. */
export interface TimeRow {
  key: string
  card: ShownCard
  slot: TakeTimeSlot
}

export interface TimeGroup {
  /** HH:MM on the device's clock */
  time: string
  rows: readonly TimeRow[]
  /** every dose that counts is taken */
  isPunch: boolean
  /** every reminder is paused: there is nothing to do */
  isPaused?: boolean
}

export const rowKey = ({ id }: ShownCard, { storedTime }: TakeTimeSlot): string => `${id} ${storedTime}`

/** Its reminder runs on the day, so that the dose counts. */
export const runs = ({ card }: TimeRow) => card.isPauseToday !== '1'
const isEnded = ({ card }: TimeRow) => isYes(card.isCutOff)

/** By time; the rows of a time in the order of their cards. */
function rowsByTime(cards: readonly ShownCard[]): [time: string, rows: TimeRow[]][] {
  const times = new Map<string, TimeRow[]>()
  for (const card of cards) {
    for (const slot of card.takeTimeList) {
      const row = { key: rowKey(card, slot), card, slot }
      const rows = times.get(slot.newTime)
      if (rows) rows.push(row)
      else times.set(slot.newTime, [row])
    }
  }
  return [...times].sort(([a], [b]) => minuteOfDay(a) - minuteOfDay(b) || 0)
}

/**
 * The list: what is still to be done, and apart from it what is settled. A taken dose settles with `foldClocked`, unless
 * the list holds it in its place for a moment.
 */
export function listGroups(
  cards: readonly ShownCard[],
  { foldClocked, held }: { foldClocked: boolean; held: ReadonlySet<string> },
): { active: TimeGroup[]; settled: TimeGroup[] } {
  const isSettled = (row: TimeRow) =>
    !held.has(row.key) && ((foldClocked && row.slot.isSelect) || isEnded(row) || !runs(row))
  const times = rowsByTime(cards)
  const groups = (wanted: boolean) =>
    times.flatMap(([time, all]) => {
      const rows = all.filter((row) => isSettled(row) === wanted)
      return rows.length ? { time, rows, isPunch: wanted || rows.every(({ slot }) => slot.isSelect) } : []
    })
  return { active: groups(false), settled: groups(true) }
}

/** The taken doses of a group that can be taken back as one. */
export const cancelList = ({ rows }: TimeGroup): TimeRow[] => rows.filter((row) => row.slot.isSelect && runs(row))

/** The icons: times with open doses first. A dose that is `held` moves its time only later. */
export function iconGroups(cards: readonly ShownCard[], held: ReadonlySet<string>): TimeGroup[] {
  const groups = rowsByTime(cards).map(([time, rows]) => {
    const counting = rows.filter(runs)
    const isPaused = !counting.length
    return { time, rows, isPaused, isPunch: !isPaused && counting.every(({ slot }) => slot.isSelect) }
  })
  const isDone = ({ isPunch, rows }: TimeGroup) => isPunch && !rows.some(({ key }) => held.has(key))
  return groups.sort((a, b) => Number(isDone(a)) - Number(isDone(b)))
}
