import { nextTick, onScopeDispose, watch } from 'vue'
import type { Ref } from 'vue'

/**
 * Scrolls a list to its end, and keeps it there while its content still grows: answers get their final height only
 * when they are converted. Whoever has scrolled back is left alone.
 */
export function useListEnd(list: Ref<HTMLElement | undefined>, content: Ref<HTMLElement | undefined>) {
  /** height of the list as it was last scrolled to its end */
  let reached = 0

  async function scrollToEnd(): Promise<void> {
    await nextTick()
    if (!list.value) return
    reached = list.value.scrollHeight
    list.value.scrollTop = reached
  }

  const observer = new ResizeObserver(() => {
    const { scrollTop = 0, clientHeight = 0 } = list.value ?? {}
    if (scrollTop + clientHeight >= reached - 2) void scrollToEnd()
  })
  watch(content, (element, before) => {
    if (before) observer.unobserve(before)
    if (element) observer.observe(element)
  })
  onScopeDispose(() => observer.disconnect())

  return scrollToEnd
}
