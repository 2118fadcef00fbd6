import type { EditableRemind, RemindBody } from '@/contract/remind.ts'
import { minuteOfDay } from '@/domain/days.ts'
import { usualThreshold } from '@/domain/stockTip.ts'
import { storedFrequency } from './frequency.ts'
import type { RemindForm } from './remindForm.ts'
import { remindWayText } from './remindWays.ts'

/** "1.50" as "1.5" */
const plainNumber = (value: string | number) => String(Number(value) || 0)

export interface BodyOptions {
  /** a take time of the phone as the server keeps it */
  toStored: (time: string) => string
  /** the medicine is the chest's, and keeps its own threshold */
  keepsThreshold: boolean
}

/** The reminder with all that the user decides; only no end and no frequency are left out. */
type WholeBody = RemindBody &
  Record<Exclude<keyof EditableRemind, 'remindTimeEnd' | keyof ReturnType<typeof storedFrequency>>, unknown>

/**
 * The reminder as it is created. Native ids are not part of it: they belong to the save that asked for them.
 * Take times and doses go in the order of the server's clock.
 */
export function toRemindBody(form: RemindForm, { toStored, keepsThreshold }: BodyOptions): WholeBody {
  const { reminderData, medicine, isSameDose, takeTimeList, takeDoseList, isSwithRecord } = form
  const { executeFrequency: _take, repeatFrequency: _rest, remindTimeEnd, category, frequency, ...data } = reminderData
  const rows = takeTimeList
    .map((time, index) => ({ time: toStored(time), dose: plainNumber(takeDoseList[index]?.value ?? 0) }))
    .sort((a, b) => minuteOfDay(a.time) - minuteOfDay(b.time))
  const oneDose = data.dose === '' ? 0 : plainNumber(data.dose)
  // That its other reminders are paused says nothing about this one.
  const { caseId: _case, isPause: _isPause, ...fieldsOfMedicine } = medicine

  return {
    ...fieldsOfMedicine,
    ...data,
    medicineName: data.medicineName.trim(),
    medicineInfo: '',
    record: '',
    takeTimeName: '',
    medicineResource: '',
    takeTime: rows.map(({ time }) => time).join(';'),
    dose: isSameDose ? oneDose : rows.map(({ dose }) => dose).join(';'),
    unit: data.unit || '单位',
    medicineCount: data.medicineCount === '' ? 0 : data.medicineCount,
    medicineThreshold: keepsThreshold ? (data.medicineThreshold ?? 0) : usualThreshold(data.medicineCount),
    remindWay: remindWayText(form),
    isRecord: isSwithRecord ? 1 : 0,
    isAuto: form.isAuto ? 1 : 0,
    isSmart: form.isIntelligentReminder,
    isAlter: form.isCriticalReminder,
    ...storedFrequency({ ...reminderData, repeatTime: form.repeatTime }),
    ...(remindTimeEnd && { remindTimeEnd }),
    ...(category !== '' && { category }),
    ...(frequency && { frequency }),
  }
}
