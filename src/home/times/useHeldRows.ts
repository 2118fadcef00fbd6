/*
 * Rows whose slot turns from open to taken while `isQuiet` is false are collected by key, so that
 * a list can leave them where they stand. When `isQuiet` turns true, the set is emptied and
 * `isMoving()` answers true until the next tick; a change of day empties it without that mark.
 */
import { nextTick, shallowRef, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import { rowKey } from './timeGroups.ts'

interface Shown {
  remindList: readonly ShownCard[]
  currenTime: string
  doses: Pick<Doses, 'isQuiet'>
}

/** Doses that were taken, by row key: they keep their places until the hand rests. */
export function useHeldRows(shown: Readonly<Shown>) {
  const held = shallowRef<ReadonlySet<string>>(new Set())
  let isMoving = false

  function release(): void {
    if (held.value.size) held.value = new Set()
  }

  /** They go to their new places. */
  async function move(): Promise<void> {
    isMoving = true
    release()
    await nextTick()
    isMoving = false
  }

  watch(
    () => [shown.remindList, shown.currenTime] as const,
    ([cards, day], [before, dayBefore]) => {
      if (day !== dayBefore) return release()
      const taken = newlyTaken(cards, before)
      // A new set each time: a shallowRef notices replacement, not `add`.
      if (taken.length && !shown.doses.isQuiet.value) held.value = new Set([...held.value, ...taken])
    },
  )
  watch(shown.doses.isQuiet, (isQuiet) => isQuiet && void move())

  return { held, isMoving: () => isMoving }
}

function newlyTaken(cards: readonly ShownCard[], before: readonly ShownCard[]): string[] {
  const known = new Map(before.map((card) => [card.id, card]))
  return cards.flatMap((card) => {
    const old = known.get(card.id)
    // An unchanged card is the same object; one that was not there before has no earlier state to
    // compare.
    if (!old || old === card) return []
    const wasOpen = (time: string) => old.takeTimeList.some((slot) => slot.storedTime === time && !slot.isSelect)
    return card.takeTimeList
      .filter((slot) => slot.isSelect && wasOpen(slot.storedTime))
      .map((slot) => rowKey(card, slot))
  })
}
