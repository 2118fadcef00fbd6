import { expect, it } from 'vitest'
import { courseNamesOf } from './courseNames.ts'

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
])('%s', (_, answer, expected) => expect(courseNamesOf(answer)).toEqual(expected))
