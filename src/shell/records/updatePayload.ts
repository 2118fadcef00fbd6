import type { Remind, RemindUpdateBody } from '@/contract/remind.ts'

/** What is sent of a reminder when only its remark or its case changes. All other fields stay as they are stored. */
const fields = [
  'id',
  'image',
  'medicineInfo',
  'picture',
  'record',
  'medicineName',
  'takeTime',
  'takeTimeName',
  'dose',
  'unit',
  'remindWay',
  'calendarId',
  'takeUser',
  'medicineResource',
  'expirationDate',
  'remark',
  'repeatFrequency',
  'repeatWeekFrequency',
  'caseId',
  'oldCaseId',
  'remindTime',
  'remindTimeEnd',
  'remindTimeTime',
  'remindTimeEndTime',
  'executeFrequency',
] as const

export const caseIdOf = ({ caseId, cases }: Pick<Remind, 'caseId' | 'cases'>): string =>
  String(cases?.id ?? caseId ?? '')

/** Of the reminder as it was just read: an old copy would bring back take times and doses that somebody has changed. */
export function buildUpdatePayload(remind: Remind): RemindUpdateBody {
  const known = { ...remind, caseId: caseIdOf(remind) } as Partial<Record<(typeof fields)[number], unknown>>
  const body = Object.fromEntries(fields.map((name) => [name, known[name] ?? ''])) as unknown as RemindUpdateBody
  if (Number(body.executeFrequency) === 1) delete body.executeFrequency
  body.remindTimeTime = remind.remindTimeTime?.slice(0, 5) || '00:00'
  body.remindTimeEndTime = remind.remindTimeEndTime?.slice(0, 5) || '23:59'
  return body
}
