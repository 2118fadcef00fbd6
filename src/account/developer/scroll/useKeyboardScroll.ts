import { getCurrentInstance, onBeforeUnmount, onMounted, useTemplateRef } from 'vue'

/** What a screen may want to know of it. */
export interface KeyboardScrollHooks {
  onKeyboardScrollInit?: () => void
  onKeyboardScrollDestroy?: () => void
  onInputFocus?: (input: HTMLElement) => void
  onInputBlur?: () => void
  onLayoutAdjust?: (layout: { keyboardHeight: number; scrollY: number }) => void
  onLayoutReset?: () => void
  onScroll?: (content: { scrollTop: number; scrollHeight: number; clientHeight: number }) => void
}

/** The keyboard has come up by then. */
const keyboardDelay = 400

/**
 * Keeps a screen with a fixed header and a scrolling content usable while the phone's keyboard is open: the header
 * stays in view, the focused field where it was, and dragging the content against its upper or lower end closes the
 * keyboard. The screen's parts are found by their template refs: `page` (else its root), an empty `prefix-placeholder`
 * before the header, `content`, and an empty `suffix-placeholder` after it.
 */
export function useKeyboardScroll(hooks: KeyboardScrollHooks = {}) {
  const instance = getCurrentInstance()
  const marked = useTemplateRef<HTMLElement>('page')
  const prefix = useTemplateRef<HTMLElement>('prefix-placeholder')
  const content = useTemplateRef<HTMLElement>('content')
  const suffix = useTemplateRef<HTMLElement>('suffix-placeholder')

  const keyboardScroll = {
    originalHeight: 0,
    /** measured once, and kept for as long as the screen is there */
    keyboardHeight: 0,
    currentInput: undefined as HTMLElement | undefined,
    /** a finger moves over the page */
    startMove: false,
    isKeyboardVisible: false,
  }
  let page: HTMLElement | undefined
  let timer: number | undefined

  function handleFocusin({ target }: FocusEvent): void {
    const input = target as HTMLElement
    keyboardScroll.currentInput = input
    keyboardScroll.isKeyboardVisible = true
    window.clearTimeout(timer)
    timer = window.setTimeout(adjustLayoutForKeyboard, keyboardDelay)
    window.addEventListener('scroll', handleWindowScroll)
    page?.addEventListener('touchmove', handleTouchmove, { passive: true })
    hooks.onInputFocus?.(input)
  }

  /** The web view has scrolled the whole page: the header moves down by as much, and the content scrolls by it. */
  function adjustLayoutForKeyboard(): void {
    if (!prefix.value || !suffix.value || !content.value) return
    const { scrollY } = window
    keyboardScroll.keyboardHeight ||=
      keyboardScroll.originalHeight - (window.visualViewport?.height ?? window.innerHeight)
    const { keyboardHeight } = keyboardScroll
    suffix.value.style.height = `${Math.max(0, keyboardHeight - scrollY)}px`
    prefix.value.style.height = `${scrollY}px`
    content.value.scrollTop += scrollY
    hooks.onLayoutAdjust?.({ keyboardHeight, scrollY })
  }

  function handleBlur(): void {
    window.clearTimeout(timer)
    Object.assign(keyboardScroll, { currentInput: undefined, isKeyboardVisible: false, startMove: false })
    for (const placeholder of [prefix.value, suffix.value]) if (placeholder) placeholder.style.height = '0px'
    hooks.onLayoutReset?.()
    stopFollowing()
    hooks.onInputBlur?.()
  }

  function handleWindowScroll(): void {
    if (!content.value) return
    const { scrollTop, scrollHeight, clientHeight } = content.value
    const isAtEdge = scrollTop === 0 || scrollTop + clientHeight >= scrollHeight
    if (isAtEdge && keyboardScroll.startMove) hideKeyboard()
    else hooks.onScroll?.({ scrollTop, scrollHeight, clientHeight })
  }

  function handleTouchmove(): void {
    keyboardScroll.startMove = true
    page?.addEventListener('touchend', handleTouchend, { once: true })
  }
  const handleTouchend = () => void (keyboardScroll.startMove = false)

  function stopFollowing(): void {
    window.removeEventListener('scroll', handleWindowScroll)
    page?.removeEventListener('touchmove', handleTouchmove)
  }

  const hideKeyboard = () => keyboardScroll.currentInput?.blur()

  onMounted(() => {
    page = marked.value ?? (instance?.proxy?.$el as HTMLElement | undefined)
    if (!page) return
    keyboardScroll.originalHeight = window.innerHeight
    page.addEventListener('focusin', handleFocusin)
    page.addEventListener('focusout', handleBlur)
    hooks.onKeyboardScrollInit?.()
  })
  onBeforeUnmount(() => {
    window.clearTimeout(timer)
    page?.removeEventListener('focusin', handleFocusin)
    page?.removeEventListener('focusout', handleBlur)
    stopFollowing()
    hooks.onKeyboardScrollDestroy?.()
  })

  return {
    hideKeyboard,
    isKeyboardOpen: () => keyboardScroll.isKeyboardVisible,
    getKeyboardHeight: () => keyboardScroll.keyboardHeight,
  }
}
