import { computed, ref, shallowRef, watch } from 'vue'
import type { Medicine } from '@/contract/medicine.ts'
import { $read } from '@/shell/backend/http.ts'
import { eachOnce } from '@/widgets/medicine/useChests.ts'

/** Long enough for the next letter. */
const pause = 300

/** The search by name. Among all medicines the backend looks; the other tabs are looked through here. */
export function useSearch(searchesAll: () => boolean) {
  const inputName = ref('')
  const filterName = ref('')
  const answer = shallowRef<{ text: string; medicines: readonly Medicine[] | undefined }>()

  let timer = 0
  watch(inputName, (text) => {
    window.clearTimeout(timer)
    if (text) timer = window.setTimeout(() => (filterName.value = text), pause)
    else filterName.value = ''
  })

  async function ask(): Promise<void> {
    const text = filterName.value
    if (!text || !searchesAll()) return
    const reply = await $read('/medicine/searchByNameDistinct', { drugName: text, page: 1, external: false })
    if (text !== filterName.value) return
    answer.value = { text, medicines: reply && eachOnce(reply.searchList) }
  }
  watch([filterName, searchesAll], ask)

  /** What is stored shows at once, before the backend is asked again. */
  function change(by: (list: Medicine[]) => Medicine[]): void {
    const { text, medicines } = answer.value ?? {}
    if (text !== undefined && medicines) answer.value = { text, medicines: by([...medicines]) }
  }

  const isWaiting = computed(() => searchesAll() && answer.value?.text !== filterName.value)
  /** undefined as well where the backend has given no answer: then the medicines at hand have to do */
  const found = computed(() => (searchesAll() && !isWaiting.value ? answer.value?.medicines : undefined))

  return { inputName, filterName, isWaiting, found, ask, change }
}
export type Search = ReturnType<typeof useSearch>
