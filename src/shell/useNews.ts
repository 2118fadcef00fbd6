import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'
import { newsReaders } from './tellScreens.ts'
import type { News } from './tellScreens.ts'

/**
 * For a list beside a form: `read` runs with every change that is told while the list is on show. Whoever leaves a form
 * before its answer comes finds there what he has saved all the same.
 *
 *     useNews('cases', visits.read)
 */
export function useNews(news: News, read: () => unknown): void {
  const reader = { news, read }
  const start = () => newsReaders.add(reader)
  const stop = () => newsReaders.delete(reader)
  onMounted(start)
  onActivated(start)
  onDeactivated(stop)
  onBeforeUnmount(stop)
}
