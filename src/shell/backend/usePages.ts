import { computed, reactive, ref, shallowRef } from 'vue'

export interface Page<Item> {
  items: Item[]
  /** of the whole list, where the backend knows it */
  total?: number
}

/**
 * A list that comes page by page. `request` resolves undefined after a failure, of which the user knows; `more` then asks
 * for the same page again. An empty page is the last.
 *
 *     const rooms = usePages((page) => readRooms(page, type.value))
 *     <ListEnd :pages="rooms" />          // widgets/small: loads the next one when it comes into view
 *     watch(type, rooms.restart)
 */
export function usePages<Item>(request: (page: number) => Promise<Page<Item> | undefined>) {
  const items = shallowRef<Item[]>([])
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const isEnd = ref(false)
  let next = 1
  /** the list that is being read: an answer for another one comes too late */
  let list = 0

  async function more(): Promise<void> {
    if (isLoading.value || isEnd.value) return
    const mine = list
    isLoading.value = true
    const page = await request(next).catch(() => undefined)
    if (mine !== list) return
    isLoading.value = false
    hasFailed.value = !page
    if (!page) return
    next++
    items.value = next === 2 ? page.items : [...items.value, ...page.items]
    isEnd.value = !page.items.length || (page.total ? items.value.length >= page.total : false)
  }

  /** Reads the first page anew. Until it is there, `isKept` leaves what is shown. */
  function restart({ isKept = false } = {}): Promise<void> {
    list++
    next = 1
    if (!isKept) items.value = []
    isLoading.value = hasFailed.value = isEnd.value = false
    return more()
  }

  /** Nothing is there, and that is known. */
  const isEmpty = computed(() => isEnd.value && !items.value.length)
  return reactive({ items, isLoading, hasFailed, isEnd, isEmpty, more, restart })
}
export type Pages = Omit<ReturnType<typeof usePages>, 'items'> & { items: readonly unknown[] }
