import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'

/** What runs only while a screen is on show, also one that is kept alive behind others. `start` may come twice in a row. */
export function whileShown(start: () => unknown, stop: () => unknown): void {
  onMounted(start)
  onActivated(start)
  onDeactivated(stop)
  onBeforeUnmount(stop)
}
