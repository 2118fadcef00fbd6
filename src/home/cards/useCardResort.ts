import { nextTick, onBeforeUnmount, ref, watch } from 'vue'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'

const resortPause = 800
const sinkTime = 320

/** Puts the cards into their order again after doses have changed, a finished card only once it has celebrated. */
export function useCardResort(
  { getScreenType, isOrderKept }: Pick<DayReminders, 'getScreenType' | 'isOrderKept'>,
  celebrating: Doses['celebrating'],
) {
  /** a finished card is moving to its place */
  const sinkAnimate = ref(false)
  let timer = 0
  let sinkTimer = 0

  /** A burst of changes is followed by one resort. */
  function queueClockResort(): void {
    window.clearTimeout(timer)
    if (!celebrating.value.length) timer = window.setTimeout(getScreenType, resortPause)
  }

  watch(
    () => celebrating.value.length > 0,
    (isOn) => {
      isOrderKept.value = isOn
      if (!isOn) void moveFinishedCards()
    },
    { flush: 'sync' },
  )

  async function moveFinishedCards(): Promise<void> {
    window.clearTimeout(timer)
    sinkAnimate.value = true
    await nextTick()
    getScreenType()
    window.clearTimeout(sinkTimer)
    sinkTimer = window.setTimeout(() => (sinkAnimate.value = false), sinkTime)
  }

  onBeforeUnmount(() => {
    window.clearTimeout(timer)
    window.clearTimeout(sinkTimer)
  })

  return { sinkAnimate, queueClockResort }
}
