import type { RemindBody } from '@/contract/remind.ts'
import type { TextRemindPlan } from '@/contract/textRemind.ts'
import { unitText } from '@/domain/amountText.ts'
import { addDays, addMonths, clockPart, dayDiff, dayOf } from '@/domain/days.ts'
import { doseAt } from '@/domain/doseAt.ts'
import { longTermEnd } from '@/domain/remindTerms.ts'
import { usualThreshold } from '@/domain/stockTip.ts'
import { repeatOf, type RepeatFields } from '@/domain/repeat.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'

/** A medication plan that was read from a sentence, on its way to a reminder. */

/** Whether it says who takes what, and when: without that there is nothing to confirm. */
export const isWholePlan = (plan: Partial<TextRemindPlan> | null | undefined): plan is TextRemindPlan =>
  Boolean(plan?.medicineName && plan.takeTime && plan.takeUserInfo?.id)

const digit = '[\\d一二三四五六七八九十]'
/** "1月5日", "5号", "2027-01-05", but not "3个月" */
const date = new RegExp(`${digit}月(初|${digit})|${digit}号|\\d{4}[-/.年]`)
/** "从周五开始", "到周五" */
const weekday = /[从自到至下本这]个?(周|星期|礼拜)[一二三四五六日天末]|(周|星期|礼拜)[一二三四五六日天末][开起]/

/** Whether the plan begins or ends on a day that the sentence names. "周一到周五" names the days on which it repeats. */
function namesDay(sentence: string, plan: TextRemindPlan): boolean {
  const text = sentence.replace(/\s/g, '')
  return date.test(text) || (weekday.test(text) && !repeatOf(plan).weekdays.length)
}

/**
 * The plan as the phone counts its days. The backend counts from its own day, `readOn`: in New York a plan that is made in
 * the evening would begin tomorrow, and one that is confirmed after midnight yesterday. A day that the sentence names stays.
 */
export function onPhoneDays(plan: TextRemindPlan, sentence: string, readOn: string, today: string): TextRemindPlan {
  const days = dayDiff(today, readOn)
  if (!days || namesDay(sentence, plan)) return plan
  const moved = (date: string | undefined) => (date ? `${addDays(date, days)} ${clockPart(date)}`.trim() : '')
  return { ...plan, remindTime: moved(plan.remindTime), remindTimeEnd: moved(plan.remindTimeEnd) }
}

/** The take times, each with its amount. */
export function takesOf({ takeTime, dose, unit }: Pick<TextRemindPlan, 'takeTime' | 'dose' | 'unit'>) {
  const takes = takeTime
    .split(';')
    .map((time, place) => ({ time, amount: doseAt(String(dose), place) + unitText(unit) }))
  return takes.filter(({ time }) => time)
}

/** On which days, in full: a dose on a day of rest harms. */
export function frequencyText(plan: RepeatFields): string {
  const { takeDays, restDays, weekdays } = repeatOf(plan)
  if (takeDays > 1) return `吃${takeDays}天，停${restDays}天`
  if (restDays) return restDays === 1 ? '隔天一次' : `每${restDays + 1}天一次`
  return weekdays.length ? `每周${weekdays.join('、')}` : '每天'
}

/** The plan as the editor takes it over: no end means long-term. */
export function toEditorPlan(plan: TextRemindPlan, today: string) {
  const { takeDays, restDays } = repeatOf(plan)
  return {
    ...plan,
    takeUser: plan.takeUserInfo.id,
    image: standardMedicinePicture,
    medicineCount: plan.medicineCount || 0,
    // As the editor stores it: on a phone with an older version, take days alone hide the weekdays.
    executeFrequency: takeDays > 1 ? takeDays : undefined,
    repeatFrequency: restDays || '',
    remindTime: dayOf(plan.remindTime) || today,
    remindTimeEnd: plan.remindTimeEnd || longTermEnd(today),
  }
}

const expiryMonths = 6

/** The reminder that a confirmed plan becomes: the app reminds of it. `toStored`: the phone's times as the server keeps them. */
export function toPlanBody(plan: TextRemindPlan, today: string, toStored: (times: string) => string): RemindBody {
  const { takeUserInfo: _person, ...fields } = toEditorPlan(plan, today)
  return {
    ...fields,
    takeTime: toStored(plan.takeTime),
    isSmart: true,
    remindWay: 3,
    isAuto: 0,
    isRecord: 0,
    caseId: '',
    medicineResource: '',
    picture: '',
    record: '',
    thumbnail: '',
    ...(!plan.remindTimeEnd && { expirationDate: addMonths(today, expiryMonths) }),
    ...(!plan.medicineId && { medicineThreshold: usualThreshold(plan.medicineCount) }),
  }
}
