import { doseWindowRule } from '@/domain/doseWindow.ts'
import type { SlotStatus } from '@/domain/doseWindow.ts'
import { shownClock } from '@/widgets/doses/takerNow.ts'
import { runs } from './timeGroups.ts'
import type { TimeGroup, TimeRow } from './timeGroups.ts'

/** The state of doses by the clocks of those who take them: a mother at home has missed hers before it is due abroad. */

export const rowStatus = ({ card, slot }: TimeRow, day: string, now: Date): SlotStatus =>
  doseWindowRule(slot.newTime, slot.isSelect, day, shownClock(card, day, now))

/** The clock of a time as a whole: among those whose doses are open, of whoever is furthest on in the day. */
export function groupClock({ rows }: Pick<TimeGroup, 'rows'>, day: string, now: Date): Date {
  const open = rows.filter((row) => !row.slot.isSelect && runs(row))
  const clocks = (open.length ? open : rows).map(({ card }) => shownClock(card, day, now))
  return clocks.reduce((latest, clock) => (clock > latest ? clock : latest))
}
