import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import type { NativeIds } from '@/domain/heldEntries.ts'
import { $post, mayHaveArrived } from '../backend/http.ts'
import type { PostResponse } from '../backend/http.ts'

/** "unknown": the request may have arrived, but was not answered. */
export type Saved = 'stored' | 'refused' | 'unknown'

/** What a record is to keep, joined as it joins its lists. A field is missing where the stored ids hold. */
export type IdsToStore = Partial<NativeIds> & { id?: Id }

/**
 * What a request says about saving: `save: ([ids]) => savedBy($post('/drink/updateDrink', { ...drink, ...ids }))`. An ordinary
 * refusal is the caller's to tell: `tell` gets the backend's words.
 */
export async function savedBy(
  request: Promise<PostResponse<unknown> | undefined>,
  tell?: (refusal?: string) => void,
): Promise<Saved> {
  try {
    const reply = (await request)?.data
    if (reply && !isSuccess(reply)) tell?.(reply.msg)
    return isSuccess(reply) ? 'stored' : 'refused'
  } catch (error) {
    return mayHaveArrived(error) ? 'unknown' : 'refused'
  }
}

/** Stores the native ids of reminders, and nothing else of them. */
export async function storeIds(records: IdsToStore[]): Promise<Saved> {
  const known = records.flatMap(({ id, ...ids }) =>
    id !== undefined && Object.keys(ids).length ? [{ id, ...ids }] : [],
  )
  return known.length ? savedBy($post('/remind/updateRemindWay', known)) : 'stored'
}

/** Those of water: the whole record is written. */
export function storeWater(drink: Drink, ids: IdsToStore): Promise<Saved> {
  const { clockList: _cups, ...settings } = drink as Drink & { clockList?: unknown }
  return savedBy($post('/drink/updateDrink', { ...settings, ...ids, id: drink.id }))
}
