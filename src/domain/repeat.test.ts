/*
 * Sets the same repeat fields before the due-day check, the wording, the phone's calendar rule and
 * the stock forecast, and compares their four answers in one go. A row fails as soon as one of
 * them reads the fields otherwise than the rest. Malformed and contradictory fields are among the
 * rows, since they too must mean the same to all four.
 */
import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from './days.ts'
import { isPlannedOn } from './dueDays.ts'
import { calendarRecurrence, localReminderWeeks } from './recurrence.ts'
import { canBeLocal } from './remindPhone.ts'
import type { RepeatFields } from './repeat.ts'
import { repeatText } from './repeatText.ts'
import { stockDays } from './stockTip.ts'

const daily = '3 4 5 6 7 8 9 10 11 12'
/**
 * JSON text, not an array. Naming all seven days restricts nothing, so its row expects the same as
 * no fields at all.
 */
const everyWeekday = '["一","二","三","四","五","六","日"]'

// From Monday, 3 March 2025. "phone": what its calendar, and its own reminders where they can, are told.
it.each<[RepeatFields, days: string, text: string, phone: string, lasts: number]>([
  [{}, daily, '每天', 'DAILY, ', 10],
  [{ executeFrequency: '', repeatFrequency: '0', repeatWeekFrequency: '[]' }, daily, '每天', 'DAILY, ', 10],
  [{ repeatFrequency: 'x', executeFrequency: -1, repeatWeekFrequency: '?' }, daily, '每天', 'DAILY, ', 10],
  [{ repeatFrequency: '2' }, '3 6 9 12', '每隔2天', 'DAILY,interval=3,', 30],
  [{ executeFrequency: 1, repeatFrequency: 2 }, '3 6 9 12', '每隔2天', 'DAILY,interval=3,', 30],
  [{ executeFrequency: '2', repeatFrequency: 1 }, '3 4 6 7 9 10 12', '服2天停1天', 'DAILY,', 15],
  [{ repeatWeekFrequency: '["五","一"]' }, '3 7 10', '每周一、周五', 'WEEKLY;WKST=SU;BYDAY=MO,FR; MO,FR', 35],
  [{ repeatWeekFrequency: everyWeekday }, daily, '每天', 'DAILY, ', 10],
  // Take days without rest are no cycle, and never hide weekdays.
  [{ executeFrequency: 3 }, daily, '每天', 'DAILY, ', 10],
  [
    { executeFrequency: 1, repeatFrequency: '', repeatWeekFrequency: '["一"]' },
    '3 10',
    '每周一',
    'WEEKLY;WKST=SU;BYDAY=MO; MO',
    70,
  ],
  [{ executeFrequency: 5, repeatWeekFrequency: '一' }, '3 10', '每周一', 'WEEKLY;WKST=SU;BYDAY=MO; MO', 70],
  [{ repeatFrequency: 1, repeatWeekFrequency: '["四"]' }, '3 5 7 9 11', '每隔一天', 'DAILY,interval=2,', 20],
])('%j comes on the same days wherever it is read', (fields, days, text, phone, lasts) => {
  // One dose of 1 on a due day makes a stock of 10 last ten due days: on Mondays and Fridays that
  // is 10 × 7 / 2 = 35 calendar days.
  const remind = { ...fields, remindTime: '2025-03-03', takeTime: '08:00', dose: 1 } as Remind
  const due = Array.from({ length: 10 }, (_, at) => at).filter((at) => isPlannedOn(remind, addDays('2025-03-03', at)))
  // The space is added even when the list of weeks is empty: "DAILY, " with it means that the
  // phone can remind by itself, "DAILY," without it that it can't.
  const weeks = canBeLocal(remind) ? ` ${localReminderWeeks(remind, 'IOS').join()}` : ''
  expect({
    days: due.map((at) => at + 3).join(' '),
    text: repeatText(remind, '每天'),
    phone: calendarRecurrence(remind, 'IOS').rule + weeks,
    lasts: stockDays(remind, 10),
  }).toEqual({ days, text, phone, lasts })
})
