import { onBeforeUnmount } from 'vue'

/** Who looks at his phone again wants to see what has changed meanwhile. */
export function onSeenAgain(look: () => unknown): void {
  const lookIfSeen = () => void (document.hidden || look())
  document.addEventListener('visibilitychange', lookIfSeen)
  onBeforeUnmount(() => document.removeEventListener('visibilitychange', lookIfSeen))
}
