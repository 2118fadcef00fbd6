import { computed, onBeforeUnmount, onMounted, ref, watch } from 'vue'
import type { Ref } from 'vue'

/** More rows than this don't fit the view, and each frame can draw this many more. */
const [atOnce, perFrame] = [8, 12]
/** The same for medicine cards, of which none is lower than this, below the head of a screen: each takes a slow phone long. */
export const cardsInView = () => Math.ceil((window.screen.height - 200) / 140)

/**
 * The part of a day's list that is drawn by now: what fits the view at once, then more in each frame, as long as the `end`,
 * an element below the list, is near. Hundreds of rows take long to be drawn, and as long to be taken away. `drawUpTo` does
 * not wait until the user comes there. Another day starts anew.
 */
export function useDrawnCards<Card>(
  shown: Readonly<{ remindList: readonly Card[]; currenTime: string }>,
  end: Readonly<Ref<HTMLElement | null>>,
  first = atOnce,
) {
  const count = ref(first)
  let frame = 0
  let isNear = false
  let needed = 0

  function drawMore(): void {
    cancelAnimationFrame(frame)
    if (count.value >= shown.remindList.length || !(isNear || count.value < needed)) return
    frame = requestAnimationFrame(() => {
      count.value += perFrame
      drawMore()
    })
  }
  watch(
    () => shown.currenTime,
    () => {
      count.value = atOnce
      needed = 0
      drawMore()
    },
  )
  watch(() => shown.remindList.length, drawMore)

  let observer: IntersectionObserver | undefined
  onMounted(() => {
    if (!end.value) return
    const follow = (entries: IntersectionObserverEntry[]) => {
      isNear = entries.at(-1)!.isIntersecting
      drawMore()
    }
    observer = new IntersectionObserver(follow, {
      root: end.value.closest('.screen') ?? document,
      rootMargin: '200% 0px',
    })
    observer.observe(end.value)
  })
  onBeforeUnmount(() => {
    cancelAnimationFrame(frame)
    observer?.disconnect()
  })

  function drawUpTo(place: number): void {
    needed = place + 1
    drawMore()
  }

  return { drawn: computed(() => shown.remindList.slice(0, count.value)), drawUpTo }
}
