import { computed, onBeforeUnmount, ref, watch } from 'vue'

/** More cards than this don't fit the view, and each frame can draw this many more. */
const [atOnce, perFrame] = [8, 12]

/**
 * The part of a day's list that is drawn by now: what fits the view at once, the rest in the frames that follow. Only
 * another day starts anew.
 */
export function useDrawnCards<Card>(shown: Readonly<{ remindList: readonly Card[]; currenTime: string }>) {
  const count = ref(atOnce)
  let frame = 0

  function drawMore(): void {
    if (count.value >= shown.remindList.length) return
    frame = requestAnimationFrame(() => {
      count.value += perFrame
      drawMore()
    })
  }
  watch(
    () => shown.currenTime,
    () => {
      cancelAnimationFrame(frame)
      count.value = atOnce
      drawMore()
    },
    { immediate: true },
  )
  watch(() => shown.remindList.length, drawMore)
  onBeforeUnmount(() => cancelAnimationFrame(frame))

  return computed(() => shown.remindList.slice(0, count.value))
}
