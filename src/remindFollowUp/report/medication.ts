import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { countPunctualPairs, dueMinutes, minuteTaken } from '@/domain/adherence.ts'
import { isDueOn } from '@/domain/daySchedule.ts'
import { dayNumber, minuteOfDay, secondNumber } from '@/domain/days.ts'
import { clocksOf, isAtRest } from '@/domain/dueDays.ts'
import { reportRules } from '@/domain/screenRules.ts'
import { alsoUsing, isStockEntered, stockDays } from '@/domain/stockTip.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { display } from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'

/** How the plan was kept in a span of days. */

export interface ReportMedicine {
  remind: Remind
  /** the minutes at which doses were due, by day; other days are missing */
  planned: Map<string, number[]>
  /** on these days, counted from their start; NaN: nobody knows when */
  taken: Map<string, number[]>
}

export interface Figures {
  planned: number
  /** of each medicine on each day at most as many: what one has too much makes up for no other's missed dose */
  taken: number
  /** within 30 minutes of a planned time */
  punctual: number
}

const newestFirst = (a: Remind, b: Remind) => (secondNumber(b.createTime) || 0) - (secondNumber(a.createTime) || 0)

/** The reminders that had a dose on one of these days, in the order in which they came up. Paused days ask for nothing. */
export function reportMedicines(
  reminds: readonly Remind[],
  days: readonly string[],
  tz?: TzAdapter | null,
): ReportMedicine[] {
  const medicines = new Map<number, ReportMedicine>()
  const sorted = [...reminds].sort(newestFirst)
  for (const day of days) {
    for (const remind of sorted) {
      if (!isDueOn(remind, day, reportRules) || isAtRest(remind, day, 'active', tz)) continue
      const { times: left, untrimmed, unplanned } = getTakeTime(remind, day, { ...reportRules, tz })
      const minutes = left.length
        ? dueMinutes(remind, day, left, tz)
        : unplanned.map(({ clockTime }) => minuteOfDay(display(tz, clockTime, day, remind.takeUser)))
      if (!minutes.length) continue
      let medicine = medicines.get(remind.id)
      if (!medicine) medicines.set(remind.id, (medicine = { remind, planned: new Map(), taken: new Map() }))
      medicine.planned.set(day, minutes)
      medicine.taken.set(
        day,
        clocksOf(remind, day).map((clock) =>
          clock.createTime ? minuteTaken(clock, remind, untrimmed, tz) : minuteOfDay(clock.clockTime),
        ),
      )
    }
  }
  return [...medicines.values()]
}

/** What these medicines come to on these days. */
export function figuresOf(medicines: readonly ReportMedicine[], days: readonly string[]): Figures {
  const sum = { planned: 0, taken: 0, punctual: 0 }
  for (const { planned, taken } of medicines) {
    for (const day of days) {
      const [times, clocks] = [planned.get(day) ?? [], taken.get(day) ?? []]
      sum.planned += times.length
      sum.taken += Math.min(clocks.length, times.length)
      // Each dose that was taken looks for the time that it may have been meant for.
      sum.punctual += countPunctualPairs(
        times,
        clocks.filter((minute) => !Number.isNaN(minute)),
      )
    }
  }
  return sum
}

/** A share in percent with one decimal; 0 of nothing. */
export const rateOf = (part: number, whole: number): number => (whole ? Number(((part / whole) * 100).toFixed(1)) : 0)
export const rateText = (part: number, whole: number): string => (whole ? rateOf(part, whole).toFixed(1) : '0')

export interface LowStock {
  name: string
  remainingDays: number
}

/** Medicines that last for three days at most. What is no longer taken, or was never counted, can't run short. */
export function lowStockMeds(medicines: readonly ReportMedicine[], today: string): LowStock[] {
  const reminds = medicines.map(({ remind }) => remind)
  /** Two may take the same one. */
  const named = new Set<string>()
  return reminds.flatMap((remind) => {
    const { medicineId, medicineName: name, medicineCount, remindTimeEnd, isCutOff } = remind
    if (isYes(isCutOff) || dayNumber(remindTimeEnd) < dayNumber(today) || Number.isNaN(Number(medicineCount))) return []
    if (!isStockEntered(remind)) return []
    const remainingDays = Math.floor(stockDays(remind, medicineCount, alsoUsing(remind, reminds, today)) ?? Infinity)
    if (remainingDays > 3 || (medicineId && named.has(String(medicineId)))) return []
    named.add(String(medicineId))
    return [{ name, remainingDays }]
  })
}
