import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import { dayDiff, secondNumber } from '@/domain/days.ts'

/** A process record as the case screens show it: dated, with an author, and counted in days of its case. */
export interface ShownRecord extends CaseRecord {
  /** "Day3", or "诊籍前2天" for what was before the case */
  dayLabel: string
}

/** Day 1 is the day on which the case was made. Without both dates there is nothing to count. */
export const formatDayLabel = (day: number): string =>
  Number.isNaN(day) ? '' : day > 0 ? `Day${day}` : `诊籍前${1 - day}天`

export const newestFirst = (a: CaseRecord, b: CaseRecord): number =>
  secondNumber(b.recordTime) - secondNumber(a.recordTime)

/** The records of a case, newest first. Old ones without an author count as written by the first member. */
export const shownRecords = (
  records: readonly CaseRecord[],
  { createTime, userList }: Pick<CaseDetail, 'createTime' | 'userList'>,
): ShownRecord[] =>
  records
    .map((record) => {
      const recordTime = record.recordTime || record.createTime
      return {
        ...record,
        recordTime,
        caseContent: record.caseContent.replace('<p><br></p>', ''),
        createBy: record.createBy || (userList[0]?.userId ?? ''),
        dayLabel: formatDayLabel(dayDiff(recordTime, createTime) + 1),
      }
    })
    .sort(newestFirst)

/** The reminder whose end a record marks: its text begins with "已停服" and that reminder's id. */
export const stoppedRemindId = (caseContent: string): string | undefined =>
  /^\s*已停服,\s*(\d+)\s*(,|$)/.exec(caseContent)?.[1]
