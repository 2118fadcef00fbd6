import { isYes } from '@/contract/core.ts'
import { goneCard } from '@/domain/daySchedule.ts'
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
  /** its place, if it has come while the others kept theirs: one of them may have the same time */
  place?: number
}

export const rowKey = ({ id }: ShownCard, { storedTime }: TakeTimeSlot): string => `${id} ${storedTime}`

/** Its reminder runs on the day, so that the dose counts. */
export const runs = ({ card }: TimeRow) => card.isPauseToday !== '1'
/** Somebody waits for the dose, or has. */
export const counts = (row: TimeRow) => runs(row) && !isYes(row.card.isCutOff)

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

/** Groups as they stood, with their doses as these are now, and what has come since then. What is gone leaves its room. */
function inPlace(
  before: readonly TimeGroup[],
  cards: readonly ShownCard[],
): { known: TimeGroup[]; added: TimeGroup[] } {
  const times = rowsByTime(cards)
  const rows = new Map(times.flatMap(([, all]) => all.map((row) => [row.key, row] as const)))
  const running = new Map(cards.filter(({ isGone }) => !isGone).map((card) => [card.id, card]))
  const known = before.map((group) => ({
    ...group,
    rows: group.rows.map((row) => {
      const present = rows.get(row.key)
      rows.delete(row.key)
      return present ?? { ...row, card: goneCard(row.card, running.get(row.card.id)) }
    }),
  }))
  const added = times
    .map(([time, all]) => ({ time, rows: all.filter(({ key }) => rows.has(key)), isPunch: false }))
    .filter((group) => group.rows.length)
    .map((group, at) => ({ ...group, place: before.length + at }))
  return { known, added }
}

export interface ListGroups {
  /** what is still to be done */
  active: TimeGroup[]
  settled: TimeGroup[]
}

/**
 * The list: what is still to be done, and apart from it what is settled. A taken dose settles with `foldClocked`. `before`:
 * how all of them stood, while they keep their places.
 */
export function listGroups(
  cards: readonly ShownCard[],
  { foldClocked, before }: { foldClocked: boolean; before?: ListGroups },
): ListGroups {
  const withPunch = (group: TimeGroup) => ({
    ...group,
    isPunch: group.rows.filter(counts).every(({ slot }) => slot.isSelect),
  })
  if (before) {
    const { known, added } = inPlace([...before.active, ...before.settled], cards)
    const active = [...known.slice(0, before.active.length), ...added].map(withPunch)
    return { active, settled: known.slice(before.active.length) }
  }
  const isSettled = (row: TimeRow) => (foldClocked && row.slot.isSelect) || !counts(row)
  const times = rowsByTime(cards)
  const groups = (wanted: boolean) =>
    times.flatMap(([time, all]) => {
      const rows = all.filter((row) => isSettled(row) === wanted)
      return rows.length ? { time, rows, isPunch: true } : []
    })
  return { active: groups(false).map(withPunch), settled: groups(true) }
}

/** The taken doses of a group that can be taken back as one. */
export const cancelList = ({ rows }: TimeGroup): TimeRow[] => rows.filter((row) => row.slot.isSelect && runs(row))

/** The icons: times with open doses first, unless they keep the places that they had `before`. */
export function iconGroups(cards: readonly ShownCard[], before?: readonly TimeGroup[]): TimeGroup[] {
  const withState = (group: TimeGroup) => {
    const counting = group.rows.filter(runs)
    const isPaused = !counting.length
    return { ...group, isPaused, isPunch: !isPaused && counting.every(({ slot }) => slot.isSelect) }
  }
  if (before) {
    const { known, added } = inPlace(before, cards)
    return [...known, ...added].map(withState)
  }
  const groups = rowsByTime(cards).map(([time, rows]) => withState({ time, rows, isPunch: false }))
  return groups.sort((a, b) => Number(a.isPunch) - Number(b.isPunch))
}
