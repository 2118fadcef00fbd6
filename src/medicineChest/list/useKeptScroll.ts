import { nextTick, onActivated } from 'vue'
import type { Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'

/** A part of a kept-alive screen that scrolls by itself is where the user has left it. The frame does this for screens. */
export function useKeptScroll(part: Readonly<Ref<HTMLElement | null>>): void {
  let top = 0
  onBeforeRouteLeave(() => void (top = part.value?.scrollTop ?? 0))
  onActivated(async () => {
    await nextTick()
    if (part.value) part.value.scrollTop = top
  })
}
