import { localStore } from './storage.ts'

/**
 * By this one screen tells others, which may be kept alive behind it, that what they show has changed:
 *
 *     tellScreens('reminders', 'chest')              // after a change
 *     if (isTold('reminders')) await readReminders() // when the other screen is shown; a second question says no
 *
 * A screen that then can't read its records tells itself again, so that the next showing tries anew. One that is on show
 * while something changes hears of it through `useNews`.
 */

const flags = {
  /** doses and reminders: the home screen */
  reminders: 'isReminder',
  /** medicines, chests and their categories: the medicine chest */
  chest: 'isVirtual',
  /** cases and re-visits: the case list */
  cases: 'isRecord',
  /** favourites: the lists of the knowledge screens */
  knowledge: 'findRefresh',
} as const

export type News = keyof typeof flags

export const newsReaders = new Set<{ news: News; read: () => unknown }>()

export function tellScreens(...news: News[]): void {
  for (const one of news) localStore.set(flags[one], 'true')
  for (const reader of newsReaders) if (news.includes(reader.news)) reader.read()
}

/** The screen itself could not read: it tries again when it is shown next, and not at once. */
export const remindScreen = (news: News): void => localStore.set(flags[news], 'true')

/** Whether something has changed since this was last asked. */
export function isTold(news: News): boolean {
  const told = localStore.get(flags[news]) === 'true'
  if (told) localStore.set(flags[news], 'false')
  return told
}

/** The other main screens open the medicine chest on its first tab, with everything read anew. */
export function resetChest(): void {
  if (localStore.get('medicineIndex') === '0') return
  localStore.set('medicineIndex', '0')
  tellScreens('chest')
}
