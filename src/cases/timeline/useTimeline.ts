import { computed, reactive, ref, shallowRef } from 'vue'
import type { CaseRecord, NoteForm } from '@/contract/case.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import { $read } from '@/shell/http.ts'
import { today } from '@/shell/now.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import { useNextVisit } from '../details/useNextVisit.ts'
import { useCase } from '../useCase.ts'
import { momentIn } from './eventTime.ts'
import { buildEvents, plainText } from './events.ts'

/** Clock-ins are shown of so many days. */
const clockDays = 180
const pageSize = 50

/** All that a case's timeline shows. Each part shows as soon as it is read, and stays when a later reading fails. */
export function useTimeline(caseId: string) {
  const record = useCase(caseId)
  const visit = useNextVisit(caseId)
  const reminds = shallowRef<readonly Remind[]>([])
  const paged = shallowRef<readonly CaseRecord[]>([])
  const page = ref(0)
  const pages = ref(1)
  const total = ref(0)
  /** saved here, and perhaps not filed by the backend yet */
  const pending = shallowRef<NoteForm>()

  const records = computed(() => {
    const known = new Map([...(record.data?.caseRecordList ?? []), ...paged.value].map((each) => [String(each.id), each]))
    const all = [...known.values()]
    return pending.value && !all.some(isPending) ? [...all, asRecord(pending.value)] : all
  })

  function isPending({ caseContent, recordTime, createTime }: CaseRecord): boolean {
    const { note, recordTime: savedFor } = pending.value!
    const minutes = (momentIn(recordTime || createTime)?.at ?? 0) - (momentIn(savedFor)?.at ?? 0)
    return Math.abs(minutes) <= 1 && plainText(caseContent).includes(plainText(note).slice(0, 12))
  }

  const asRecord = ({ note, photo, recordTime }: NoteForm): CaseRecord =>
    ({ id: 0, caseId, caseContent: note, recordPhoto: photo, recordTime, createTime: recordTime, createBy: '', noteId: '' })

  const events = computed(() =>
    record.data
      ? buildEvents({
          detail: record.data,
          records: records.value,
          reminds: reminds.value,
          visits: visit.visits,
          shownTime: (time, takeUser) => tzAdapterState.displayTakeTimeString(time, takeUser),
        })
      : [],
  )

  async function readClocks(): Promise<void> {
    const span = { clockBeginDate: addDays(today.value, -clockDays), clockEndDate: today.value }
    const read = await $read('/remind/getRemindClockList', span)
    if (read) reminds.value = read
  }

  let generation = 0
  let isPaging = false
  /** Older process records. */
  async function readMore(): Promise<void> {
    if (isPaging || page.value >= pages.value) return
    isPaging = true
    const own = generation
    const read = await $read('/case/record/list', { id: caseId, pageNum: page.value + 1, pageSize })
    isPaging = false
    if (!read || own !== generation) return
    page.value++
    pages.value = read.pages || 0
    total.value = read.total || 0
    paged.value = [...paged.value, ...read.data]
  }

  /** Everything anew, after a change too. */
  async function load(): Promise<void> {
    generation++
    page.value = 0
    pages.value = 1
    isPaging = false
    await Promise.all([
      record.read(),
      visit.read(),
      readClocks(),
      readMore().then(() => {
        // What was deleted meanwhile must not stay; older pages come back with the next look at them.
        if (page.value === 1) paged.value = paged.value.slice(-pageSize)
      }),
    ])
  }

  const recordCount = computed(() => total.value || records.value.length)
  return reactive({ record, visit, events, recordCount, pending, load, readMore })
}
export type Timeline = ReturnType<typeof useTimeline>
