import type { RecognitionResult } from '@/contract/remote.ts'
import { dayOf } from '@/domain/days.ts'
import { expiryOf, unitOf } from '@/widgets/recognition/packFacts.ts'
import { readFrequency } from './frequency.ts'
import { forgetMedicine, setDose, text } from './prefill.ts'
import type { RemindForm, TakePlan } from './remindForm.ts'
import { areFirst, takeCountConfirm } from './takeTimes.ts'

/** Fills the form from what was recognised on a box or a prescription. */

function planOf({ reminderData, takeTimeList, repeatTime }: RemindForm): TakePlan {
  const { executeFrequency, repeatFrequency, remindTime, remindTimeEnd } = reminderData
  return { takeTimeList, frequency: { executeFrequency, repeatFrequency, repeatTime }, remindTime, remindTimeEnd }
}

/** The plan without what an earlier candidate has brought: each medicine has its own. What the user has set stays. */
function ownPlan(form: RemindForm): TakePlan {
  const plan = planOf(form)
  const { found } = form
  if (!found) return plan
  const isFound = (part: keyof TakePlan) => JSON.stringify(plan[part]) === JSON.stringify(found.plan[part])
  const parts = (Object.keys(plan) as (keyof TakePlan)[]).filter(isFound)
  return { ...plan, ...Object.fromEntries(parts.map((part) => [part, found.before[part]])) }
}

function planFrom(found: RecognitionResult, form: RemindForm, own: TakePlan): TakePlan {
  // Three a day is a guess, no reason to change what the user has set.
  const count = Number(found.takeCount) || (areFirst(own.takeTimeList) ? 3 : own.takeTimeList.length)
  const wanted = { count, times: text(found.takeTime), isSame: true }
  const { takeTimeList } = takeCountConfirm({ ...form, takeTimeList: own.takeTimeList, dose: '' }, wanted)
  const isNamed = [found.execute_frequency, found.repeatFrequency, found.repeat_week_frequency].some(
    (value) => !['', '0'].includes(text(value)),
  )
  const frequency = readFrequency({
    executeFrequency: found.execute_frequency,
    repeatFrequency: found.repeatFrequency,
    repeatWeekFrequency: found.repeat_week_frequency,
  })
  return {
    takeTimeList,
    frequency: isNamed ? frequency : own.frequency,
    remindTime: dayOf(found.takeStart) || own.remindTime,
    remindTimeEnd: dayOf(found.takeEnd) || own.remindTimeEnd,
  }
}

/** The remind ways depend on the first day and the frequency: the caller lets them follow. */
export function fillFromCandidate(form: RemindForm, found: RecognitionResult): void {
  const { reminderData: data, today } = form
  forgetMedicine(form)
  const before = ownPlan(form)
  const plan = planFrom(found, form, before)
  form.found = { plan, before }

  const { takeTimeList, frequency, ...period } = plan
  const { repeatTime, ...cycle } = frequency
  Object.assign(form, { takeTimeList, repeatTime })
  Object.assign(data, period, cycle)
  setDose(form, found.dose, text(found.takeTime))

  data.medicineName = text(found.name)
  data.unit = unitOf(found) || '单位'
  data.medicineCount = found.medicineCount ?? ''
  data.expirationDate = expiryOf(found, today)
  if (!data.remark) {
    data.remark = text(found.remark)
    // Known as its own, so that the next box does not inherit it.
    form.medicine = { remark: data.remark }
  }
}
