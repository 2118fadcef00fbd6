import { isYes } from '@/contract/core.ts'
import type { RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { standardMedicinePicture } from '@/shell/pictures/pictures.ts'
import { readFrequency } from './frequency.ts'
import { text } from './prefill.ts'
import { newRemindForm } from './remindForm.ts'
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
  const form = newRemindForm(today, kind)
  const { reminderData: data } = form
  const created = dayOf(record.createTime)
  const texts = [
    'medicineName',
    'thumbnail',
    'picture',
    'remark',
    'frequency',
    'remindTimeTime',
    'remindTimeEndTime',
  ] as const satisfies (keyof ReminderData)[]
  for (const name of texts) data[name] = text(record[name])
  const { repeatTime, ...cycle } = readFrequency(record)
  const dose = text(record.dose)
  Object.assign(data, {
    medicineId: record.medicineId ?? '',
    // A stage holds none but what the user has counted.
    medicineCount: (kind === 'stage' ? record.medicineCount || '' : record.medicineCount) ?? '',
    medicineThreshold: record.medicineThreshold ?? null,
    expirationDate: dayOf(record.expirationDate),
    category: record.category ?? '',
    image: record.image || standardMedicinePicture,
    takeUser: record.takeUser,
    caseId: record.caseId || record.cases?.id || '',
    unit: record.unit || '单位',
    dose: dose.includes(';') || Number(dose) === 0 ? '' : dose,
    ...cycle,
    remindTime: dayOf(record.remindTime) || created || today,
    remindTimeEnd: dayOf(record.remindTimeEnd),
  } satisfies Partial<ReminderData>)

  const { medicineName, medicineCount, expirationDate } = data
  const { medicineChestId } = record
  const known = kind === 'stage' ? '' : medicineCount && Number(medicineCount)
  if (data.medicineId) form.medicine = { medicineName, medicineCount: known, expirationDate, medicineChestId }

  const takeTimeList = storedTimes(takeTime)
  const doses = dose.split(';')
  const isSameDose = !dose.includes(';')
  Object.assign(form, {
    since: kind === 'stored' ? created || today : today,
    takeUserName: text(record.nickName) || (kind === 'stored' ? '本人' : ''),
    isOneselfRelation: record.isOneself == null || isYes(record.isOneself),
    takeTimeList,
    isSameDose,
    takeDoseList: isSameDose ? [] : takeTimeList.map((time, index) => ({ time, value: Number(doses[index]) || 0 })),
    repeatTime,
    ...readRemindWays(record, isLocal),
  } satisfies Partial<RemindForm>)
  form.reminderMode = waysForRecord({
    ...data,
    start: data.remindTime,
    today,
    isOneself: form.isOneselfRelation,
    shell: null,
    kind,
  })
  return form
}
