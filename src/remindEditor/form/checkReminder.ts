import { dayNumber } from '@/domain/days.ts'
import type { SectionId } from '../focus/steps.ts'
import type { RemindForm } from './remindForm.ts'
import { isUnset } from './takeTimes.ts'

/** What keeps the form from being saved, and where it misses something. */

export const longestRemark = 2000

const isAbove0 = (value: string | number) => Number(value) > 0

/** The steps of the progress indicator that can miss something. */
export function stepMissing(form: RemindForm): Record<'sec-basic' | 'sec-meds' | 'sec-period', boolean> {
  const { reminderData, isSwithRecord, isSameDose, takeDoseList, takeTimeList } = form
  const hasDose = isSameDose
    ? isAbove0(reminderData.dose)
    : takeDoseList.length > 0 && takeDoseList.every(({ value }) => isAbove0(value))
  return {
    'sec-basic': !reminderData.medicineName.trim() || (!isSwithRecord && !form.takeUserName),
    'sec-meds': !isSwithRecord && (!hasDose || takeTimeList.some(isUnset)),
    'sec-period': isSwithRecord && !reminderData.remindTime,
  }
}

export interface Fault {
  message: string
  /** the section that shows it */
  section: SectionId
}

/** The first thing that is missing or wrong; undefined when the form is complete. */
export function findFault(form: RemindForm): Fault | undefined {
  const { reminderData: data, isSwithRecord, isSameDose } = form
  const faults: [isWrong: boolean, message: string, section: SectionId][] = [
    [!data.medicineName.trim(), '药物名称不能为空', 'sec-basic'],
    [isSwithRecord && !data.remindTime, '开始时间不能为空', 'sec-period'],
    [!isSwithRecord && !form.takeUserName, '服用者不能为空', 'sec-basic'],
    [!isSwithRecord && form.kind === 'stored' && !data.remindTimeEnd, '用药结束时间不能为空', 'sec-period'],
    [!isSwithRecord && isSameDose && !isAbove0(data.dose), '服用剂量不能为空', 'sec-meds'],
    [
      !isSwithRecord && !isSameDose && !form.takeDoseList.every(({ value }) => isAbove0(value)),
      '服用剂量不能少于0',
      'sec-meds',
    ],
    [data.remark.length > longestRemark, '已超出备注字符限制，请更改', 'sec-notes'],
    [!form.takeTimeList.length, '服用时间不能为空', 'sec-meds'],
    [dayNumber(data.remindTimeEnd) < dayNumber(data.remindTime), '结束时间不能小于开始时间', 'sec-period'],
    [form.takeTimeList.some(isUnset), '请完善用药时间', 'sec-meds'],
  ]
  const [, message, section] = faults.find(([isWrong]) => isWrong) ?? []
  return message === undefined || section === undefined ? undefined : { message, section }
}

/**
 * Who begins a medicine needs one that still keeps. The shelf life ends with the start of its day, by the world's clock; a
 * medicine without a date never expires.
 */
export const isExpired = ({ kind, reminderData }: RemindForm, now: Date): boolean =>
  kind !== 'stored' && Date.parse(reminderData.expirationDate) < now.getTime()
