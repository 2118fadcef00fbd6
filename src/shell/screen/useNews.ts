import { newsReaders } from '../state/tellScreens.ts'
import type { News } from '../state/tellScreens.ts'
import { whileShown } from './whileShown.ts'

/**
 * For a list beside a form: `read` runs with every change that is told while the list is on show. Whoever leaves a form
 * before its answer comes finds there what he has saved all the same.
 *
 *     useNews('cases', visits.read)
 */
export function useNews(news: News, read: () => unknown): void {
  const reader = { news, read }
  whileShown(
    () => newsReaders.add(reader),
    () => newsReaders.delete(reader),
  )
}
