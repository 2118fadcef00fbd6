/*
 * Checks how reminders are gathered into the members a traveller can pick, and how a shift in
 * minutes is worded.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { deltaText, travelMembers } from './travelMembers.ts'

const remind = (id: number, takeTime: string, changes: Partial<Remind> = {}) =>
  ({ id, takeTime, takeUser: 5, nickName: '本人', ...changes }) as Remind

test('members stand with what can be moved of theirs', () => {
  const reminds = [
    remind(1, '08:00', { takeUser: '', nickName: '' }),
    remind(2, '08:00'),
    remind(3, '08:00'),
    remind(4, '08:00', { isCutOff: 1 }),
    remind(5, '08:00', { takeUser: 6, isShare: true, isEdit: false }),
    remind(6, '08:00', { takeUser: 7, userId: 3, nickName: '妈妈' }),
    remind(7, '08:00', { takeUser: 12, userId: 3, nickName: '妈妈', isShare: true, isEdit: true }),
    remind(8, '08:00', { takeUser: 13, isShare: true, isEdit: true }),
  ]
  // Reminder 4 is cut off and 5 may not be edited, so neither counts; 6 and 7 name the same
  // account 3 and become one member. The empty id comes last although its reminder is first:
  // number-like keys of an object go before others.
  expect(travelMembers(reminds, 1)).toEqual([
    { ids: ['5'], name: '本人', count: 2, isOnHisOwn: false },
    { ids: ['7', '12'], name: '妈妈', count: 2, isOnHisOwn: true },
    { ids: ['13'], name: '他人', count: 1, isOnHisOwn: true },
    { ids: [''], name: '未指定用药人', count: 1, isOnHisOwn: false },
  ])
  expect(travelMembers(reminds, 3)[1]).toMatchObject({ name: '本人', isOnHisOwn: false })
})

// 135 minutes are 2.25 hours, rounded to 2.3.
test.each([
  [0, '无需平移（已在东八区）'],
  [420, '+7 小时'],
  [150, '+2.5 小时'],
  [-60, '-1 小时'],
  [135, '+2.3 小时'],
])('%i minutes are "%s"', (minutes, text) => expect(deltaText(minutes)).toBe(text))
