/*
 * Turns one listed medicine and its reminders into the texts and calendar cells that show when its
 * stock runs out. Paused reminders are dropped first; the rest serve twice, for a line of text
 * each and as dose plans for the trace. The month and cell helpers then lay the traced days out as
 * a calendar, and the notice is picked from the end dates of the same trace. Nothing is stored
 * here, and the current day is always passed in.
 */
import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { unitText } from '@/domain/amountText.ts'
import { dayNumber, daysInMonth, formatDateParts, weekDaily, weekdayOf, dayDiff } from '@/domain/days.ts'
import { isLongTerm } from '@/domain/remindTerms.ts'
import { buildDosePlans, getMedicineEndDateTrace, toDosePlan } from '@/domain/runOut.ts'
import type { DayUse, MedicineEndTrace } from '@/domain/runOut.ts'
import { monthDay } from '../list/listedMedicine.ts'
import type { ListedMedicine } from '../list/listedMedicine.ts'

/** What the sheet shows of one medicine. */
export interface EndDateCalc extends MedicineEndTrace {
  medicineName: string
  unit: string
  stock: number | string
  /** a line for each reminder that uses it up */
  rulesText: string[]
  isTakenByOthers: boolean
}

/**
 * The trace is spread last, so its fields win over equally named ones above it. A missing count is
 * shown as a stock of 0 but reaches the trace unchanged.
 */
export function endDateCalc(
  { medicineName, unit, medicineCount, plans = [], isTakenByOthers = false }: ListedMedicine,
  today: string,
): EndDateCalc {
  const running = plans.filter(({ isPause }) => !isYes(isPause))
  const unitName = unitText(unit) || '粒'
  return {
    medicineName,
    unit: unitName,
    stock: medicineCount || 0,
    rulesText: running.map((remind) => ruleText(remind, unitName, today)),
    isTakenByOthers,
    ...getMedicineEndDateTrace(today, medicineCount, buildDosePlans(running)),
  }
}

/** "每天 · 08:00、20:00 · 每次 1片（日 2片），03-01起～03-10" */
export function ruleText(remind: Remind, unit: string, today: string): string {
  const {
    type,
    onDays,
    offDays,
    weekdays = [],
    medicineTimes,
    dose,
    dosePerDay,
    startDate,
    endDate,
  } = toDosePlan(remind)
  const frequency = {
    daily: '每天',
    cycle: `服 ${onDays} 天、停 ${offDays} 天`,
    weekdays: `每周${weekdays.join('、')}`,
  }[type]
  const list = (texts: string) =>
    texts
      .split(';')
      .map((text) => text.trim())
      .filter(Boolean)
  // A semicolon means the dose differs by time of day: "1;2" with 片 gives "按次 1片 / 2片", while a
  // plain "1" gives "每次 1片".
  const amount = dose.includes(';')
    ? `按次 ${list(dose)
        .map((each) => each + unit)
        .join(' / ')}`
    : `每次 ${dose}${unit}`
  // For a long-term reminder the end date is left out, and the range stops after its start.
  const hasEnd = endDate && !isLongTerm(endDate, startDate)
  const range = `${startDate && `，${monthDay(startDate, today)}起`}${hasEnd ? `～${monthDay(endDate, today)}` : ''}`
  return `${frequency} · ${list(medicineTimes).join('、')} · ${amount}（日 ${dosePerDay}${unit}）${range}`
}

export interface CalendarCell {
  /** YYYY-MM-DD; empty: the month has not begun */
  key: string
  day: number
  use?: DayUse
}

/** The months of a calculation, "2025-03" each. */
export function monthsOf(days: readonly DayUse[]): string[] {
  const [first, last] = [days[0], days.at(-1)].map((use) => use?.day ?? '')
  if (!first || !last) return []
  const [year = 0, month = 1] = first.split('-').map(Number)
  const [lastYear = 0, lastMonth = 1] = last.split('-').map(Number)
  // Both ends count: from 2025-11 to 2026-02 this is 12 + 2 - 11 + 1 = 4.
  const count = (lastYear - year) * 12 + lastMonth - month + 1
  return Array.from({ length: count }, (_, at) => {
    // Counted from 0 so that the division carries the year: from November 2025 the third place is
    // 12, which gives 2026-01.
    const place = month - 1 + at
    return formatDateParts(year + Math.floor(place / 12), (place % 12) + 1, 1).slice(0, 7)
  })
}

/** The days of a month, Monday first. */
export function monthCells(month: string, days: readonly DayUse[]): CalendarCell[] {
  const [year = 0, number = 1] = month.split('-').map(Number)
  const first = `${month}-01`
  // With Sunday as 0, the shift by 6 leaves no blank before a Monday and six before a Sunday.
  const blanks = Array.from({ length: (weekdayOf(first) + 6) % 7 }, (): CalendarCell => ({ key: '', day: 0 }))
  // The list holds every day from its first one on.
  const offset = dayNumber(first) - dayNumber(days[0]?.day)
  // If the list starts on the 10th of this month, offset is -9: the first nine cells read negative
  // indexes and get no use, the tenth reads days[0].
  const cells = Array.from({ length: daysInMonth(year, number - 1) }, (_, at): CalendarCell => {
    return { key: formatDateParts(year, number, at + 1), day: at + 1, use: days[offset + at] }
  })
  return [...blanks, ...cells]
}

const soon = ['今天', '明天', '后天']
/**
 * A past day, or one more than two days ahead, finds no word and is shown as the date itself.
 */
export const endLabelText = (day: string, today: string): string => soon[dayDiff(day, today)] ?? day
export const weekText = (day: string): string => `周${weekDaily[weekdayOf(day)]}`

/**
 * A plan that ends goes before the stock warning. Otherwise only a difference of 0, 1 or 2 days
 * finds a text; an empty end date or other distance gives no notice.
 */
export function noticeOf(
  { endDate, planEndDate }: MedicineEndTrace,
  today: string,
): { text: string; isWarning: boolean } | undefined {
  if (planEndDate) return { text: `用药计划${planEndDate}到期，其后日期为理论推算`, isWarning: false }
  const texts = ['今天就是最后一天了，请尽快补充药品', '药品明天服完，请尽快补充', '药品后天服完，请及时补充']
  const text = endDate && texts[dayDiff(endDate, today)]
  return text ? { text, isWarning: true } : undefined
}
