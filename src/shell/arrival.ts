import type { NavigationGuard } from 'vue-router'

/**
 * The screen from which the user has come, known before the next one is shown:
 *
 *     defineOptions({ name: 'editReminder', beforeRouteEnter: noteArrival })
 */
export const arrival = { from: '' }

export const noteArrival: NavigationGuard = (_to, from) => {
  arrival.from = from.path
}
