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

/**
 * What is on show may be old: a change was refused, since somebody else has deleted what it was about, or one is done whose
 * user had not waited for it.
 */
export const readShown = (): void => readers.forEach((read) => read())

/** `read` runs then, while its screen is on show. */
export const whenOld = (read: () => unknown): void =>
  whileShown(
    () => readers.add(read),
    () => readers.delete(read),
  )

/**
 * For a screen that shows what others may change, delete or stop sharing: while it is on show, `read` runs when its user
 * looks at his phone again after a while, and whenever it may be old.
 */
export function onOthersChange(read: () => unknown): void {
  whenOld(read)
  onSeenAgain((away) => readers.has(read) && away > shortAbsence && read())
}
