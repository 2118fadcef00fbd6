import { computed, nextTick, onActivated, onBeforeUnmount, onMounted, provide, reactive, ref, toRefs, watch } from 'vue'
import type { InjectionKey, Ref } from 'vue'
import { sessionFlags } from '@/shell/storage.ts'
import type { Menus } from '../editor/useMenus.ts'
import { currentStep, scrollPercent, sectionInFocus, visibleBand } from './sectionFocus.ts'
import type { Scroll } from './sectionFocus.ts'

/** The steps of the progress indicator and their sections. */
export const steps = [
  { label: '图标', id: 'sec-icon' },
  { label: '药名', id: 'sec-basic' },
  { label: '用量', id: 'sec-meds' },
  { label: '提醒', id: 'sec-remind' },
  { label: '周期', id: 'sec-period' },
] as const

/** The id of the section in focus, for the sections. */
export const focusedSection: InjectionKey<Readonly<Ref<string>>> = Symbol('focusedSection')

const dragTime = 180
const leaveTime = 120
const guidedSteps = ['name', 'dose', 'remind', 'end', 'childUser', 'childAdd', 'childName', 'childSave']

const isTextField = (element: EventTarget | null): element is HTMLElement =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && !['checkbox', 'radio', 'button', 'file', 'range'].includes(element.type))

/**
 * Guides the user through the long form: one section at a time is in focus and the others are dimmed, by how far the
 * content is scrolled, by taps, and by the field that has the keyboard.
 */
export function useSectionFocus(content: Readonly<Ref<HTMLElement | null>>, menus: Menus) {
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

  /** a text field has the focus, or keys move it through the form: that scrolls the page, not the user */
  let keyboardLock = false
  let isTouching = false
  let isDragging = false
  let touchStartY = 0
  let dragEndTimer = 0
  let leaveTimer = 0
  /** The tour for newcomers has chosen the section: it stays until the tour moves on. */
  const guideHoldFocus = ref(false)
  function guideHolding(): boolean {
    guideHoldFocus.value &&= guidedSteps.includes(sessionFlags.get('selfRemindGuideStep') ?? '')
    return guideHoldFocus.value
  }

  const sections = () => [...(content.value?.querySelectorAll<HTMLElement>(':scope > section[id]') ?? [])]
  const sectionOf = (id: string) => sections().find((section) => section.id === id)

  function scrollOf({ scrollTop, scrollHeight, clientHeight }: HTMLElement): Scroll {
    return { top: scrollTop, left: Math.max(0, scrollHeight - clientHeight - scrollTop) }
  }

  /** Closes the keyboard of a field that the user has left behind. */
  function blurInputOutside(section?: HTMLElement) {
    const field = document.activeElement
    if (isTextField(field) && content.value?.contains(field) && !section?.contains(field)) field.blur()
  }

  function focusSection(section: HTMLElement) {
    if (section.id === state.focusSectionId) return
    state.focusSectionId = section.id
    blurInputOutside(section)
  }

  function applySectionFocus() {
    const area = content.value
    if (!area?.isConnected || guideHolding() || (keyboardLock && !isDragging)) return
    // The content has moved to make room for a list. Its section must not be dimmed while the user chooses.
    if (menus.openMenu.value) return
    const boxes = sections().map((section) => {
      const { top, bottom, height, width } = section.getBoundingClientRect()
      return { section, top, bottom, height, width }
    })
    const band = visibleBand(area.getBoundingClientRect(), window.innerHeight, window.visualViewport)
    const chosen = sectionInFocus(boxes, band, scrollOf(area))
    if (chosen) focusSection(chosen.section)
  }

  function updateScrollProgress({ target }: Event) {
    const area = content.value
    if (!area || target !== area) return
    menus.closeByScroll()
    const scroll = scrollOf(area)
    const boxes = new Map(sections().map((section) => [section.id, section.getBoundingClientRect()]))
    const tops = steps.map(({ id }) => boxes.get(id)?.top)
    state.progressPercent = scrollPercent(scroll)
    state.progressActiveIdx = currentStep(tops, boxes.get('sec-notes'), scroll, window.innerHeight)
    if (isTouching || isDragging) markUserDrag()
    applySectionFocus()
  }

  function markUserDrag() {
    if (guideHolding()) return
    isDragging = true
    keyboardLock = false
    window.clearTimeout(dragEndTimer)
    dragEndTimer = window.setTimeout(() => (isDragging = false), dragTime)
  }

  /** A tap on a dimmed section only brings it into focus: its controls take the next one. */
  const activateSectionByClick = ({ target }: Event) => activateSection(target)

  function activateSection(target: EventTarget | null) {
    if (!isFocusMode.value) return
    const section = sections().find((each) => each.contains(target as Node))
    if (!section || section.id === state.focusSectionId) return
    focusSection(section)
    const step = steps.findIndex(({ id }) => id === section.id)
    if (step >= 0) state.progressActiveIdx = step
  }

  function scrollToSection(index: number) {
    const area = content.value
    const section = sectionOf(steps[index]!.id)
    state.progressActiveIdx = index
    if (!area || !section) return
    const top = section.getBoundingClientRect().top - area.getBoundingClientRect().top + area.scrollTop - 8
    area.scrollTo({ top: Math.max(0, top), behavior: 'smooth' })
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

  /** The focus was not put there by a finger: keys move it, or a screen reader. */
  const isReachedByKeys = (element: Element | null) =>
    !isTouching && content.value!.contains(element) && element!.matches(':focus-visible')

  function focusIn({ target }: FocusEvent) {
    if (isDragging || !(isTextField(target) || isReachedByKeys(target as Element))) return
    keyboardLock = true
    if (!guideHolding()) activateSection(target)
  }
  function focusOut() {
    window.clearTimeout(leaveTimer)
    leaveTimer = window.setTimeout(() => {
      if (isTextField(document.activeElement) || isReachedByKeys(document.activeElement)) return
      keyboardLock = false
      applySectionFocus()
    }, leaveTime)
  }

  const leaving = new AbortController()
  onMounted(() => {
    const area = content.value
    if (!area) return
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
    area.addEventListener('focusout', focusOut, capture)
    void nextTick(applySectionFocus)
  })
  onActivated(() => {
    keyboardLock = isTouching = isDragging = false
    guideHolding()
  })
  onBeforeUnmount(() => {
    leaving.abort()
    window.clearTimeout(dragEndTimer)
    window.clearTimeout(leaveTimer)
  })

  watch(
    () => state.looseMode,
    (isLoose) => {
      if (!isLoose) return void nextTick(applySectionFocus)
      menus.closeByScroll()
      blurInputOutside()
    },
  )

  const refs = toRefs(state)
  provide(focusedSection, refs.focusSectionId)
  return { ...refs, isFocusMode, guideHoldFocus, activateSectionByClick, scrollToSection }
}
export type SectionFocus = ReturnType<typeof useSectionFocus>
