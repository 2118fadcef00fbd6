import { isYes } from '@/contract/core.ts'
import type { RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { readFrequency } from './frequency.ts'
import { text } from './prefill.ts'
import type { ReminderData, RemindForm } from './remindForm.ts'
import { readRemindWays, waysForRecord } from './remindWays.ts'
import { storedTimes } from './takeTimes.ts'

export interface RecordOptions {
  kind: 'stage' | 'stored'
  today: string
  /** the take times on the phone's clock */
  takeTime: string
  /** whether the phone itself reminds, and not the server; else the native ids tell */
  isLocal?: boolean
}

/**
 * The form of a reminder that exists, or of a stage that was put together before: all that it holds, as it holds it. What
 * can't be read stands there as missing, so that nobody saves something else in its place.
 */
export function recordForm(record: RemindBody, { kind, today, takeTime, isLocal }: RecordOptions): RemindForm {
  const created = dayOf(record.createTime)
  const { repeatTime, ...cycle } = readFrequency(record)
  const dose = text(record.dose)
  const isSameDose = !dose.includes(';')
  // Whole, and no fresh form that is filled: a field that nobody reads would be saved as empty.
  const reminderData: ReminderData = {
    medicineName: text(record.medicineName),
    medicineId: record.medicineId ?? '',
    // A stage holds none but what the user has counted.
    medicineCount: (kind === 'stage' ? record.medicineCount || '' : record.medicineCount) ?? '',
    medicineThreshold: record.medicineThreshold ?? null,
    expirationDate: dayOf(record.expirationDate),
    category: record.category ?? '',
    image: record.image || standardMedicinePicture,
    thumbnail: text(record.thumbnail),
    picture: text(record.picture),
    takeUser: record.takeUser,
    caseId: record.caseId || record.cases?.id || '',
    remark: text(record.remark),
    frequency: text(record.frequency),
    dose: !isSameDose || Number(dose) === 0 ? '' : dose,
    unit: record.unit || '单位',
    ...cycle,
    remindTime: dayOf(record.remindTime) || created || today,
    remindTimeTime: text(record.remindTimeTime),
    remindTimeEnd: dayOf(record.remindTimeEnd),
    remindTimeEndTime: text(record.remindTimeEndTime),
  }

  const { medicineId, medicineName, medicineCount, expirationDate } = reminderData
  const { medicineChestId } = record
  const known = kind === 'stage' ? '' : medicineCount && Number(medicineCount)
  const takeTimeList = storedTimes(takeTime)
  const doses = dose.split(';')
  const isOneselfRelation = record.isOneself == null || isYes(record.isOneself)
  return {
    kind,
    today,
    since: kind === 'stored' ? created || today : today,
    reminderData,
    medicine: medicineId ? { medicineName, medicineCount: known, expirationDate, medicineChestId } : {},
    takeUserName: text(record.nickName) || (kind === 'stored' ? '本人' : ''),
    isOneselfRelation,
    takeTimeList,
    isSameDose,
    takeDoseList: isSameDose ? [] : takeTimeList.map((time, index) => ({ time, value: Number(doses[index]) || 0 })),
    repeatTime,
    ...readRemindWays(record, isLocal),
    reminderMode: waysForRecord({
      ...reminderData,
      start: reminderData.remindTime,
      today,
      isOneself: isOneselfRelation,
      shell: null,
      kind,
    }),
    pushStatus: true,
  }
}
