import type { DayRules } from './daySchedule.ts'
import { lastDay } from './dueDays.ts'

/** In what some screens judge a day otherwise than the home screen. All others judge as that does. */

export const memberDayRules: DayRules = {
  end: 'stop',
  until: (remind) => lastDay(remind, 'first'),
  pauseEnd: 'paused',
}
export const reportRules = { end: 'stop' } as const satisfies DayRules
export const calendarRules = { end: 'stop', pauseEnd: 'paused' } as const satisfies DayRules
