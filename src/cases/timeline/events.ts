import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { unitText } from '@/domain/amountText.ts'
import { clockPart, secondNumber } from '@/domain/days.ts'
import { timeOfAdministrations } from '@/domain/doseSlots.ts'
import { editedTimes } from '@/domain/editedTimes.ts'
import { doseAt } from '@/domain/doseAt.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { display, SERVER_OFFSET_MIN } from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import { rangesOf } from '@/domain/metricRange.ts'
import { metricValueStatus } from '@/domain/metricVerdict.ts'
import type { MetricStatus } from '@/domain/metricVerdict.ts'
import { stoppedRemindId } from '../records/recordRules.ts'
import { clockOf, momentAt, momentIn, momentOfDate, reportTimeOf } from './eventTime.ts'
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
  /** "128mmHg", "1片", "3张" */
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
  /** a change of the prescription, which stands for itself */
  isStop?: boolean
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
        const judge = () => metricValueStatus(value, rangeOf(place, value.tagId))
        return [
          {
            ...moment,
            type: 'metric',
            title,
            value: `${value.fieldVal}${unit}`,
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

const medicineOf = ({ medicineList }: Pick<CaseDetail, 'medicineList'>, name: string) =>
  medicineList.find(({ medicineName }) => medicineName === name)?.id

export const recordEvents = (
  records: readonly CaseRecord[],
  detail: Pick<CaseDetail, 'medicineList' | 'caseName'>,
): TimelineEvent[] =>
  records.flatMap((record): TimelineEvent[] => {
    const moment = momentIn(record.recordTime || record.createTime)
    if (!moment) return []
    if (stoppedRemindId(record.caseContent))
      return [{ ...moment, type: 'med', title: '药方调整', note: '已停服', isStop: true }]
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

/**
 * Whether the doses of a reminder belong here: those filed under the case, and those of its medicines that its person takes.
 * The same medicine may be taken by somebody else in the family.
 */
export function isOfCase(remind: Remind, { id, caseUser, medicineList }: CaseDetail): boolean {
  if (sameId(remind.caseId, id)) return true
  return (
    sameId(remind.takeUser, caseUser) && medicineList.some(({ medicineName }) => medicineName === remind.medicineName)
  )
}

const parts = (text: unknown) =>
  String(text ?? '')
    .split(/[;；]/)
    .map((part) => part.trim())
const timesIn = (text: string | undefined) =>
  parts(text)
    .map((part) => part.slice(0, 5))
    .filter((part) => /^\d{1,2}:\d\d$/.test(part))

/**
 * When a clock-in of a day counts. Old ones may all have the first take time, or none: then the time at which it was
 * recorded tells them apart, or else their order.
 */
function timesOf(
  { clockTime, createTime }: RemindClock,
  place: number,
  planned: readonly string[],
  used: ReadonlySet<string>,
): readonly string[] {
  const times = timesIn(clockTime)
  const [given = ''] = times
  if (times.length > 1 || (given && !used.has(given))) return times
  const [recorded = ''] = timesIn(clockPart(createTime))
  return [given && recorded, planned[place], recorded].filter((time) => time && !used.has(time)).slice(0, 1) as string[]
}

/** The doses that were taken, at the times that their user has set, in whatever time zone the phone is. */
export const doseEvents = (reminds: readonly Remind[], detail: CaseDetail, tz?: TzAdapter | null): TimelineEvent[] =>
  reminds
    .filter((remind) => isOfCase(remind, detail))
    .flatMap((remind) => {
      const { medicineName, takeUser, unit, clockList } = remind
      const movedAt = (tz?.applyTime ?? 0) / 1000 + SERVER_OFFSET_MIN * 60
      const medicineId = medicineOf(detail, medicineName)
      const days = new Map<string, RemindClock[]>()
      for (const clock of clockList ?? []) {
        const day = (clock.clockDate || clock.createTime || '').slice(0, 10)
        days.set(day, [...(days.get(day) ?? []), clock])
      }
      return [...days].flatMap(([day, clocks]) => {
        // As it was then: times and amounts may have changed since.
        const take = getTakeTime(remind, day, { tz })
        const planned = take.untrimmed
        // On a day on which the plan was changed, what was due is found dose by dose. There are few, and it takes its time.
        const isChanged = clocks.some(({ clockTime }) => !planned.includes(clockTime)) || editedTimes(remind, day, tz)
        const slots = isChanged ? timeOfAdministrations({ ...remind, clockList: clocks }, day, take, { tz }) : []
        const used = new Set<string>()
        return clocks.sort(byRecording).flatMap((clock, order) =>
          timesOf(clock, order, planned, used).flatMap((time, place): TimelineEvent[] => {
            // What was taken before the times were moved goes by the old ones.
            const isMoved = tz?.on && !(secondNumber(clock.createTime) < movedAt)
            const moment = momentAt(day, isMoved ? display(tz, time, day, takeUser) : time)
            if (!moment || used.has(time)) return []
            used.add(time)
            const due =
              slots.find((slot) => slot.clock === clock)?.dose ?? doseAt(take.dose, Math.max(0, planned.indexOf(time)))
            const taken = clock.dose ? (parts(clock.dose)[place] ?? String(clock.dose)) : due
            const [amount] = /\d+(\.\d+)?/.exec(taken) ?? []
            return [
              {
                ...moment,
                type: 'med',
                title: medicineName,
                value: amount && `${amount}${unitText(unit) || '片'}`,
                medicineId,
              },
            ]
          }),
        )
      })
    })
const byRecording = (a: RemindClock, b: RemindClock) => (a.createTime ?? '').localeCompare(b.createTime ?? '')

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
