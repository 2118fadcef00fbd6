import { onScopeDispose, ref, toValue, watch } from 'vue'
import type { MaybeRefOrGetter, Ref } from 'vue'

/**
 * How many pixels of the page the on-screen keyboard covers, for sheets and boxes that must stay above it.
 * Followed only while `active`. Where the shell shrinks the page itself, it stays 0.
 */
export function useKeyboardHeight(active: MaybeRefOrGetter<boolean> = true): Ref<number> {
  const height = ref(0)
  const view = window.visualViewport
  const measure = () => {
    // A page that the user has zoomed shows a smaller part of itself too.
    const covered = view && view.scale < 1.01 ? window.innerHeight - view.height - view.offsetTop : 0
    height.value = covered > 80 ? Math.round(covered) : 0
  }
  const stop = () => {
    view?.removeEventListener('resize', measure)
    view?.removeEventListener('scroll', measure)
    height.value = 0
  }
  watch(
    () => toValue(active),
    (on) => {
      stop()
      if (!on || !view) return
      measure()
      view.addEventListener('resize', measure)
      view.addEventListener('scroll', measure)
    },
    { immediate: true },
  )
  onScopeDispose(stop)
  return height
}
