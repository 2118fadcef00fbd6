import { ref } from 'vue'
import { localStore } from '@/shell/storage.ts'

const mostKept = 20

/** The words that the user has looked for, newest first, each once. */
export function useSearchHistory() {
  const searchRecord = ref<string[]>([])

  /** At each showing, the oldest go. */
  function read(): void {
    const stored: unknown = localStore.readJson('medicineHistoryRecord')
    searchRecord.value = Array.isArray(stored) ? stored.map(String).slice(0, mostKept) : []
    if (searchRecord.value.length) localStore.writeJson('medicineHistoryRecord', searchRecord.value)
  }

  function add(term: string): void {
    if (searchRecord.value.includes(term)) return
    searchRecord.value = [term, ...searchRecord.value]
    localStore.writeJson('medicineHistoryRecord', searchRecord.value)
  }

  function deleteHistorRecord(): void {
    searchRecord.value = []
    localStore.remove('medicineHistoryRecord')
  }

  return { searchRecord, read, add, deleteHistorRecord }
}
