import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { readFrequency } from './frequency.ts'
import { standardExpiry } from './remindForm.ts'
import type { RemindForm, ReminderData } from './remindForm.ts'
import { readDose } from './takeTimes.ts'

/**
 * Fills the form from what is known already. What the user has typed goes before what a source leaves empty.
 * The remind ways depend on the first day and the frequency: the caller lets them follow.
 */

export const text = (value: unknown) => (value == null ? '' : String(value))
const isUnit = (unit: unknown) => !['', '无', 'null', '单位'].includes(text(unit))

/** Sets the dose, or one for each take time where the text joins several by ";", and the times that came with it. */
export function setDose(form: RemindForm, dose: unknown, times?: string): void {
  const { dose: one, ...rest } = readDose(form.takeTimeList, Number(dose) === 0 ? '' : text(dose), times)
  Object.assign(form, rest)
  form.reminderData.dose = one
}

/**
 * The form is no longer about the medicine that it was about: what came from the chest goes, and so does what holds for
 * that medicine alone. No medicine is ever taken in the dose of another.
 */
export function forgetMedicine(form: RemindForm): void {
  const { reminderData: data, medicine } = form
  data.medicineId = ''
  data.medicineThreshold = null
  data.category = ''
  if (medicine.image && data.image === medicine.image) data.image = standardMedicinePicture
  if (medicine.thumbnail && data.thumbnail === medicine.thumbnail) data.thumbnail = ''
  if (medicine.remark && data.remark === medicine.remark) data.remark = ''
  const fresh = { medicineCount: '', dose: '', unit: '单位', expirationDate: standardExpiry(form.today) }
  Object.assign(data, fresh satisfies Partial<ReminderData>)
  form.takeDoseList = form.takeDoseList.map(({ time }) => ({ time, value: 0 }))
  form.medicine = {}
}

/** Makes room for the next medicine. Who takes it, when and until when stays. */
export function clearMedicine(form: RemindForm): void {
  forgetMedicine(form)
  Object.assign(form.reminderData, { medicineName: '', remark: '' } satisfies Partial<ReminderData>)
}

/** Takes over a medicine of the chest. */
export function fillFromMedicine(form: RemindForm, medicine: Medicine): void {
  const { reminderData: data } = form
  const hasOwnRemark = data.remark && data.remark !== form.medicine.remark
  form.medicine = { ...medicine }
  Object.assign(data, {
    medicineName: medicine.medicineName,
    medicineId: medicine.id,
    medicineThreshold: medicine.medicineThreshold,
    category: text(medicine.category),
    image: medicine.image || standardMedicinePicture,
    thumbnail: text(medicine.thumbnail),
    unit: isUnit(medicine.unit) ? text(medicine.unit) : '单位',
    ...(!hasOwnRemark && { remark: text(medicine.remark) }),
    ...stockOf(medicine),
  } satisfies Partial<ReminderData>)
  setDose(form, medicine.dose)
}

const stockOf = ({ medicineCount, expirationDate }: Partial<Medicine>) => ({
  medicineCount: medicineCount ?? '',
  expirationDate: dayOf(expirationDate),
})

/** Takes over what may have changed in the chest while the form was open, but for what the user has set himself. */
export function refreshMedicine({ reminderData, medicine }: RemindForm, changed: Medicine): void {
  const [before, now] = [stockOf(medicine), stockOf(changed)]
  if (String(reminderData.medicineCount) === String(before.medicineCount))
    reminderData.medicineCount = now.medicineCount
  if (reminderData.expirationDate === before.expirationDate) reminderData.expirationDate = now.expirationDate
  Object.assign(medicine, now)
}

/** Takes over what a plan says: one made from a sentence, or one of a case. */
export function fillFromPlan(form: RemindForm, plan: Partial<Remind>): void {
  const { reminderData: data } = form
  const texts = ['medicineName', 'image', 'thumbnail', 'unit', 'remark', 'remindTimeTime', 'remindTimeEndTime'] as const
  for (const name of texts) data[name] = text(plan[name]) || data[name]
  const others = ['medicineId', 'medicineCount', 'medicineThreshold', 'caseId'] as const
  for (const name of others) if (text(plan[name])) Object.assign(data, { [name]: plan[name] })
  data.expirationDate = dayOf(plan.expirationDate) || data.expirationDate
  data.remindTime = dayOf(plan.remindTime) || data.remindTime
  data.remindTimeEnd = dayOf(plan.remindTimeEnd)
  const { medicineName, medicineCount, expirationDate, image, thumbnail } = data
  form.medicine = {
    ...(data.medicineId && { medicineName, medicineCount: medicineCount && Number(medicineCount), expirationDate }),
    ...(plan.image && { image, thumbnail }),
    picture: text(plan.picture),
  }

  const { repeatTime, ...cycle } = readFrequency(plan)
  Object.assign(data, cycle)
  form.repeatTime = repeatTime
  setDose(form, plan.dose, text(plan.takeTime))
}
