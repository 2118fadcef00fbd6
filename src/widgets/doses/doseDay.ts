import type { Ref } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'

/** A dose as its reminder stores it, on the day that was shown when it was tapped. */
export interface Dose {
  remindId: number
  day: string
  storedTime: string
}

/** All that a screen hands in so that the doses on it can be taken and its reminders changed. */
export interface DoseDay {
  /** the shown day, YYYY-MM-DD */
  currenTime: Readonly<Ref<string>>
  /** the cards of a day: of the shown one, or of another that was shown when a dose was tapped */
  cardsOf: (day: string) => readonly DayCard[]
  /**
   * A reminder has changed: what the screen holds of it, records and card, is to follow, and nothing to move. `clocked`
   * is the dose that was just taken, whose tick draws itself.
   */
  changeRemind: (id: number, change: (remind: Remind) => Remind, clocked?: Dose) => void
  /** reads the shown reminders anew; nothing moves */
  readAgain: () => Promise<unknown>
  /** Why none of the shown doses can be taken at present, if so. */
  whyNot?: () => string | undefined
}

/** A dose as a screen shows it. Without an amount the planned one is taken. */
export interface DoseRow {
  card: DayCard
  slot: TakeTimeSlot
  amount?: string | number
}

/** What was stored, and shows by now. */
export interface DoseChange {
  rows: readonly DoseRow[]
  day: string
  /** taken, or taken back */
  isTaken: boolean
  /** several as one */
  isGroup: boolean
  /** every dose was late, or of a past day */
  isLate: boolean
  /** what is left of the medicine, where the backend tells it */
  medicineCount?: number | null
  /** what the user is told in place of the usual words: it was another dose than the one under his finger */
  words?: string
}

/** The medicines of doses, in words. */
export const medicinesOf = ({ rows }: Pick<DoseChange, 'rows'>): string =>
  [...new Set(rows.map(({ card }) => card.medicineName))].join('、')

export interface DoseOptions {
  /** The screen shows medicine cards at present: one whose last dose is taken celebrates, and no toast is shown. */
  celebrates?: () => boolean
  /** Mascot, plant, order and the like follow here. */
  onChange?: (change: DoseChange) => void
  /** Tells the user in the screen's own words what was stored; after false the usual ones follow. */
  tell?: (change: DoseChange) => boolean | void
  /** A change was not stored. The user has been told why, in passing. */
  onFailure?: (change: Pick<DoseChange, 'rows' | 'isTaken'>, message: string) => void
  /** The time at which a dose was taken has been corrected. */
  onTimeChange?: () => void
  /** What a clock-in tells the backend of the doses that stay open on its day: their number, unless the screen knows better. */
  count?: (open: number) => number | undefined
  /** On a past day the button of a card takes one missed dose a tap, and not all of them. */
  makesUpSingly?: boolean
  /** what the menu of a card calls the way to its details */
  detailsName?: string
  /** Clock-ins of the range that the screen knows. Every seventh asks a visitor to register; without this nobody is asked. */
  visitorClocks?: () => number
}
