import { isYes } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { CourseBody, RemindBody, TreatmentCourse } from '@/contract/remind.ts'
import { addDays, dayOf, monthDayLabel, secondNumber } from '@/domain/days.ts'
import { isLongTerm } from '@/domain/remindTerms.ts'
import { stageDay } from '@/domain/treatmentStage.ts'
import type { TreatmentStageRow } from '@/domain/treatmentStage.ts'
import type { CourseDraft } from '@/domain/courseDraft.ts'
import { dayCount } from '../form/period.ts'

/** What the pages of a treatment course work out from its stages. */

export type Span = Pick<RemindBody, 'remindTime' | 'remindTimeEnd' | 'remindTimeTime' | 'remindTimeEndTime'>
type CourseSpan = Required<Span>

const startOf = ({ remindTime, remindTimeTime }: Span) => secondNumber(`${remindTime} ${remindTimeTime || '00:00:00'}`)
const endOf = ({ remindTime, remindTimeEnd, remindTimeEndTime }: Span) =>
  secondNumber(`${remindTimeEnd || remindTime} ${remindTimeEndTime || '23:59:59'}`)

/** The first of the spans for which no other one has more of it. What can't be read is passed over. */
const most = (spans: Span[], measure: (span: Span) => number): Span | undefined =>
  spans
    .filter((span) => !Number.isNaN(measure(span)))
    .reduce<Span | undefined>((best, span) => (best && measure(best) >= measure(span) ? best : span), undefined)

/** From the earliest start to the latest end. Without any stage the course begins on its day and has no end. */
export function spanOf(spans: Span[], baseDate: string): CourseSpan {
  const first = most(spans, (span) => -startOf(span))
  const last = most(spans, endOf)
  return {
    remindTime: first?.remindTime ?? baseDate,
    remindTimeEnd: last?.remindTimeEnd || last?.remindTime || first?.remindTime || '',
    remindTimeTime: first?.remindTimeTime || '00:00',
    remindTimeEndTime: last?.remindTimeEndTime || '23:59',
  }
}

/** The record of a course. `parentId`: the stored one; `stages`: what is to be added to it. */
export function buildCourseParentParams(
  { name, takeUser, baseDate }: Pick<CourseDraft, 'name' | 'takeUser' | 'baseDate'>,
  { parentId, stages = [], spans }: { parentId?: Id; stages?: RemindBody[]; spans: Span[] },
): CourseBody {
  return {
    remindType: 'COURSE_PARENT',
    medicineName: name,
    takeUser: takeUser.id,
    ...spanOf(spans, baseDate),
    remark: '疗程组合',
    childRemindList: stages,
    ...(parentId !== undefined && { parentId }),
  }
}

const two = (part: string) => part.padStart(2, '0')
const clock = (time: string | undefined, standard: string) => {
  const [hour, minute = '00', second = '00'] = (time || standard).split(':')
  return [hour || '00', minute, second].map(two).join(':')
}

/** In one form, to tell whether two spans are the same. */
export const spanText = ({ remindTime, remindTimeEnd, remindTimeTime, remindTimeEndTime }: Span): string =>
  [
    stageDay(remindTime),
    clock(remindTimeTime, '00:00:00'),
    stageDay(remindTimeEnd),
    clock(remindTimeEndTime, '23:59:59'),
  ].join(' ')

const isRowLongTerm = ({ createTime, startDate, endDate }: TreatmentStageRow) =>
  isLongTerm(endDate, createTime || startDate)

export const formatStageEndDate = (row: TreatmentStageRow, today: string): string =>
  isRowLongTerm(row) ? '长期有效' : monthDayLabel(row.endDate, today)

/** The first day of another stage: it follows the one before, but no day that is over can be its first. */
export function nextStart(rows: readonly TreatmentStageRow[], baseDate: string, today: string): string {
  const last = rows.at(-1)
  if (!last) return baseDate || today
  const next = isRowLongTerm(last) ? baseDate : addDays(last.endDate, 1)
  return next > today ? next : today
}

/** Two stages that have the same medicine taken on the same days, unless both are stored already. */
export function overlapOf(rows: readonly TreatmentStageRow[]): [TreatmentStageRow, TreatmentStageRow] | undefined {
  for (const [place, second] of rows.entries()) {
    const first = rows
      .slice(0, place)
      .find(
        (row) =>
          !(row.isServer && second.isServer) &&
          row.medicineName.trim() === second.medicineName.trim() &&
          row.startDate <= second.endDate &&
          second.startDate <= row.endDate,
      )
    if (first) return [first, second]
  }
  return undefined
}

export interface CourseSummary {
  days: string
  end: string
  isLongTerm: boolean
  status: '未保存' | '已暂停' | '已结束' | '待开始' | '进行中'
}

export function summaryOf(
  rows: TreatmentStageRow[],
  course: Partial<TreatmentCourse> | undefined,
  today: string,
): CourseSummary {
  const [start, end] = daysOf(rows)
  // Nobody reminds of what is not stored.
  const stored = rows.filter(({ isServer }) => isServer)
  const [storedStart, storedEnd] = daysOf(stored)
  const isLong = rows.some(isRowLongTerm)
  return {
    days: !rows.length ? '--' : isLong ? '长期有效' : `${dayCount(start, end)}天`,
    end: isLong ? '长期有效' : monthDayLabel(end, today),
    isLongTerm: isLong,
    status:
      !course && rows.length > stored.length
        ? '未保存'
        : statusOf(course, storedStart || dayOf(course?.remindTime), storedEnd || dayOf(course?.remindTimeEnd), today),
  }
}

const daysOf = (rows: TreatmentStageRow[]): [first: string, last: string] => [
  rows.map(({ startDate }) => startDate).sort()[0] ?? '',
  rows
    .map(({ endDate }) => endDate)
    .sort()
    .at(-1) ?? '',
]

function statusOf(
  course: Partial<TreatmentCourse> | undefined,
  start: string,
  end: string,
  today: string,
): CourseSummary['status'] {
  if (isYes(course?.isPause)) return '已暂停'
  if (isYes(course?.isCutOff)) return '已结束'
  if (!start || today < start) return '待开始'
  return end && !isLongTerm(end, start) && today > end ? '已结束' : '进行中'
}
