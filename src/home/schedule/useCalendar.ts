import { ref, shallowRef } from 'vue'
import { buildCalendarWeeks, calcStreakFromDays } from '@/domain/dayStatus.ts'
import type { CalendarCell, DayStatus } from '@/domain/dayStatus.ts'
import { now, today } from '@/shell/time/now.ts'

/** Reads a span of days, and tells the status of each. Undefined: they can't be read. */
export type ReadStatuses = (begin: string, end: string) => Promise<((day: string) => DayStatus) | undefined>

/** The month in the calendar drawer, of what the screen shows. The shown day keeps its own records. */
export function useCalendar(readStatuses: ReadStatuses, getWeekList: (day: string) => Promise<unknown>) {
  const calendarDrawerVisible = ref(false)
  const calendarWeeks = shallowRef<CalendarCell[][]>([])
  const calendarYear = ref(0)
  /** 1 to 12 */
  const calendarMonth = ref(0)
  /** undefined while it isn't known */
  const calendarStreak = ref<number>()
  let request = 0

  /** The grid shows at once, and its statuses when the reminders have come: unless another month is wanted by then. */
  async function buildCalendarData(year: number, month: number): Promise<void> {
    const own = ++request
    const weeks = buildCalendarWeeks(year, month, today.value)
    calendarYear.value = year
    calendarMonth.value = month
    calendarWeeks.value = weeks

    const cells = weeks.flat()
    const statusOf = await readStatuses(cells[0]!.formatTime, cells.at(-1)!.formatTime)
    if (!statusOf || own !== request) return
    calendarWeeks.value = weeks.map((week) => week.map((cell) => ({ ...cell, dayStatus: statusOf(cell.formatTime) })))
    calendarStreak.value = calcStreakFromDays(calendarWeeks.value.flat(), today.value)
  }

  function openCalendarDrawer(): void {
    const present = now()
    calendarDrawerVisible.value = true
    // It may have been counted for the other tab.
    calendarStreak.value = undefined
    void buildCalendarData(present.getFullYear(), present.getMonth() + 1)
  }

  function changeCalendarMonth(step: 1 | -1): void {
    const shown = new Date(calendarYear.value, calendarMonth.value - 1 + step)
    void buildCalendarData(shown.getFullYear(), shown.getMonth() + 1)
  }

  function pickCalendarWeek(date: string): void {
    calendarDrawerVisible.value = false
    void getWeekList(date)
  }

  return {
    calendarDrawerVisible,
    calendarWeeks,
    calendarYear,
    calendarMonth,
    calendarStreak,
    openCalendarDrawer,
    changeCalendarMonth,
    pickCalendarWeek,
  }
}
