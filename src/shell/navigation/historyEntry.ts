import { nextTick } from 'vue'

/**
 * One more step in the history while something lies over the screen (a full-screen sheet, a photo), so that the
 * phone's Back key closes that and not the screen. Import this before the router is made: its listener must be first.
 */
interface Overlay {
  /** place of its screen in the history, as the router counts */
  position: number
  onBack: () => void
}

/** In the order in which they were opened. */
const open = new Map<string, Overlay>()
let count = 0
let comingStep: Promise<void> | undefined

/**
 * `onBack` runs when the user goes back. The returned function takes the step out again, for everything else that
 * closes the overlay; it does nothing after `onBack` or a second time. `mark` follows the screen's address meanwhile.
 */
export function addHistoryEntry(name: string, onBack: () => void, mark = ''): () => void {
  const id = `${name}-${Date.now()}-${++count}`
  let isWanted = true
  const add = () => {
    if (!isWanted) return
    history.pushState({ ...history.state, overlay: id }, '', location.href + mark)
    open.set(id, { position: history.state.position, onBack })
  }
  // A step that is still on its way out would take this one with it.
  if (comingStep) void historySettled().then(add)
  else add()
  return () => {
    isWanted = false
    if (open.delete(id) && history.state?.overlay === id) stepBack()
  }
}

/**
 * Resolves when no step is on its way. The browser takes a step later than it is asked to: a screen opened in between
 * would be the one that it leaves.
 */
export async function historySettled(): Promise<void> {
  // A sheet reports its result first and takes its step out right after that, or as soon as it is told to close.
  await Promise.resolve()
  await nextTick()
  for (let seen; seen !== comingStep;) await (seen = comingStep)
}

function stepBack(): void {
  expectStep()
  history.back()
}

/** A step was asked for, here or by the router. */
export function expectStep(): void {
  const mine = new Promise<void>((resolve) => {
    window.addEventListener('popstate', () => resolve(), { once: true })
    window.setTimeout(resolve, 500)
  }).then(() => {
    if (comingStep === mine) comingStep = undefined
  })
  comingStep = mine
}

function showScreenAddress(): void {
  const { state } = history
  if (state?.current) history.replaceState(state, '', `#${state.current}`)
}

// The page was loaded anew while something lay over the screen.
if (history.state?.overlay) showScreenAddress()

window.addEventListener('popstate', () => {
  const { overlay: here, position = 0 } = history.state ?? {}
  if (here && !open.has(here)) {
    // What stood here is closed: no place to stay.
    showScreenAddress()
    stepBack()
    return
  }
  const ids = [...open.keys()]
  const above = here ? ids.slice(ids.indexOf(here) + 1) : ids
  for (const id of above.reverse()) {
    const overlay = open.get(id)!
    if (overlay.position < position) continue
    open.delete(id)
    overlay.onBack()
  }
})
