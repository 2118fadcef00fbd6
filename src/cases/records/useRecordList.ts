import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { CaseRecord } from '@/contract/case.ts'
import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { monthsBack } from '../monthsBack.ts'

/** Chips, and how many months each reaches back. */
export const timeRanges = {
  all: { label: '全部', months: 0 },
  month: { label: '近1月', months: 1 },
  '3month': { label: '近3月', months: 3 },
  '6month': { label: '近6月', months: 6 },
  year: { label: '近1年', months: 12 },
} as const
type Range = keyof typeof timeRanges

const pageSize = 10
const searchPause = 300

/** The process records of a case, searched and page by page. What is shown stays until the next answer is there. */
export function useRecordList(id: Id) {
  const keyWord = ref('')
  const activeRange = ref<Range>('all')
  const records = shallowRef<readonly CaseRecord[]>()
  const total = ref(0)
  const pages = ref(0)
  const pageNum = ref(0)
  const hasFailed = ref(false)
  const isLoading = ref(false)
  let readings = 0

  async function read(page: number): Promise<void> {
    const mine = ++readings
    isLoading.value = true
    const { months } = timeRanges[activeRange.value]
    const answer = await $read('/case/record/list', {
      id,
      pageNum: page,
      pageSize,
      ...(keyWord.value && { keyWord: keyWord.value }),
      ...(months && { startTime: monthsBack(today.value, months), endTime: today.value }),
    })
    if (mine !== readings) return
    isLoading.value = false
    hasFailed.value = !answer
    if (!answer) return
    const before = page === 1 ? [] : (records.value ?? [])
    const known = new Set(before.map((record) => record.id))
    records.value = [...before, ...answer.data.filter((record) => !known.has(record.id))]
    total.value = answer.total
    pages.value = answer.pages
    pageNum.value = page
  }

  const reload = (): Promise<void> => read(1)

  /** Counted by what is shown: after a deletion the next record has moved up into a page that was read before. */
  async function loadMore(): Promise<void> {
    if (!isLoading.value && records.value) await read(Math.floor(records.value.length / pageSize) + 1)
  }

  /** After a change that leaves its place in the list as it is. */
  const change = (id: Id, fields: Partial<CaseRecord>): void =>
    void (records.value = records.value?.map((one) => (one.id === id ? { ...one, ...fields } : one)))

  const remove = ({ id: gone }: Pick<CaseRecord, 'id'>): void =>
    void (records.value = records.value?.filter((other) => other.id !== gone))

  let timer = 0
  watch(keyWord, () => {
    window.clearTimeout(timer)
    timer = window.setTimeout(reload, searchPause)
  })
  watch(activeRange, reload)

  const hasMore = computed(() => pageNum.value > 0 && pageNum.value < pages.value)
  return reactive({
    keyWord,
    activeRange,
    records,
    total,
    hasFailed,
    isLoading,
    hasMore,
    reload,
    loadMore,
    change,
    remove,
  })
}
