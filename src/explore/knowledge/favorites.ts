import { onBeforeUnmount } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import type { KnowledgeItem } from '@/contract/explore.ts'
import { $post } from '@/shell/backend/http.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { isSameEntry, keyOf } from './entries.ts'
import type { EntryKey } from './entries.ts'

/** The user's favourites among the entries of the knowledge base, kept by the backend. */

type Change = EntryKey & Required<Pick<KnowledgeItem, 'favoriteStatus'>>

const followers = new Set<(change: Change) => void>()

/** Every list that shows whether an entry is a favourite hears what became of it, also while it is hidden. */
export function useFavoriteChanges(take: (change: Change) => void): void {
  followers.add(take)
  onBeforeUnmount(() => followers.delete(take))
}

export const withFavorite = (list: readonly KnowledgeItem[], change: Change): KnowledgeItem[] =>
  list.map((entry) => (isSameEntry(entry, change) ? { ...entry, favoriteStatus: change.favoriteStatus } : entry))

const underWay = new Set<string>()

/** Adds an entry to the favourites, or takes it off them. True once that is stored; of a failure the user is told. */
export async function storeFavorite({ id, type }: EntryKey, isWanted: boolean): Promise<boolean> {
  const key = keyOf({ id, type })
  if (underWay.has(key)) return false
  underWay.add(key)
  const response = await $post(isWanted ? '/explore/addFavorite' : '/explore/cancelFavorite', {}, { id, type }).catch(
    () => undefined,
  )
  underWay.delete(key)
  if (!isSuccess(response?.data)) {
    if (response) tellRefusal(response.data)
    return false
  }
  for (const follower of followers) follower({ id, type, favoriteStatus: isWanted ? 1 : 0 })
  tellScreens('knowledge')
  return true
}

/** For a reply that neither succeeded nor was told of already. */
export const tellRefusal = ({ msg }: Reply<unknown>): void => ToastError(msg || '没有成功，请稍后重试')
