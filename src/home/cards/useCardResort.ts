import { nextTick, onBeforeUnmount, ref, watch } from 'vue'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'

const sinkTime = 320

/** Keeps the cards in their places while a hand is at work, and puts them into their order again once it rests. */
export function useCardResort(
  { getScreenType, isOrderKept }: Pick<DayReminders, 'getScreenType' | 'isOrderKept'>,
  { isQuiet }: Pick<Doses, 'isQuiet'>,
) {
  /** finished cards are moving to their places */
  const sinkAnimate = ref(false)
  let sinkTimer = 0

  watch(
    isQuiet,
    (isNow) => {
      isOrderKept.value = !isNow
      if (isNow) void moveFinishedCards()
    },
    { flush: 'sync' },
  )

  async function moveFinishedCards(): Promise<void> {
    sinkAnimate.value = true
    await nextTick()
    // The next tick has come first.
    if (!isOrderKept.value) getScreenType()
    window.clearTimeout(sinkTimer)
    sinkTimer = window.setTimeout(() => (sinkAnimate.value = false), sinkTime)
  }

  onBeforeUnmount(() => window.clearTimeout(sinkTimer))

  return { sinkAnimate }
}
