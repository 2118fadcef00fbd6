/*
 * Checks courseNamesOf on answers that have first passed through checkedData, as a list, wrapped,
 * or null.
 */
import { expect, it } from 'vitest'
import type { TreatmentCourse } from '@/contract/remind.ts'
import { checkedData } from '@/contract/replies.ts'
import { courseNamesOf } from './courseNames.ts'

/**
 * Only 5 and 7 get names: 7 arrives as remindId, 8 has an empty course name, and null entries or
 * lists must not throw.
 */
const courses = [
  { medicineName: '幽门螺杆菌疗程', childRemindList: [{ id: 5 }, null, { remindId: 7 }, {}] },
  { medicineName: '', childRemindList: [{ id: 8 }] },
  { medicineName: '感冒', childRemindList: null },
]
const names = { 5: '幽门螺杆菌疗程', 7: '幽门螺杆菌疗程' }

it.each([
  ['a list', courses, names],
  ['a list within an answer', { code: 200, data: courses }, names],
  ['nothing', null, {}],
])('%s', (_, answer, expected) => {
  const received = checkedData('GET', '/remind/getCourseRemindClockList', structuredClone(answer))
  expect(courseNamesOf(received as TreatmentCourse[])).toEqual(expected)
})
