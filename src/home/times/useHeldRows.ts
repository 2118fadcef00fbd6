import { nextTick, onBeforeUnmount, shallowRef, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import { restless } from '@/widgets/doses/useQuietHand.ts'
import { rowKey } from './timeGroups.ts'

/**
 * Doses that were just taken, by row key: they keep their places for a moment. Who ticks off one after the other finds the
 * next one where it was.
 */
export function useHeldRows(shown: Readonly<{ remindList: readonly ShownCard[]; currenTime: string }>) {
  const held = shallowRef<ReadonlySet<string>>(new Set())
  let timer = 0
  let isMoving = false

  function release(): void {
    window.clearTimeout(timer)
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
      if (!taken.length) return
      held.value = new Set([...held.value, ...taken])
      window.clearTimeout(timer)
      timer = window.setTimeout(move, restless)
    },
  )
  onSeenAgain((away) => away >= restless && move())
  onBeforeUnmount(() => window.clearTimeout(timer))

  return { held, isMoving: () => isMoving }
}

function newlyTaken(cards: readonly ShownCard[], before: readonly ShownCard[]): string[] {
  const known = new Map(before.map((card) => [card.id, card]))
  return cards.flatMap((card) => {
    const old = known.get(card.id)
    if (!old || old === card) return []
    const wasOpen = (time: string) => old.takeTimeList.some((slot) => slot.storedTime === time && !slot.isSelect)
    return card.takeTimeList
      .filter((slot) => slot.isSelect && wasOpen(slot.storedTime))
      .map((slot) => rowKey(card, slot))
  })
}
