/*
 * Checks which stage of a course counts on a day, when the course has no card, and how its end is
 * worded, with stages out of order and dates in mixed formats.
 */
import { expect, it } from 'vitest'
import type { Remind, TreatmentCourse } from '@/contract/remind.ts'
import { visibleCourseList } from './courses.ts'

const stage = (remindTime: string, remindTimeEnd: string, rest: Partial<Remind> = {}) =>
  ({ remindTime, remindTimeEnd, createTime: '2025-02-20 09:00:00', dose: '2', unit: '片', ...rest }) as Remind
const course = (...stages: Remind[]) =>
  ({
    id: 1,
    medicineName: '降压疗程',
    remindTime: '2025-03-01',
    remindTimeEnd: '2025-03-25',
    childRemindList: stages,
  }) as TreatmentCourse

// They overlap, and come in any order.
const overlapping = course(stage('2025/03/05', '2025-03-20 08:00:00', { dose: '' }), stage('2025-03-01', '2025-03-10'))

// On 7 March both stages run: the one begun on the 5th wins and is number 2 by start. Its empty
// dose reads "--".
it.each([
  ['2025-03-03', 1, '每次2片'],
  ['2025-03-07', 2, '每次--片'],
])('on %s the stage that began last is in force', (day, stageIndex, stageDoseText) => {
  expect(visibleCourseList([overlapping], day)).toMatchObject([
    { stageIndex, stageTotal: 2, stageDoseText, endText: '3月25日结束' },
  ])
})

it('shows only while one of its stages runs, and says how long', () => {
  expect(visibleCourseList([overlapping], '2025-03-21')).toEqual([])
  expect(visibleCourseList([course()], '2025-03-03')).toEqual([])
  const endless = (end: string) => visibleCourseList([course(stage('2025-03-01', end))], '2025-03-03')[0]?.endText
  // The first end lies eleven years after createTime; the second falls short, so the course's own
  // end is told.
  expect([endless('2036-02-20'), endless('2035-12-31')]).toEqual(['长期有效', '3月25日结束'])
  // Without an end the course runs on its first day only.
  const { remindTimeEnd: _none, ...open } = course(stage('2025-03-01', ''))
  expect(['2025-03-01', '2025-03-02'].map((day) => visibleCourseList([open as TreatmentCourse], day).length)).toEqual([
    1, 0,
  ])
})
