import { nextTick, onBeforeUnmount, ref } from 'vue'
import type { ShownDay } from './shownDay.ts'

/** For a celebration that never reports its end. */
const longestCelebration = 4200
const resortPause = 800
const sinkTime = 320

/** Puts the cards into their order again after doses have changed, a finished card only once it has celebrated. */
export function useCardResort(day: ShownDay) {
  /** a finished card is moving to its place */
  const sinkAnimate = ref(false)
  /** the card whose celebration is awaited */
  let awaited: number | undefined
  let timer = 0
  let sinkTimer = 0

  /** A burst of changes is followed by one resort. */
  function queueClockResort(remindId: number, isFinished: boolean): void {
    window.clearTimeout(timer)
    awaited = isFinished ? remindId : undefined
    timer = isFinished
      ? window.setTimeout(moveFinishedCard, longestCelebration)
      : window.setTimeout(() => day.getScreenType(), resortPause)
  }

  function onClockAnimateEnd(remindId: number): void {
    if (remindId === awaited) void moveFinishedCard()
    else day.patchCard(remindId, { completeOverlayShow: false })
  }

  async function moveFinishedCard(): Promise<void> {
    window.clearTimeout(timer)
    if (awaited !== undefined) day.patchCard(awaited, { completeOverlayShow: false })
    awaited = undefined
    sinkAnimate.value = true
    await nextTick()
    day.getScreenType()
    window.clearTimeout(sinkTimer)
    sinkTimer = window.setTimeout(() => (sinkAnimate.value = false), sinkTime)
  }

  onBeforeUnmount(() => {
    window.clearTimeout(timer)
    window.clearTimeout(sinkTimer)
  })

  return { sinkAnimate, queueClockResort, onClockAnimateEnd }
}
