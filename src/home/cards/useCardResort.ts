import { nextTick, onBeforeUnmount, ref, watch } from 'vue'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'

const sinkTime = 320

/**
 * Keeps the cards in their places while doses are ticked off and celebrated, and puts them into their order again once the
 * hand rests. `isOn`: it is cards that are on show, not their times.
 */
export function useCardResort(
  { getScreenType, isOrderKept }: Pick<DayReminders, 'getScreenType' | 'isOrderKept'>,
  { isQuiet, celebrating }: Pick<Doses, 'isQuiet' | 'celebrating'>,
  isOn: () => boolean,
) {
  /** finished cards are moving to their places */
  const sinkAnimate = ref(false)
  let sinkTimer = 0

  watch(
    () => !isQuiet.value || celebrating.value.length > 0,
    (isKept) => {
      isOrderKept.value = isKept
      if (!isKept && isOn()) void moveFinishedCards()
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
