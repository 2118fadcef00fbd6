import { ref } from 'vue'
import { localStore } from '@/shell/state/storage.ts'

const mostKept = 20

/** The words that the user has looked for on one screen, newest first, each once. */
export function useSearchHistory(key: 'medicineHistoryRecord' | 'historyRecord') {
  const searchRecord = ref<string[]>([])

  /** At each showing, the oldest go. */
  function read(): void {
    const stored: unknown = localStore.readJson(key)
    searchRecord.value = Array.isArray(stored) ? stored.map(String).slice(0, mostKept) : []
    if (searchRecord.value.length) localStore.writeJson(key, searchRecord.value)
  }

  function add(term: string): void {
    if (searchRecord.value.includes(term)) return
    searchRecord.value = [term, ...searchRecord.value]
    localStore.writeJson(key, searchRecord.value)
  }

  function deleteHistorRecord(): void {
    searchRecord.value = []
    localStore.remove(key)
  }

  return { searchRecord, read, add, deleteHistorRecord }
}
