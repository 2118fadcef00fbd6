import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'

/** Who looks at his phone again wants to see what has changed meanwhile. */
export function onSeenAgain(look: () => unknown): void {
  const lookIfSeen = () => void (document.hidden || look())
  document.addEventListener('visibilitychange', lookIfSeen)
  onBeforeUnmount(() => document.removeEventListener('visibilitychange', lookIfSeen))
}

const readers = new Set<() => unknown>()

/** A change was refused: somebody else has deleted what it was about, or shares it no longer. */
export const readAfterRefusal = (): void => readers.forEach((read) => read())

/**
 * For a screen that shows what others may change, delete or stop sharing: while it is on show, `read` runs when its user
 * looks at his phone again, and when he was refused a change for it.
 */
export function onOthersChange(read: () => unknown): void {
  let isShown = false
  const start = () => {
    isShown = true
    readers.add(read)
  }
  const stop = () => {
    isShown = false
    readers.delete(read)
  }
  onMounted(start)
  onActivated(start)
  onDeactivated(stop)
  onBeforeUnmount(stop)
  onSeenAgain(() => isShown && read())
}
