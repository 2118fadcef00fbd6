/*
 * Checks how stored reminder and visit times become a lead in words and turn back into a reminder
 * time, and which days the quick choices yield.
 */
import { expect, test } from 'vitest'
import { leadOf, leadText, quickDays, remindTimeOf, storedLead } from './visitTimes.ts'

test.each([
  ['2024-05-01 09:00:00', '2024-05-01 09:00:00', '准时'],
  ['', '2024-05-01 09:00:00', '准时'],
  ['2024-05-01 07:30:00', '2024-05-01 09:00:00', '2小时前'],
  ['2024-04-30 22:00:00', '2024-05-01 01:00:00', '3小时前'],
  ['2024-05-01 09:00:00', '2024-05-02 09:00:00', '1天前'],
  ['2024-05-01 09:00:00', '2024-05-04 09:00:00', '3天前'],
])(
  'a reminder at "%s" of a visit at %s reads %s, and saving it untouched keeps its time',
  (remindTime, consultationTime, text) => {
    const lead = storedLead({ remindTime, consultationTime })
    expect(leadText(lead)).toBe(text)
    // An empty reminder comes back as the visit's own time. For 07:30 the words round to 2 hours
    // but the lead keeps 90 minutes, and 09:00 less 90 minutes is 07:30 again.
    expect(remindTimeOf(consultationTime, lead)).toBe(remindTime || consultationTime)
  },
)

test('a lead may reach into the day before, the month and the year before', () => {
  expect(remindTimeOf('2024-05-04 01:00:00', leadOf(3, '小时'))).toBe('2024-05-03 22:00:00')
  expect(remindTimeOf('2024-01-03 09:00:00', leadOf(7, '天'))).toBe('2023-12-27 09:00:00')
})

test('a month after the 31st is the last day of a shorter month', () => {
  expect(quickDays.map(({ of }) => of('2024-01-31'))).toEqual(['2024-02-03', '2024-02-07', '2024-02-29', '2024-04-30'])
})
