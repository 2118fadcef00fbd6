import { readonly, ref } from 'vue'
import { onOtherPerson } from '../state/enterAccount.ts'
import { sessionFlags } from '../state/storage.ts'
import type { Audience } from './steps.ts'

/**
 * The tour for newcomers. Its place is kept in `sessionFlags`: a screen that behaves otherwise meanwhile asks whether a
 * step is stored, or for whom the tour is. What only an open form can tell or do goes through `link.ts`.
 */
export const tourEvent = 'self-remind-guide'

/** by the purpose that was chosen in the welcome guide; any other is the user's own medicine */
const audiences: Partial<Record<string, Audience>> = { 1: 'member', 2: 'child', 3: 'case' }

const isStored = () => Boolean(sessionFlags.get('selfRemindGuideStep'))
const isRunning = ref(isStored())
window.addEventListener(tourEvent, () => (isRunning.value = isStored()))
const raise = () => void window.dispatchEvent(new Event(tourEvent))
// It was for the person before.
onOtherPerson(raise)

/** Whether there is anything to show: until then nothing of the tour is loaded. */
export const isTouring = readonly(isRunning)

/** Starts the tour. Screens do it once they are shown to somebody who has just chosen his purpose. */
export function startRemindGuideByKind(kind: string): void {
  sessionFlags.set('selfRemindGuideAudience', audiences[kind] ?? 'self')
  sessionFlags.set('selfRemindGuideStep', 'welcome')
  raise()
}
