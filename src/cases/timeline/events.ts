import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import type { Remind } from '@/contract/remind.ts'
import { rangesOf } from '@/domain/metricRange.ts'
import { metricValueStatus } from '@/domain/metricVerdict.ts'
import type { MetricStatus } from '@/domain/metricVerdict.ts'
import { isPlan } from '@/domain/plans.ts'
import { sceneName } from '@/domain/readings.ts'
import { stoppedRemindId } from '../records/recordRules.ts'
import { clockOf, momentIn, momentOfDate, reportTimeOf } from './eventTime.ts'
import type { Moment } from './eventTime.ts'

/**
 * Everything that happened in a case, as dated events, by where they come from. A case of some years has thousands: what
 * only those in view need is worked out when they are drawn.
 */

export const eventTypes = ['metric', 'med', 'note', 'photo', 'recheck'] as const
export type EventType = (typeof eventTypes)[number]

export interface TimelineEvent extends Moment {
  type: EventType
  title: string
  /** "128mmHg", "7.6mmol/L · 餐后2小时", "1片", "3张" */
  value?: string
  /** body text */
  note?: string
  /** only the day is known */
  noClock?: boolean
  /** how good a reading is */
  judge?: () => MetricStatus
  flagId?: Id
  qualitativeId?: Id
  medicineId?: Id
  /** a change of the prescription, or a word about it: it stands for itself */
  isStop?: boolean
  /** it is about the timeline: nothing happened on its day */
  isHint?: boolean
  /** what a note event shows, and its text */
  record?: CaseRecord
  text?: () => string
  /** picture keys of a photo event */
  pids?: string[]
}

/** "08:00", or nothing. */
export const hmOf = (event: TimelineEvent): string => (event.noClock ? '' : clockOf(event))

/** What an event tells below its title. */
export const bodyOf = ({ value, note, text }: TimelineEvent): string => value || note || text?.() || ''

/**
 * Oldest first; what happened in one minute stays in the order of the sources. A dose that a record tells of is not shown
 * again for its clock-in.
 */
export function eventsInOrder({
  metrics,
  told,
  doses,
  photos,
  visits,
}: Record<'metrics' | 'told' | 'doses' | 'photos' | 'visits', readonly TimelineEvent[]>): TimelineEvent[] {
  const toldDoses = new Set(told.filter(({ type }) => type === 'med').map(({ title, at }) => `${title} ${at}`))
  const others = toldDoses.size ? doses.filter(({ title, at }) => !toldDoses.has(`${title} ${at}`)) : doses
  return [...metrics, ...told, ...others, ...photos, ...visits].sort((a, b) => a.at - b.at)
}

export const metricEvents = ({ flagList }: Pick<CaseDetail, 'flagList'>): TimelineEvent[] =>
  flagList.filter(Boolean).flatMap(({ id, qualitativeId, qualitative, target }) => {
    const rangeOf = rangesOf({ target, qualitative })
    const { name = '', fieldList = [] } = qualitative ?? {}
    return fieldList.flatMap((field, place) => {
      const title = field.fieldName && field.fieldName !== name ? field.fieldName : name || '指标记录'
      const unit = (field.unit ?? '').trim()
      return (field.fieldValList ?? []).flatMap((value): TimelineEvent[] => {
        const moment = momentIn(value.valCreateTime || value.createTime)
        if (!moment) return []
        const scene = sceneName(qualitative, value)
        const judge = () => metricValueStatus(value, rangeOf(place, value.tagId))
        return [
          {
            ...moment,
            type: 'metric',
            title,
            value: `${value.fieldVal}${unit}${scene && ` · ${scene}`}`,
            judge,
            flagId: id,
            qualitativeId: qualitativeId || qualitative?.id,
          },
        ]
      })
    })
  })

/** The text of a record without its mentions, chosen or typed: they say where it is filed, not what happened. */
export function plainText(html: string, caseName = ''): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const mention of body.querySelectorAll('.mention, [data-denotation-char]')) mention.remove()
  // Words of two lines must not run together.
  for (const end of body.querySelectorAll('p, li, br, td')) end.after(' ')
  return (body.textContent ?? '')
    .replaceAll(caseName && `#${caseName}`, '')
    .replace(/\s+/g, ' ')
    .trim()
}

/** Doses that older versions wrote into the text of a record. */
function doseIn(html: string): { title: string; value: string } | undefined {
  if (html.includes('【用药】')) {
    const [, title = '', value = ''] =
      /【用药】\s*(.+?)[｜|](\d+(?:\.\d+)?\s*(?:片|粒|毫升|袋))/.exec(plainText(html)) ?? []
    if (title) return { title, value: value.replace(/\s/g, '') }
  }
  if (!html.includes('data-course-med')) return undefined
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const named = body.querySelector<HTMLElement>('[data-course-med]:not([data-course-med=""])')
  return named
    ? {
        title: named.dataset.courseMed!,
        value: body.querySelector<HTMLElement>('[data-course-dose]')?.dataset.courseDose ?? '',
      }
    : undefined
}

export const medicineOf = ({ medicineList }: Pick<CaseDetail, 'medicineList'>, name: string) =>
  medicineList.find(({ medicineName }) => medicineName === name)?.id

/**
 * What the end of a plan reads. The same medicine may go on: by the next stage of its course, or since the plan was
 * restarted.
 */
function stopText(remindId: string, reminds: readonly Remind[], today: string): string {
  const stopped = reminds.find(({ id }) => sameId(id, remindId))
  if (!stopped?.medicineName) return '已停服'
  const goesOn = reminds.some(
    (remind) =>
      remind.medicineName === stopped.medicineName &&
      sameId(remind.takeUser, stopped.takeUser) &&
      isPlan(remind, today),
  )
  return `${stopped.medicineName} 已停服${goesOn ? '，现仍有用药计划' : ''}`
}

/** `reminds`: those of the user. Which one was ended, a record tells by its id alone. */
export const recordEvents = (
  records: readonly CaseRecord[],
  detail: Pick<CaseDetail, 'medicineList' | 'caseName'>,
  reminds: readonly Remind[],
  today: string,
): TimelineEvent[] =>
  records.flatMap((record): TimelineEvent[] => {
    const moment = momentIn(record.recordTime || record.createTime)
    if (!moment) return []
    const stopped = stoppedRemindId(record.caseContent)
    if (stopped)
      return [{ ...moment, type: 'med', title: '药方调整', note: stopText(stopped, reminds, today), isStop: true }]
    const dose = doseIn(record.caseContent)
    return [
      dose
        ? { ...moment, ...dose, type: 'med', medicineId: medicineOf(detail, dose.title) }
        : {
            ...moment,
            type: 'note',
            title: '记录过程',
            record,
            text: () => plainText(record.caseContent, detail.caseName),
          },
    ]
  })

const numberedName = /^照片\d+$/
const uploadTime = /(\d{13})\.(png|mp4|jpe?g)/i
/** Photos that were stored within a minute of each other belong together. */
const together = 60_000

export function photoEvents({
  casePhoto,
  casePhotoName,
}: Pick<CaseDetail, 'casePhoto' | 'casePhotoName'>): TimelineEvent[] {
  const names = (casePhotoName ?? '').split(';')
  const photos = (casePhoto ?? '').split(';').flatMap((pid, place) => {
    const [, stored] = uploadTime.exec(pid) ?? []
    const given = names[place] ?? ''
    const name = numberedName.test(given) ? '' : given
    return stored ? [{ pid, name, storedAt: Number(stored), dated: name ? reportTimeOf(name) : undefined }] : []
  })
  const single = photos.flatMap(({ pid, name, dated }): TimelineEvent[] =>
    dated
      ? [
          {
            day: dated.day,
            at: dated.at,
            type: 'photo',
            title: '检查单',
            note: name,
            pids: [pid],
            noClock: !dated.hasTime,
          },
        ]
      : [],
  )
  const groups: (typeof photos)[] = []
  for (const photo of photos.filter(({ dated }) => !dated).sort((a, b) => a.storedAt - b.storedAt)) {
    const group = groups.at(-1)
    if (group && photo.storedAt - group.at(-1)!.storedAt <= together) group.push(photo)
    else groups.push([photo])
  }
  return [
    ...single,
    ...groups.map((group): TimelineEvent => {
      const isOne = group.length === 1
      const moment = momentOfDate(new Date(group[0]!.storedAt))
      return {
        ...moment,
        type: 'photo',
        title: '检查单',
        value: isOne ? '' : `${group.length}张`,
        note: isOne ? group[0]!.name : '',
        pids: group.map(({ pid }) => pid),
      }
    }),
  ]
}

export const visitEvents = (visits: readonly Consultation[]): TimelineEvent[] =>
  visits.flatMap(({ consultationTime, content, department, hospitalName }): TimelineEvent[] => {
    const moment = momentIn(consultationTime)
    return moment
      ? [
          {
            ...moment,
            type: 'recheck',
            title: '复诊安排',
            note: [content, department, hospitalName].filter(Boolean).join(' · '),
          },
        ]
      : []
  })
