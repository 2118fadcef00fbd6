import type { RouteLocationNormalized } from 'vue-router'
import { router } from './router.ts'

/**
 * How the user has come to the screen on show, known before that is drawn. (A guard among a component's own options would
 * never be asked in the build: it leaves out what the framework needs for them.)
 */
export const arrival = {
  /** path of the screen before */
  from: '',
  /** he has gone deeper, and not back */
  isDeeper: false,
}

// The record's own meta: a screen may have changed its depth in its leave step.
const depth = ({ matched }: RouteLocationNormalized) => matched[0]?.meta.index ?? 0

// This loads with the first screen that asks, before the last guards of its own navigation.
router.beforeResolve((to, from) => {
  if (to.path === from.path) return
  arrival.from = from.path
  arrival.isDeeper = depth(from) < depth(to)
})
