import { onBeforeUpdate, onUpdated } from 'vue'
import type { Ref } from 'vue'

/**
 * Chromium gives an element that slides again the style that it had during an earlier slide: `inert`, if a question was open
 * then. The card took no tap any more, until something else changed its style.
 */
function styleAnew(element: HTMLElement): void {
  element.style.translate = '0 0'
  void element.offsetTop
  element.style.translate = ''
}

const slide = { duration: 280, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' }

/** While `isOn`, the elements of a list slide to their new places instead of jumping there. */
export function useSlide(list: Readonly<Ref<HTMLElement | null>>, isOn: () => boolean | undefined): void {
  const tops = new Map<HTMLElement, number>()
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)')
  const topOf = (element: Element) => element.getBoundingClientRect().top
  const isNear = (top: number) => top > -innerHeight && top < innerHeight * 2

  onBeforeUpdate(() => {
    tops.clear()
    if (!isOn() || isCalm.matches) return
    for (const element of (list.value?.children ?? []) as Iterable<HTMLElement>)
      if (element.clientHeight) tops.set(element, topOf(element))
  })
  onUpdated(() => {
    for (const [element, before] of tops) {
      const top = topOf(element)
      if (top === before || !element.clientHeight || !(isNear(top) || isNear(before))) continue
      const move = element.animate([{ transform: `translateY(${before - top}px)` }, { transform: 'none' }], slide)
      move.onfinish = () => styleAnew(element)
    }
    tops.clear()
  })
}
