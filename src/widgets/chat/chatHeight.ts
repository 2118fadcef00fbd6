import { onScopeDispose, ref, watch } from 'vue'
import type { Ref } from 'vue'

/**
 * The height of the sheet while the user types: nine tenths of the screen, or all that a keyboard leaves of it.
 * `visible` is what can be seen now, `base` what could be seen as the sheet opened.
 */
export function fitHeight(visible: number, base: number): number {
  const isCovered = visible < base * 0.95
  return Math.max(Math.floor(isCovered ? visible : Math.min(Math.floor(base * 0.9), visible)), 240)
}

const innerHeight = () => window.innerHeight || document.documentElement.clientHeight
const visibleHeight = () => window.visualViewport?.height || document.documentElement.clientHeight || window.innerHeight

/**
 * Fits the sheet to the keyboard while its input has the focus. `height` is in px, undefined for the natural one.
 * `scrollToEnd` runs whenever the room for the messages has changed.
 */
export function useChatHeight(isOpen: () => boolean, scrollToEnd: () => void) {
  const height: Ref<number | undefined> = ref()
  /** The sheet reaches the upper edge of the screen. */
  const isWhole = ref(false)
  let base = 0
  let isFocused = false
  let timers: number[] = []

  function fit(): void {
    if (!isOpen() || !isFocused) return
    const visible = visibleHeight()
    height.value = fitHeight(visible, base || innerHeight() || visible)
    isWhole.value = height.value >= Math.floor(visible)
    scrollToEnd()
  }

  const onWindowResize = () => (isFocused ? fit() : scrollToEnd())
  const stopTimers = () => {
    timers.forEach((timer) => window.clearTimeout(timer))
    timers = []
  }
  const stopViewport = () => {
    window.visualViewport?.removeEventListener('resize', fit)
    window.visualViewport?.removeEventListener('scroll', fit)
  }

  function onFocus(): void {
    stopTimers()
    isFocused = true
    base ||= innerHeight()
    window.visualViewport?.addEventListener('resize', fit)
    window.visualViewport?.addEventListener('scroll', fit)
    // The keyboard takes its time to come up.
    timers = [100, 350].map((delay) => window.setTimeout(fit, delay))
  }

  function relax(): void {
    stopTimers()
    stopViewport()
    isFocused = false
    height.value = undefined
    isWhole.value = false
  }

  function onBlur(): void {
    stopTimers()
    // A tap on the send button or a chip takes the focus only for a moment.
    timers = [window.setTimeout(relax, 200)]
  }

  function stop(): void {
    relax()
    window.removeEventListener('resize', onWindowResize)
  }

  watch(
    isOpen,
    (open) => {
      stop()
      if (!open) return
      base = innerHeight()
      window.addEventListener('resize', onWindowResize)
      scrollToEnd()
    },
    { immediate: true },
  )
  onScopeDispose(stop)

  return { height, isWhole, onFocus, onBlur }
}
