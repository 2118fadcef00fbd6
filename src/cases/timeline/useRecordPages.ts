import { reactive, ref, shallowRef } from 'vue'
import type { CaseRecord } from '@/contract/case.ts'
import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'

const pageSize = 10

/** The process records of a case, the newest first, as far as somebody has looked back. */
export function useRecordPages(id: Id) {
  const records = shallowRef<readonly CaseRecord[]>([])
  const total = ref<number>()
  let page = 0
  let pages = 1
  let readings = 0
  let isReading = false

  /** False: it has failed. What is shown stays until the first page is there. */
  async function read(next: number): Promise<boolean> {
    const mine = ++readings
    isReading = true
    const answer = await $read('/case/record/list', { id, pageNum: next, pageSize }, { saysGone: true })
    if (mine !== readings) return true
    isReading = false
    if (!answer) return false
    ;[page, pages, total.value] = [next, answer.pages || 0, answer.total || 0]
    records.value = next === 1 ? answer.data : [...records.value, ...answer.data]
    return true
  }

  const reload = () => read(1)
  async function readMore(): Promise<void> {
    if (!isReading && page && page < pages) await read(page + 1)
  }

  return reactive({ records, total, reload, readMore })
}
