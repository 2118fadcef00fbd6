import { ref } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { router } from '../navigation/router.ts'

type Slide = 'slide-left' | 'slide-right' | ''

/** A deeper screen comes in from the right, a screen left upwards goes out there; equal depths change at once. */
export function slideBetween(to?: number, from?: number): Slide {
  if (to === undefined || from === undefined || to === from) return ''
  return to > from ? 'slide-left' : 'slide-right'
}

// The record's own meta: a screen may have changed its depth in its leave step.
const depth = (route: RouteLocationNormalized) => route.matched[0]?.meta.index

/** The slide between two screens, and the scroll position of those that stay alive. */
export function useSlides() {
  const transitionName = ref<Slide>('')
  router.afterEach((to, from, failure) => {
    if (!failure) transitionName.value = slideBetween(depth(to), depth(from))
  })

  // A screen that is taken out of the page forgets how far it was scrolled.
  const positions = new WeakMap<Element, number>()
  const keepPosition = (screen: Element) => void positions.set(screen, screen.scrollTop)
  const restorePosition = (screen: Element) => {
    // Setting it costs a layout: a new screen is at its top already.
    const position = positions.get(screen)
    if (position) screen.scrollTop = position
  }

  return { transitionName, keepPosition, restorePosition }
}
