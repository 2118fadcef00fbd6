import { reactive, ref, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { isNotThere } from './http.ts'

/** Why there is nothing to show. "gone": somebody has deleted it, or shares it no longer. */
export type Failure = boolean | 'gone'

/**
 * What a screen has read of the backend, and reads again whenever it is shown:
 *
 *     const chests = useReading(() => $get('/medicine/getMedicineChestList'))
 *     await chests.read()                         // false: it has failed, and `data` is what it was
 *     chests.change((list) => list.filter(...))   // after a change that is stored
 *
 * Of several answers the newest request's counts, and none that was on its way while something changed. What the account
 * has no more is not shown any longer.
 */
export function useReading<Data>(request: () => Promise<Reply<Data>>, onRefused?: (reply: Reply<Data>) => void) {
  const data = shallowRef<Data>()
  const hasFailed = ref<Failure>(false)
  /** The newest answer is on its way: until then an empty list says nothing. */
  const isReading = ref(false)
  let requests = 0
  let changes = 0

  async function read(): Promise<boolean> {
    const mine = ++requests
    isReading.value = true
    const before = changes
    let isGone = false
    const reply = await request().catch((error) => void (isGone = isNotThere(error)))
    if (mine !== requests) return !hasFailed.value
    if (before !== changes) return read()
    isReading.value = false
    hasFailed.value = isGone ? 'gone' : !isSuccess(reply)
    if (isSuccess(reply)) data.value = reply.data
    else if (isGone) data.value = undefined
    else if (reply) onRefused?.(reply)
    return !hasFailed.value
  }

  function change(by: (data: Data) => Data): void {
    changes++
    if (data.value !== undefined) data.value = by(data.value)
  }

  /** For another person: neither what was read nor what is on its way is his. */
  function forget(): void {
    requests++
    data.value = undefined
    hasFailed.value = isReading.value = false
  }

  return reactive({ data, hasFailed, isReading, read, change, forget })
}
