import type { Medicine, MedicineChest } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayDiff, needsYear } from '@/domain/days.ts'
import { expiryClass, expiryState } from '@/domain/expiry.ts'
import type { ExpiryClass } from '@/domain/expiry.ts'
import { arePaused, plansByMedicine } from '@/domain/plans.ts'
import { buildDosePlans, getMedicineEndDate } from '@/domain/runOut.ts'
import type { MedicineEnd } from '@/domain/runOut.ts'
import { isShared } from '../chests/chestRules.ts'

/** A medicine with what every list of the chest says about it. */
export interface ListedMedicine extends Medicine {
  expirationDateName?: ExpiryClass
  /** the user's reminders by which it is taken; undefined as long as they have not been read */
  plans?: readonly Remind[]
  /** who shares its chest takes it as well: it is used up earlier than the user's own plans tell */
  isTakenByOthers?: boolean
  /** until when the stock lasts: worked out when it is first asked for, since few of a long list are ever seen */
  readonly end: MedicineEnd
}

const unknownEnd: MedicineEnd = { endDate: '', planEndDate: '', endFailReason: '' }

/**
 * How the medicines of a screen become listed ones: `list.map(listing({ today, reminds, chests }))`. `reminds`: all that
 * the user has, undefined as long as they have not been read; `chests`: his own and those shared with him.
 */
export function listing({
  today,
  reminds,
  chests = [],
}: {
  today: string
  reminds?: readonly Remind[]
  chests?: readonly MedicineChest[]
}): (medicine: Medicine) => ListedMedicine {
  const plans = reminds && plansByMedicine(reminds, today)
  // A medicine counts all its reminders, also those that are over.
  const counts = new Map<string, number>()
  for (const { medicineId } of reminds ?? []) {
    const id = String(medicineId)
    counts.set(id, (counts.get(id) ?? 0) + 1)
  }
  const shared = new Set(chests.filter(isShared).map(({ id }) => String(id)))

  return (medicine) => {
    const id = String(medicine.id)
    const own = plans && (plans.get(id) ?? [])
    let end: MedicineEnd | undefined
    return {
      ...medicine,
      expirationDateName: expiryClass(medicine.expirationDate, today),
      plans: own,
      ...(own && {
        remindCount: own.length,
        isPause: arePaused(own) ? 1 : 0,
        isTakenByOthers: shared.has(String(medicine.medicineChestId)) && medicine.remindCount > (counts.get(id) ?? 0),
      }),
      get end() {
        return (end ??= own?.length
          ? getMedicineEndDate(today, medicine.medicineCount, buildDosePlans(own))
          : unknownEnd)
      },
    }
  }
}

type Stocked = Pick<Medicine, 'medicineCount' | 'medicineThreshold'>

export const isBelowThreshold = ({ medicineCount, medicineThreshold }: Stocked): boolean =>
  Number(medicineCount) < (Number(medicineThreshold) || 0)

/** The stock stands in red. */
export const isLow = (medicine: Stocked): boolean => isBelowThreshold(medicine) || Number(medicine.medicineCount) === 0

/** Needs the user: it has expired, expires within 90 days, or is running out. */
export const isPending = (medicine: ListedMedicine): boolean =>
  expiryState(medicine.expirationDateName) !== undefined || isBelowThreshold(medicine)

export const isTaken = ({ remindCount, isPause }: Pick<Medicine, 'remindCount' | 'isPause'>): boolean =>
  remindCount > 0 && Number(isPause) !== 1

/** "服用中", "停服中", or nothing for a medicine without reminders. */
export const stateText = (medicine: Pick<Medicine, 'remindCount' | 'isPause'>): string =>
  medicine.remindCount > 0 ? (isTaken(medicine) ? '服用中' : '停服中') : ''

/** Said beside what the user's own plans tell, if anything. */
export const othersText = ({ isTakenByOthers, remindCount }: ListedMedicine): string =>
  isTakenByOthers ? (remindCount > 0 ? '其他成员也在服用' : '其他成员在服用') : ''

/** Days for which the stock does, the last one included; 0 when it does not do for the next; undefined: nobody can say. */
export function takeDaysOf(medicine: ListedMedicine, today: string): number | undefined {
  const { endDate, endFailReason } = medicine.end
  if (!isTaken(medicine)) return undefined
  if (!endDate) return endFailReason ? 0 : undefined
  return Math.max(dayDiff(endDate, today), 0) + 1
}

/** "25-03-07" */
export const shortDate = (day: string): string => day.slice(2, 10)
/** "03-07"; with its year when that is needed */
export const monthDay = (day: string, today: string): string =>
  needsYear(day, today) ? shortDate(day) : day.slice(5, 10)
