import { computed, onScopeDispose, ref, toValue, watch } from 'vue'
import type { ComputedRef, MaybeRefOrGetter, Ref } from 'vue'

/**
 * The part of the page that can be seen, for sheets and boxes that must stay above the on-screen keyboard:
 * how many pixels the keyboard covers, and how high the rest is. Followed only while `active`. Where the shell shrinks
 * the page itself, the keyboard covers nothing.
 */
export function useVisibleArea(active: MaybeRefOrGetter<boolean> = true): Ref<{ keyboard: number; height: number }> {
  // Whoever asks for the height makes the browser lay out the page at once: a sheet that is closed doesn't.
  const whole = () => ({
    keyboard: 0,
    get height() {
      return window.innerHeight
    },
  })
  const area = ref<{ keyboard: number; height: number }>(whole())
  const view = window.visualViewport
  const measure = () => {
    if (!view) return
    // A page that the user has zoomed shows a smaller part of itself too, and on iOS `innerHeight` is that part's.
    const isZoomed = view.scale >= 1.01
    const page = isZoomed ? document.documentElement.clientHeight : window.innerHeight
    const isMerelyZoomed = isZoomed && page - view.height * view.scale <= 80
    const { height, offsetTop } = isMerelyZoomed ? { height: page, offsetTop: 0 } : view
    const covered = Math.round(page - height - offsetTop)
    area.value = { keyboard: covered > 80 ? covered : 0, height: Math.round(height) }
  }
  const stop = () => {
    view?.removeEventListener('resize', measure)
    view?.removeEventListener('scroll', measure)
    area.value = whole()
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
  return area
}

/** How many pixels of the page the on-screen keyboard covers. */
export function useKeyboardHeight(active?: MaybeRefOrGetter<boolean>): ComputedRef<number> {
  const area = useVisibleArea(active)
  return computed(() => area.value.keyboard)
}
