import { isYes } from '@/contract/core.ts'
import type { DayCard } from './daySchedule.ts'
import { minuteOfDay, secondNumber } from './days.ts'
import { allTaken } from './doseClock.ts'
import { isLate } from './doseWindow.ts'

/** "4" by take time, "5" by lateness, "1" newest and "2" oldest reminder first. */
export type SortMode = '1' | '2' | '4' | '5'
/** 1 medicine cards, 2 time list, 3 time icons, 4 members */
export type CardView = 1 | 2 | 3 | 4

const isSortMode = (mode: string): mode is SortMode => ['1', '2', '4', '5'].includes(mode)

/**
 * The stored choices "sort mode,member,view", older forms included. Until the move to the order by take time
 * (`migrated`) a stored "1" was nobody's choice.
 */
export function readScreenType(
  screenType: string | null | undefined,
  migrated = true,
): { sortMode: SortMode; member: number; isView: CardView } {
  const [mode = '', member = '', view = ''] = (screenType ?? '').split(',')
  return {
    sortMode: isSortMode(mode) && (migrated || mode !== '1') ? mode : '4',
    member: Number.parseInt(member, 10) || 1,
    isView: view === 'false' ? 2 : view === '2' || view === '3' || view === '4' ? (Number(view) as CardView) : 1,
  }
}

/**
 * The chosen member among those of a day. `member`: 1 all, m the (m - 1)-th of the day on which it was chosen; `name` is
 * his, where that is known. Undefined is everybody, also on a day that lacks him.
 */
export function memberOf(
  linkList: readonly string[],
  { member, name }: { member: number; name?: string },
): string | undefined {
  if (member < 2) return undefined
  return name === undefined ? linkList[member - 2] : linkList.find((each) => each === name)
}

interface TimeSort {
  /** 0 a dose is open and not late, 1 all open ones are late, 2 none is open */
  band: 0 | 1 | 2
  /** minute of the day of the next dose, or of the one that became late last */
  minutes: number
  /** minute of the day of the first open dose, late or not */
  earliest: number
}

export function getTimeSort(card: Pick<DayCard, 'takeTimeList'>, day: string, now: Date): TimeSort {
  const open = card.takeTimeList.filter((slot) => !slot.isSelect && slot.newTime)
  const minutes = (late: boolean) =>
    open.filter((slot) => isLate(slot.newTime, false, day, now) === late).map((slot) => minuteOfDay(slot.newTime))
  const [next, late] = [minutes(false), minutes(true)]
  const earliest = Math.min(...next, ...late)
  if (next.length) return { band: 0, minutes: Math.min(...next), earliest }
  if (late.length) return { band: 1, minutes: Math.max(...late), earliest }
  return { band: 2, minutes: Number.POSITIVE_INFINITY, earliest }
}

/**
 * The cards in the order of the home screen: ended ones last, then paused, then fully taken ones; within these by the
 * chosen mode, then fewer doses first, then the user's own. Equal cards keep their order.
 */
export function orderCards<Card extends DayCard>(cards: Card[], mode: SortMode, day: string, now: Date): Card[] {
  const keyed = cards.map((card) => {
    const { band, minutes, earliest } = getTimeSort(card, day, now)
    const created = secondNumber(card.createTime) || Number.NEGATIVE_INFINITY
    const byMode = {
      '1': [-created],
      '2': [created],
      '4': [earliest],
      '5': [band, band === 1 ? -minutes : minutes],
    }[mode]
    return {
      card,
      keys: [
        isYes(card.isCutOff),
        isYes(card.isPause),
        allTaken(card),
        ...byMode,
        card.takeTimeList.length,
        !isYes(card.isOneself),
      ].map(Number),
    }
  })
  const compare = (a: number[], b: number[]) => {
    const place = a.findIndex((key, i) => key !== b[i])
    return place < 0 ? 0 : a[place]! < b[place]! ? -1 : 1
  }
  return keyed.sort((a, b) => compare(a.keys, b.keys)).map(({ card }) => card)
}
