import { ref, watch } from 'vue'
import type { Ref } from 'vue'

/** Whether a place has come into view, or almost: a long list fetches each picture only then. */
export function useSeen(place: () => Element | null): Readonly<Ref<boolean>> {
  const isSeen = ref(false)
  watch(place, (element, _before, onCleanup) => {
    if (!element || isSeen.value) return
    const observer = new IntersectionObserver(
      (entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return
        isSeen.value = true
        observer.disconnect()
      },
      { rootMargin: '50%' },
    )
    observer.observe(element)
    onCleanup(() => observer.disconnect())
  })
  return isSeen
}
