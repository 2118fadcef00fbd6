import type { Id } from '@/contract/core.ts'
import type { EditableRemind, Remind, RemindBody } from '@/contract/remind.ts'
import { countedThreshold } from '@/domain/stockTip.ts'
import { readFrequency, storedFrequency } from '../form/frequency.ts'
import { text } from '../form/prefill.ts'
import { isCounted } from '../form/remindForm.ts'
import type { ReminderData } from '../form/remindForm.ts'

/** A reminder as it is sent back after an edit. */
export type Update = RemindBody & { id: Id; oldCaseId?: Id; oldMedicineName?: string }

/** An edit leaves the person as it is, and what the chest knows of the medicine. */
type Kept = 'takeUser' | 'medicineId' | 'category' | 'frequency'
type Field = keyof EditableRemind | Exclude<keyof ReminderData, Kept>

/** What the form decides about. Fields that only make sense together are of one part. */
const parts: Record<Field, string> = {
  medicineName: 'name',
  unit: 'unit',
  takeTime: 'times',
  dose: 'times',
  remindWay: 'ways',
  isRecord: 'ways',
  isAuto: 'ways',
  isSmart: 'ways',
  isAlter: 'ways',
  repeatFrequency: 'days',
  executeFrequency: 'days',
  repeatWeekFrequency: 'days',
  remindTime: 'start',
  remindTimeTime: 'start',
  remindTimeEnd: 'end',
  remindTimeEndTime: 'end',
  expirationDate: 'expiry',
  medicineCount: 'stock',
  medicineThreshold: 'stock',
  image: 'icon',
  thumbnail: 'icon',
  picture: 'photos',
  caseId: 'case',
  remark: 'remark',
}
const fields = Object.keys(parts) as Field[]

/** The parts that the user has changed. */
const changedParts = (now: RemindBody, before: RemindBody): Set<string> =>
  new Set(fields.filter((name) => text(now[name]) !== text(before[name])).map((name) => parts[name]))

/** Whether the user has changed when the medicine is taken, or how much of it. */
export const hasOtherTimes = (now: RemindBody, before: RemindBody): boolean => changedParts(now, before).has('times')

/**
 * The stored reminder with what the user has changed since it was loaded: `before` and `now` are the form then and now.
 * What somebody else has changed meanwhile stays.
 */
export function updateOf(stored: Remind, now: RemindBody, before: RemindBody): Update {
  const {
    clockList: _clocks,
    remindTakeTimeList: _times,
    remindPauseRecordList: _pauses,
    remindFeedbackList: _records,
    ...known
  } = stored
  const changed = changedParts(now, before)
  const edited = fields.filter((name) => changed.has(parts[name])).map((name) => [name, now[name]])
  const merged = { ...known, ...Object.fromEntries(edited) } as Update
  const { isSmart, isAlter, isRecord, isAuto } = now
  const oldCaseId = stored.cases?.id
  return {
    ...merged,
    // A record may lack its switches: they are what they were taken for.
    isSmart: merged.isSmart ?? isSmart,
    isAlter: merged.isAlter ?? isAlter,
    isRecord: merged.isRecord ?? isRecord,
    isAuto: merged.isAuto ?? isAuto,
    medicineCount: merged.medicineCount || 0,
    ...(changed.has('stock') && {
      medicineThreshold: countedThreshold(
        merged.medicineThreshold,
        merged.medicineCount,
        stored.medicineCount ?? before.medicineCount,
      ),
    }),
    // No end and no take days are sent as none; the backend keeps weekdays that are not sent.
    remindTimeEnd: merged.remindTimeEnd || undefined,
    executeFrequency: undefined,
    repeatWeekFrequency: '',
    ...storedFrequency(readFrequency(merged)),
    ...(oldCaseId && text(merged.caseId) !== text(oldCaseId) && { oldCaseId, oldMedicineName: stored.medicineName }),
  }
}

const plain = (value: unknown) => text(typeof value === 'boolean' ? Number(value) : value)

/** Whether a reminder holds all that an update was to store, which was made of it as it was before. */
export const isStoredIn = (remind: Remind, update: Update, before: Remind): boolean =>
  // Any other stock may have changed since by a dose.
  (!isCounted(update.medicineCount, before.medicineCount) ||
    Number(remind.medicineCount) === Number(update.medicineCount)) &&
  [...fields, 'calendarId' as const, 'localhostId' as const]
    .filter((name) => name !== 'medicineCount' && name !== 'medicineThreshold')
    .every((name) => plain(remind[name]) === plain(update[name]))
