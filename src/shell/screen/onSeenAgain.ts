import { onBeforeUnmount } from 'vue'
import { whileShown } from './whileShown.ts'

/** Away for longer than this, a user may find what somebody else has changed meanwhile. Choosing a photo takes less. */
export const shortAbsence = 60_000

/** Who looks at his phone again wants to see what has changed meanwhile: he was `away` for so many ms. */
export function onSeenAgain(look: (away: number) => unknown): void {
  let hiddenAt = 0
  const follow = () => {
    if (document.hidden) hiddenAt = Date.now()
    else void look(Date.now() - hiddenAt)
  }
  document.addEventListener('visibilitychange', follow)
  onBeforeUnmount(() => document.removeEventListener('visibilitychange', follow))
}

const readers = new Set<() => unknown>()

/** A change was refused: somebody else has deleted what it was about, or shares it no longer. */
export const readAfterRefusal = (): void => readers.forEach((read) => read())

/**
 * For a screen that shows what others may change, delete or stop sharing: while it is on show, `read` runs when its user
 * looks at his phone again after a while, and when he was refused a change for it.
 */
export function onOthersChange(read: () => unknown): void {
  whileShown(
    () => readers.add(read),
    () => readers.delete(read),
  )
  onSeenAgain((away) => readers.has(read) && away > shortAbsence && read())
}
