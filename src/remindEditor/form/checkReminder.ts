import { dayNumber } from '@/domain/days.ts'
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

/** The first thing that is missing or wrong, in words; undefined when the form is complete. */
export function checkReminder(form: RemindForm): string | undefined {
  const { reminderData: data, isSwithRecord, isSameDose } = form
  const faults: [isWrong: boolean, message: string][] = [
    [!data.medicineName.trim(), '药物名称不能为空'],
    [isSwithRecord && !data.remindTime, '开始时间不能为空'],
    [!isSwithRecord && !form.takeUserName, '服用者不能为空'],
    [!isSwithRecord && isSameDose && !isAbove0(data.dose), '服用剂量不能为空'],
    [!isSwithRecord && !isSameDose && !form.takeDoseList.every(({ value }) => isAbove0(value)), '服用剂量不能少于0'],
    [data.remark.length > longestRemark, '已超出备注字符限制，请更改'],
    [dayNumber(data.remindTimeEnd) < dayNumber(data.remindTime), '结束时间不能小于开始时间'],
    [form.takeTimeList.some(isUnset), '请完善用药时间'],
  ]
  return faults.find(([isWrong]) => isWrong)?.[1]
}

/** The shelf life ends with the start of its day, by the world's clock. A medicine without a date never expires. */
export const isExpired = ({ reminderData }: RemindForm, now: Date): boolean =>
  Date.parse(reminderData.expirationDate) < now.getTime()
