import { computed } from 'vue'
import type { ComputedRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { metricValueStatus } from '@/domain/metricVerdict.ts'
import type { StatusKey } from '@/domain/metricVerdict.ts'
import { stoppedRemindId } from '../records/recordRules.ts'
import { clockOf, momentAt, momentIn, momentOfDate, reportTimeOf } from './eventTime.ts'
import type { Moment } from './eventTime.ts'

/** Everything that happened in a case, as one list of dated events. */

export const eventTypes = ['metric', 'med', 'note', 'photo', 'recheck'] as const
export type EventType = (typeof eventTypes)[number]

export interface TimelineEvent extends Moment {
  type: EventType
  title: string
  /** "128mmHg", "1片", "3张" */
  value?: string
  /** body text */
  note?: string
  /** "08:00"; empty when only the day is known */
  hm: string
  status?: StatusKey
  badge?: string
  flagId?: Id
  qualitativeId?: Id
  medicineId?: Id
  /** a change of the prescription, which stands for itself */
  isStop?: boolean
  /** what a note event shows */
  record?: CaseRecord
  /** picture keys of a photo event */
  pids?: string[]
}

type Draft = Omit<TimelineEvent, 'hm'> & { hm?: string }

export interface EventSources {
  /** until it is read there are no events */
  detail: CaseDetail | undefined
  /** process records, each once */
  records: readonly CaseRecord[]
  /** reminders with their latest clock-ins */
  reminds: readonly Remind[]
  visits: readonly Consultation[]
  /** a stored take time as its user set it, in whatever time zone the phone is */
  shownTime: (time: string, takeUser: Id) => string
}

/**
 * Oldest first; what happened in one minute stays in the order of the sources. Of reactive sources only the one that
 * changes is gone through again.
 */
export function useEvents(sources: EventSources): ComputedRef<TimelineEvent[]> {
  const eventsOf = (draftsOf: (detail: CaseDetail) => Draft[]) =>
    computed(() => (sources.detail ? draftsOf(sources.detail) : []).map((draft) => ({ ...draft, hm: draft.hm ?? clockOf(draft) })))
  const metrics = eventsOf(metricEvents)
  const told = eventsOf((detail) => sources.records.flatMap((record) => recordEvent(record, detail) ?? []))
  const doses = eventsOf((detail) =>
    sources.reminds.filter((remind) => isOfCase(remind, detail)).flatMap((remind) => doseEvents(remind, detail, sources.shownTime)),
  )
  const photos = eventsOf(photoEvents)
  const visits = eventsOf(() => sources.visits.flatMap((visit) => visitEvent(visit) ?? []))
  return computed(() => {
    // A dose that a record tells of is not shown again for its clock-in.
    const isTold = new Set(told.value.filter(({ type }) => type === 'med').map(({ title, at }) => `${title} ${at}`))
    const others = doses.value.filter(({ title, at }) => !isTold.has(`${title} ${at}`))
    return [...metrics.value, ...told.value, ...others, ...photos.value, ...visits.value].sort((a, b) => a.at - b.at)
  })
}

function metricEvents({ flagList }: CaseDetail): Draft[] {
  return flagList.filter(Boolean).flatMap(({ id, qualitativeId, qualitative, target }) => {
    const ranges = String(target ?? '').split('/')
    const { name = '', fieldList = [] } = qualitative ?? {}
    return fieldList.flatMap((field, place) =>
      (field.fieldValList ?? []).flatMap((value): Draft[] => {
        const moment = momentIn(value.valCreateTime || value.createTime)
        if (!moment) return []
        const { statusText, statusKey, arrow } = metricValueStatus(field, ranges[place], value)
        const title = field.fieldName && field.fieldName !== name ? field.fieldName : name || '指标记录'
        return [
          {
            ...moment,
            type: 'metric',
            title,
            value: `${value.fieldVal}${(field.unit ?? '').trim()}`,
            status: statusKey,
            badge: [statusText, arrow].filter(Boolean).join(' '),
            flagId: id,
            qualitativeId: qualitativeId || qualitative?.id,
          },
        ]
      }),
    )
  })
}

/** The text of a record without its mentions: they say where it is filed, not what happened. */
export function plainText(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const mention of body.querySelectorAll('.mention, [data-denotation-char]')) mention.remove()
  // Words of two lines must not run together.
  for (const end of body.querySelectorAll('p, li, br, td')) end.after(' ')
  return (body.textContent ?? '').replace(/\s+/g, ' ').trim()
}

/** Doses that older versions wrote into the text of a record. */
function doseIn(html: string, text: string): { title: string; value: string } | undefined {
  const [, title = '', value = ''] = /【用药】\s*(.+?)[｜|](\d+(?:\.\d+)?\s*(?:片|粒|毫升|袋))/.exec(text) ?? []
  if (title) return { title, value: value.replace(/\s/g, '') }
  if (!html.includes('data-course-med')) return undefined
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const named = body.querySelector<HTMLElement>('[data-course-med]:not([data-course-med=""])')
  return named ? { title: named.dataset.courseMed!, value: body.querySelector<HTMLElement>('[data-course-dose]')?.dataset.courseDose ?? '' } : undefined
}

const medicineOf = ({ medicineList }: CaseDetail, name: string) => medicineList.find(({ medicineName }) => medicineName === name)?.id

function recordEvent(record: CaseRecord, detail: CaseDetail): Draft | undefined {
  const moment = momentIn(record.recordTime || record.createTime)
  if (!moment) return undefined
  if (stoppedRemindId(record.caseContent)) return { ...moment, type: 'med', title: '药方调整', note: '已停服', isStop: true }
  const note = plainText(record.caseContent)
  const dose = doseIn(record.caseContent, note)
  if (dose) return { ...moment, ...dose, type: 'med', medicineId: medicineOf(detail, dose.title) }
  return { ...moment, type: 'note', title: '记录过程', note, record }
}

/**
 * Whether the doses of a reminder belong here: those filed under the case, and those of its medicines that its person takes.
 * The same medicine may be taken by somebody else in the family.
 */
export function isOfCase(remind: Remind, { id, caseUser, medicineList }: CaseDetail): boolean {
  if (sameId(remind.caseId, id)) return true
  return sameId(remind.takeUser, caseUser) && medicineList.some(({ medicineName }) => medicineName === remind.medicineName)
}

const amountIn = (dose: string | undefined) => /\d+(\.\d+)?/.exec(dose ?? '')?.[0] ?? ''
const parts = (text: unknown) => String(text ?? '').split(/[;；]/).map((part) => part.trim())

function doseEvents(remind: Remind, detail: CaseDetail, shownTime: EventSources['shownTime']): Draft[] {
  const { medicineName, takeUser, unit } = remind
  const medicineId = medicineOf(detail, medicineName)
  const planned = parts(remind.dose)
  const times = parts(remind.takeTime)
  const seen = new Set<string>()
  const event = (clock: RemindClock, time: string, place: number): Draft[] => {
    const key = `${clock.clockDate} ${time}`
    const moment = momentAt(clock.clockDate || clock.createTime, shownTime(time, takeUser))
    if (!moment || seen.has(key)) return []
    seen.add(key)
    const plan = planned[times.indexOf(time)] ?? planned[0]
    const amount = amountIn(clock.dose ? (parts(clock.dose)[place] ?? String(clock.dose)) : plan)
    return [{ ...moment, type: 'med', title: medicineName, value: amount && `${amount}${unit || '片'}`, medicineId }]
  }
  return (remind.clockList ?? []).flatMap((clock) =>
    parts(clock.clockTime).flatMap((time, place) => event(clock, time.slice(0, 5), place)),
  )
}

const numberedName = /^照片\d+$/
const uploadTime = /(\d{13})\.(png|mp4|jpe?g)/i
/** Photos that were stored within a minute of each other belong together. */
const together = 60_000

function photoEvents({ casePhoto, casePhotoName }: CaseDetail): Draft[] {
  const names = (casePhotoName ?? '').split(';')
  const photos = (casePhoto ?? '').split(';').flatMap((pid, place) => {
    const [, stored] = uploadTime.exec(pid) ?? []
    const given = names[place] ?? ''
    const name = numberedName.test(given) ? '' : given
    return stored ? [{ pid, name, storedAt: Number(stored), dated: name ? reportTimeOf(name) : undefined }] : []
  })
  const single = photos.flatMap(({ pid, name, dated }): Draft[] =>
    dated ? [{ day: dated.day, at: dated.at, type: 'photo', title: '检查单', note: name, pids: [pid], ...(!dated.hasTime && { hm: '' }) }] : [],
  )
  const groups: (typeof photos)[] = []
  for (const photo of photos.filter(({ dated }) => !dated).sort((a, b) => a.storedAt - b.storedAt)) {
    const group = groups.at(-1)
    if (group && photo.storedAt - group.at(-1)!.storedAt <= together) group.push(photo)
    else groups.push([photo])
  }
  return [
    ...single,
    ...groups.map((group): Draft => {
      const isOne = group.length === 1
      const moment = momentOfDate(new Date(group[0]!.storedAt))
      return { ...moment, type: 'photo', title: '检查单', value: isOne ? '' : `${group.length}张`, note: isOne ? group[0]!.name : '', pids: group.map(({ pid }) => pid) }
    }),
  ]
}

function visitEvent({ consultationTime, content, department, hospitalName }: Consultation): Draft | undefined {
  const moment = momentIn(consultationTime)
  return moment && { ...moment, type: 'recheck', title: '复诊安排', note: [content, department, hospitalName].filter(Boolean).join(' · ') }
}
