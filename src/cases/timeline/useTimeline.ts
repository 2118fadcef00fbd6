import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import type { CaseDetail, CaseRecord, NoteForm } from '@/contract/case.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import { $read } from '@/shell/backend/http.ts'
import { breathe } from '@/shell/screen/breathe.ts'
import { today } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { useNextVisit } from '../details/useNextVisit.ts'
import { useCase } from '../useCase.ts'
import { doseEvents, firstDoses } from './doseEvents.ts'
import { momentIn } from './eventTime.ts'
import { eventsInOrder, metricEvents, photoEvents, plainText, recordEvents, visitEvents } from './events.ts'
import type { TimelineEvent } from './events.ts'
import { useRecordPages } from './useRecordPages.ts'

/** Clock-ins are shown of so many days. */
const clockDays = 180
/** Answers that come within so many ms are drawn together: on a slow phone each drawing takes a good part of a second. */
const together = 100

/** All that a case's timeline shows. Each part shows as soon as it is read, and stays when a later reading fails. */
export function useTimeline(caseId: string) {
  const record = useCase(caseId)
  const visit = useNextVisit(caseId)
  const pages = useRecordPages(caseId)
  const reminds = shallowRef<readonly Remind[]>([])
  /** `failed`: a part could not be read, and what is missing must not be taken for nothing. */
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  const stored = computed(() => {
    const keyOf = ({ id, recordTime, createTime, caseContent }: CaseRecord) =>
      String(id || `${recordTime || createTime}|${caseContent.slice(0, 48)}`)
    return [
      ...new Map(
        [...(record.data?.caseRecordList ?? []), ...pages.records].map((each) => [keyOf(each), each]),
      ).values(),
    ]
  })

  /** Saved here, and perhaps not filed by the backend yet. */
  const pending = shallowRef<NoteForm>()
  watch(stored, (all) => {
    if (pending.value && all.some(isPending)) pending.value = undefined
  })
  function isPending({ caseContent, recordTime, createTime }: CaseRecord): boolean {
    const { note, recordTime: savedFor } = pending.value!
    const [at, wanted] = [momentIn(recordTime || createTime)?.at, momentIn(savedFor)?.at]
    return !(Math.abs(at! - wanted!) > 1) && plainText(caseContent).includes(plainText(note).slice(0, 12))
  }
  const asRecord = ({ note, photo, recordTime }: NoteForm): CaseRecord => ({
    id: 0,
    caseId,
    caseContent: note,
    recordPhoto: photo,
    recordTime,
    createTime: recordTime,
    createBy: '',
    noteId: '',
  })
  const records = computed(() => (pending.value ? [...stored.value, asRecord(pending.value)] : stored.value))

  // By source: what changes in one makes only its own events anew.
  const ofCase = <Part>(make: (detail: CaseDetail) => Part[]) => computed(() => (record.data ? make(record.data) : []))
  const metrics = ofCase(metricEvents)
  const photos = ofCase(photoEvents)
  const told = ofCase((detail) => recordEvents(records.value, detail, reminds.value, today.value))
  const doses = ofCase((detail) => [
    ...firstDoses(reminds.value, detail, addDays(today.value, -clockDays)),
    ...doseEvents(reminds.value, detail, tzAdapterState.getState()),
  ])
  const visits = computed(() => visitEvents(visit.visits))
  const built = computed(() =>
    eventsInOrder({
      metrics: metrics.value,
      photos: photos.value,
      told: told.value,
      doses: doses.value,
      visits: visits.value,
    }),
  )

  const events = shallowRef<readonly TimelineEvent[]>([])
  let timer: number | undefined
  /** Source by source: with all the events of some years at once a slow phone would take no touch. */
  async function show(): Promise<void> {
    window.clearTimeout(timer)
    timer = undefined
    for (const source of [metrics, photos, told, doses, visits, built]) {
      await breathe()
      void source.value
    }
    await breathe()
    events.value = built.value
  }
  watch([() => record.data, records, reminds, () => visit.visits], () => (timer ??= window.setTimeout(show, together)))
  onScopeDispose(() => window.clearTimeout(timer))

  async function readClocks(): Promise<boolean> {
    const span = { clockBeginDate: addDays(today.value, -clockDays), clockEndDate: today.value }
    const read = await $read('/remind/getRemindClockList', span)
    if (read) reminds.value = read
    return Boolean(read)
  }

  let loads = 0
  /** Everything anew, after a change too. */
  async function load(): Promise<void> {
    const mine = ++loads
    if (state.value === 'failed') state.value = 'loading'
    const parts = await Promise.all([record.read(), visit.read(), readClocks(), pages.reload()])
    if (mine !== loads) return
    await show()
    if (mine === loads) state.value = parts.every(Boolean) ? 'ready' : 'failed'
  }

  const recordCount = computed(() => pages.total ?? stored.value.length)
  return reactive({ record, visit, state, events, recordCount, pending, load, readMore: pages.readMore })
}
