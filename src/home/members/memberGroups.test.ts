/*
 * Checks how the cards of a day are gathered by person, and which status a card gets from its
 * taken and late doses.
 */
import { expect, test } from 'vitest'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { memberGroups, takenStatus } from './memberGroups.ts'

/**
 * One slot for each mark: "100" is 08:00 taken, with 20:00 and 21:00 open. There are times for
 * three marks.
 */
const slots = (taken: string) =>
  [...taken].map((mark, at) => ({ isSelect: mark === '1', newTime: ['08:00', '20:00', '21:00'][at] }))
const card = (fields: object, taken = '0') => ({ takeTimeList: slots(taken), ...fields }) as unknown as ShownCard

test('people are known by their account, else by their record, and the user comes first', () => {
  const groups = memberGroups(
    [
      card({ id: 1, takeUser: 5, userId: '77', nickName: '妈妈' }),
      card({ id: 2, takeUser: 6, userId: 77, nickName: '母亲' }),
      card({ id: 3, takeUser: 7, userId: '0', nickName: '小宝' }),
      card({ id: 4, takeUser: 8, userId: '', nickName: '' }),
      card({ id: 5, takeUser: 9, userId: 'undefined', nickName: '我', isOneself: '1' }),
      // Planned for the user by somebody else.
      card({ id: 6, takeUser: 10, userId: 1, nickName: '老爸' }),
    ],
    '1',
  )
  // 77 matches as text and as number, and the group keeps its first name. "0", "" and "undefined"
  // are no accounts, so those cards go by `takeUser`. Card 6 joins the user's own through the
  // login "1".
  expect(groups.map(({ nickName, cards }) => [nickName, ...cards.map(({ id }) => id)])).toEqual([
    ['本人', 5, 6],
    ['妈妈', 1, 2],
    ['小宝', 3],
    ['未知', 4],
  ])
})

// At noon the open dose of 08:00 is late, which gives 3; a day ahead nothing is late yet.
test.each([
  ['111', '2027-03-10', 1],
  ['100', '2027-03-10', 2],
  ['00', '2027-03-10', 3],
  ['00', '2027-03-09', 3],
  ['00', '2027-03-11', 0],
])('doses taken as in "%s" on %s: %i', (taken, day, status) =>
  expect(takenStatus(card({}, taken), day, new Date('2027-03-10T12:00'))).toBe(status),
)

test('a dose of the evening does not look missed in the morning', () => {
  // Twelve minutes after 08:00 that dose is not late either.
  expect(takenStatus(card({}, '00'), '2027-03-10', new Date('2027-03-10T08:12'))).toBe(0)
})
