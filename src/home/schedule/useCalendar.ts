import { ref, shallowRef } from 'vue'
import { buildCalendarWeeks, calcStreakFromDays, evaluateDay } from '@/domain/dayStatus.ts'
import type { CalendarCell } from '@/domain/dayStatus.ts'
import { minute, now, today } from '@/shell/now.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import type { DayReminders } from './useDayReminders.ts'

/** The month in the calendar drawer. It reads its own records: the shown day keeps its. */
export function useCalendar(day: Pick<DayReminders, 'getAllList' | 'getWeekList' | 'memberName'>) {
  const calendarDrawerVisible = ref(false)
  const calendarWeeks = shallowRef<CalendarCell[][]>([])
  const calendarYear = ref(0)
  /** 1 to 12 */
  const calendarMonth = ref(0)
  const calendarStreak = ref(0)
  let request = 0

  /** The grid shows at once, and its statuses when the reminders have come: unless another month is wanted by then. */
  async function buildCalendarData(year: number, month: number): Promise<void> {
    const own = ++request
    const weeks = buildCalendarWeeks(year, month, today.value)
    calendarYear.value = year
    calendarMonth.value = month
    calendarWeeks.value = weeks

    const cells = weeks.flat()
    const span = await day.getAllList(cells[0]!.formatTime, cells.at(-1)!.formatTime)
    if (!span || own !== request) return
    const name = day.memberName.value
    const reminds = name === undefined ? span.reminds : span.reminds.filter(({ nickName }) => nickName === name)
    const tz = tzAdapterState.getState()
    const evaluate = (cell: CalendarCell) => ({ ...cell, dayStatus: evaluateDay(reminds, cell.formatTime, minute.value, tz).dayStatus })
    calendarWeeks.value = weeks.map((week) => week.map(evaluate))
    calendarStreak.value = calcStreakFromDays(calendarWeeks.value.flat(), today.value)
  }

  function openCalendarDrawer(): void {
    const present = now()
    calendarDrawerVisible.value = true
    void buildCalendarData(present.getFullYear(), present.getMonth() + 1)
  }

  function changeCalendarMonth(step: 1 | -1): void {
    const shown = new Date(calendarYear.value, calendarMonth.value - 1 + step)
    void buildCalendarData(shown.getFullYear(), shown.getMonth() + 1)
  }

  function pickCalendarWeek(date: string): void {
    calendarDrawerVisible.value = false
    void day.getWeekList(date)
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
