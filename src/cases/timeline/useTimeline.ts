import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import type { CaseRecord, NoteForm } from '@/contract/case.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import { $read } from '@/shell/http.ts'
import { today } from '@/shell/now.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import { useNextVisit } from '../details/useNextVisit.ts'
import { useCase } from '../useCase.ts'
import { momentIn } from './eventTime.ts'
import { plainText, useEvents } from './events.ts'
import type { TimelineEvent } from './events.ts'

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
  /** whether everything is read: a timeline without events may have none, or lack them */
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  const stored = computed(() => {
    const known = new Map([...(record.data?.caseRecordList ?? []), ...paged.value].map((each) => [String(each.id), each]))
    return [...known.values()]
  })
  const records = computed(() => (pending.value && !stored.value.some(isPending) ? [...stored.value, asRecord(pending.value)] : stored.value))

  function isPending({ caseContent, recordTime, createTime }: CaseRecord): boolean {
    const { note, recordTime: savedFor } = pending.value!
    const minutes = (momentIn(recordTime || createTime)?.at ?? 0) - (momentIn(savedFor)?.at ?? 0)
    return Math.abs(minutes) <= 1 && plainText(caseContent).includes(plainText(note).slice(0, 12))
  }

  const asRecord = ({ note, photo, recordTime }: NoteForm): CaseRecord =>
    ({ id: 0, caseId, caseContent: note, recordPhoto: photo, recordTime, createTime: recordTime, createBy: '', noteId: '' })

  const built = useEvents({
    get detail() {
      return record.data
    },
    get records() {
      return records.value
    },
    get reminds() {
      return reminds.value
    },
    get visits() {
      return visit.visits
    },
    shownTime: (time, takeUser) => tzAdapterState.displayTakeTimeString(time, takeUser),
  })
  const events = shallowRef<readonly TimelineEvent[]>([])
  let timer: number | undefined
  function show(): void {
    window.clearTimeout(timer)
    timer = undefined
    events.value = built.value
  }
  // Answers that come together are drawn together: on a slow phone each drawing takes a good part of a second.
  watch([() => record.data, records, reminds, () => visit.visits], () => (timer ??= window.setTimeout(show, 30)))
  onScopeDispose(() => window.clearTimeout(timer))

  async function readClocks(): Promise<boolean> {
    const span = { clockBeginDate: addDays(today.value, -clockDays), clockEndDate: today.value }
    const read = await $read('/remind/getRemindClockList', span)
    if (read) reminds.value = read
    return Boolean(read)
  }

  let generation = 0
  let isPaging = false
  /** Older process records. False: they could not be read. */
  async function readMore(): Promise<boolean> {
    if (isPaging || page.value >= pages.value) return true
    isPaging = true
    const own = generation
    const read = await $read('/case/record/list', { id: caseId, pageNum: page.value + 1, pageSize })
    if (own !== generation) return true
    isPaging = false
    if (!read) return false
    // With the first page all begins anew: what was deleted meanwhile must not stay.
    paged.value = page.value ? [...paged.value, ...read.data] : read.data
    page.value++
    pages.value = read.pages || 0
    total.value = read.total || 0
    return true
  }

  /** Everything anew, after a change too. */
  async function load(): Promise<void> {
    const own = ++generation
    page.value = 0
    pages.value = 1
    isPaging = false
    if (state.value === 'failed') state.value = 'loading'
    const parts = await Promise.all([record.read(), visit.read(), readClocks(), readMore()])
    if (own !== generation) return
    state.value = parts.every(Boolean) ? 'ready' : 'failed'
    // Changed later, it must not come back as it was written.
    if (pending.value && stored.value.some(isPending)) pending.value = undefined
    show()
  }

  const recordCount = computed(() => total.value || records.value.length)
  return reactive({ record, visit, events, state, recordCount, pending, load, readMore })
}
export type Timeline = ReturnType<typeof useTimeline>
