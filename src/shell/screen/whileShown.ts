import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'

/** What runs only while a screen is on show, also one that is kept alive behind others. `start` may come twice in a row. */
export function whileShown(start: () => unknown, stop: () => unknown): void {
  onMounted(start)
  onActivated(start)
  onDeactivated(stop)
  onBeforeUnmount(stop)
}

/** Whether the screen of this component is on show. Who has left it meanwhile must not be led on from where he is now. */
export function useShown(): () => boolean {
  let isShown = true
  whileShown(
    () => (isShown = true),
    () => (isShown = false),
  )
  return () => isShown
}
