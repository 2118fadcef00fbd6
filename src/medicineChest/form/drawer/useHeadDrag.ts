import { computed, ref } from 'vue'

/** px that the head of a sheet must be drawn down to close it */
const enough = 110

/** Lets a sheet follow the finger that draws its head down. Its listeners and its style go to the sheet. */
export function useHeadDrag(close: () => void) {
  const offset = ref(0)
  let start: number | undefined

  function touchstart({ target, touches }: TouchEvent): void {
    const isHead = target instanceof Element && target.closest('.sheet-head, .grab-bar')
    start = isHead ? touches[0]?.clientY : undefined
  }

  function touchmove(event: TouchEvent): void {
    if (start === undefined) return
    offset.value = Math.max((event.touches[0]?.clientY ?? start) - start, 0)
    if (event.cancelable) event.preventDefault()
  }

  function touchend(): void {
    const isFar = offset.value > enough
    start = undefined
    offset.value = 0
    if (isFar) close()
  }

  /** Only while it is drawn: what opens and closes the sheet moves it by itself. */
  const style = computed(() =>
    offset.value ? { transform: `translateY(${offset.value}px)`, transition: 'none' } : undefined,
  )

  return { style, listeners: { touchstart, touchmove, touchend, touchcancel: touchend } }
}
