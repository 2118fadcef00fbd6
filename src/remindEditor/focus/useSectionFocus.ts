import { computed, nextTick, onActivated, onBeforeUnmount, provide, reactive, toRefs, watch } from 'vue'
import type { InjectionKey, Ref } from 'vue'
import { framePainted } from '@/shell/screen/framePainted.ts'
import type { Menus } from '../editor/useMenus.ts'
import { scrollPercent, sectionInFocus, visibleBand } from './sectionFocus.ts'
import type { Scroll } from './sectionFocus.ts'
import { steps } from './steps.ts'
import type { SectionId } from './steps.ts'

/** The id of the section in focus, for the sections. */
export const focusedSection: InjectionKey<Readonly<Ref<string>>> = Symbol('focusedSection')

const dragTime = 180

/** Web views before 2022 don't know the word, and throw. */
function isFocusVisible(element: Element): boolean {
  try {
    return element.matches(':focus-visible')
  } catch {
    return true
  }
}

const isTextField = (element: EventTarget | null): element is HTMLElement =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && !['checkbox', 'radio', 'button', 'file', 'range'].includes(element.type))

/**
 * Guides the user through the long form: one section at a time is in focus and the others are dimmed. The focus stays
 * with what he has tapped or typed in, whatever moves the page meanwhile, until he scrolls by himself.
 */
export function useSectionFocus(menus: Menus) {
  const state = reactive({
    /** "总览": every section is shown normally */
    looseMode: false,
    focusSectionId: 'sec-photo',
    progressPercent: 0,
    progressActiveIdx: 0,
    /** a save was refused: what is missing shows in red */
    progressNeedWarn: false,
  })
  const isFocusMode = computed(() => !state.looseMode && state.focusSectionId !== '')

  let content: HTMLElement | undefined
  let isTouching = false
  let isDragging = false
  let touchStartY = 0
  let dragEndTimer = 0
  /** The tour for newcomers has chosen the section: it stays until the tour moves on. */
  let isHeld = false
  function lightSection(id: string | undefined) {
    isHeld = id !== undefined
    const section = sections().find((each) => each.id === id)
    if (!section) return
    pinnedSectionId = ''
    menus.closePopop()
    focusSection(section)
  }

  const sections = () => [...(content?.querySelectorAll<HTMLElement>(':scope > section[id]') ?? [])]

  function scrollOf({ scrollTop, scrollHeight, clientHeight }: HTMLElement): Scroll {
    return { top: scrollTop, left: Math.max(0, scrollHeight - clientHeight - scrollTop) }
  }

  /** Closes the keyboard of a field that the user has left behind. */
  function blurInputOutside(section?: HTMLElement) {
    const field = document.activeElement
    if (isTextField(field) && content?.contains(field) && !section?.contains(field)) field.blur()
  }

  function focusSection(section: HTMLElement) {
    if (section.id === state.focusSectionId) return
    state.focusSectionId = section.id
    const step = steps.findIndex(({ id }) => id === section.id)
    if (step >= 0) state.progressActiveIdx = step
    blurInputOutside(section)
  }

  function focusByScroll(area: HTMLElement) {
    // The content has moved to make room for a list. Its section must not be dimmed while the user chooses.
    if (menus.openMenu.value) return
    const boxes = sections().map((section) => {
      const { top, bottom, height, width } = section.getBoundingClientRect()
      return { section, top, bottom, height, width }
    })
    const band = visibleBand(area.getBoundingClientRect(), window.innerHeight, window.visualViewport)
    const chosen = sectionInFocus(boxes, band, scrollOf(area))
    if (!chosen) return
    focusSection(chosen.section)
    // A quick finger may have passed the steps beside the sections that have none.
    if (chosen.section.id === 'sec-photo') state.progressActiveIdx = 0
    if (chosen.section.id === 'sec-notes') state.progressActiveIdx = steps.length - 1
  }

  function updateScrollProgress({ target }: Event) {
    if (!content || target !== content) return
    menus.closeByScroll()
    state.progressPercent = scrollPercent(scrollOf(content))
    if (isTouching || isDragging) markUserDrag()
    if (isDragging) focusByScroll(content)
  }

  function markUserDrag() {
    if (isHeld) return
    pinnedSectionId = ''
    isDragging = true
    window.clearTimeout(dragEndTimer)
    dragEndTimer = window.setTimeout(() => (isDragging = false), dragTime)
  }

  /** A tap on a dimmed section only brings it into focus: its controls take the next one. */
  function activateSectionByClick({ target }: Event) {
    pinnedSectionId = ''
    const section = sections().find((each) => each.contains(target as Node))
    if (section) focusSection(section)
  }

  /** Brings a section into view and into focus. */
  function showSection(id: SectionId) {
    pinnedSectionId = ''
    const section = sections().find((each) => each.id === id)
    if (!section) return
    focusSection(section)
    scrollTo(section, 'smooth')
  }

  function scrollTo(section: HTMLElement, behavior: ScrollBehavior) {
    if (!content) return
    const top = section.getBoundingClientRect().top - content.getBoundingClientRect().top + content.scrollTop - 8
    content.scrollTo({ top: Math.max(0, top), behavior })
  }

  /** The section that another screen has sent the user to, until he moves on by himself. */
  let pinnedSectionId = ''
  let pinTimer = 0

  /** Begins at a section. Without one that bears the id, all are dimmed until the first tap. */
  function focusEditSection(id: string) {
    if (!id) return
    pinnedSectionId = id
    // The form is whole a frame later.
    void framePainted().then(nextTick).then(applyPin)
    // Pictures that have come meanwhile have moved it along.
    pinTimer = window.setTimeout(applyPin, 320)
  }

  function applyPin() {
    if (!pinnedSectionId) return
    state.looseMode = false
    state.focusSectionId = pinnedSectionId
    const step = steps.findIndex(({ id }) => id === pinnedSectionId)
    if (step >= 0) state.progressActiveIdx = step
    const section = sections().find(({ id }) => id === pinnedSectionId)
    if (section) scrollTo(section, 'instant')
  }

  function touchStart(event: TouchEvent) {
    touchStartY = event.touches[0]?.clientY ?? 0
    isTouching = true
    isDragging = false
  }
  function touchMove(event: TouchEvent) {
    if (Math.abs((event.touches[0]?.clientY ?? 0) - touchStartY) > 8) markUserDrag()
  }
  const touchEnd = () => (isTouching = false)
  const mouseDown = () => (isTouching = true)

  /** A field is typed in, or keys or a screen reader have moved to a control. */
  function focusIn(event: FocusEvent) {
    const { target } = event
    const isReachedByKeys = !isTouching && isFocusVisible(target as Element)
    if (!isDragging && !isHeld && (isTextField(target) || isReachedByKeys)) activateSectionByClick(event)
  }

  const leaving = new AbortController()
  /** The element that holds the sections and scrolls. */
  function attach(area: HTMLElement) {
    content = area
    const { signal } = leaving
    const passive = { capture: true, passive: true, signal }
    const capture = { capture: true, signal }
    area.addEventListener('scroll', updateScrollProgress, passive)
    area.addEventListener('touchstart', touchStart, passive)
    area.addEventListener('touchmove', touchMove, passive)
    area.addEventListener('touchend', touchEnd, passive)
    area.addEventListener('touchcancel', touchEnd, passive)
    area.addEventListener('wheel', markUserDrag, passive)
    area.addEventListener('mousedown', mouseDown, capture)
    window.addEventListener('mouseup', touchEnd, capture)
    area.addEventListener('focusin', focusIn, capture)
    area.addEventListener('click', activateSectionByClick, capture)
  }
  onActivated(() => void (isTouching = isDragging = false))
  onBeforeUnmount(() => {
    leaving.abort()
    window.clearTimeout(dragEndTimer)
    window.clearTimeout(pinTimer)
  })

  watch(
    () => state.looseMode,
    (isLoose) => {
      if (!isLoose) return
      menus.closeByScroll()
      blurInputOutside()
    },
  )

  const refs = toRefs(state)
  provide(focusedSection, refs.focusSectionId)
  return { ...refs, isFocusMode, lightSection, attach, showSection, focusEditSection }
}
