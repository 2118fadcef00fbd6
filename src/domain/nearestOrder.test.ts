/*
 * Both tests build reminders through `dayCard`, sort the cards with one of the two orders at a
 * fixed moment, and compare the medicine names. The cards enter in an order other than the
 * expected one, so a sort that leaves them alone fails. Ties are not covered here.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { dayCard } from './daySchedule.ts'
import { calendarOrder, memberOrder } from './nearestOrder.ts'

const day = '2025-03-05'
/**
 * `rest` is spread last, so it overrides any default, including the `clockList` built from
 * `taken`.
 */
const card = (medicineName: string, takeTime: string, taken: string[] = [], rest: Partial<Remind> = {}) =>
  dayCard(
    {
      id: 1,
      medicineName,
      takeTime,
      dose: '1',
      unit: '片',
      remindTime: '2025-01-06',
      createTime: '2025-01-06 07:00:00',
      takeUser: 1,
      nickName: '妈妈',
      clockList: taken.map((clockTime) => ({
        id: 1,
        remindId: 1,
        clockDate: day,
        clockTime,
        createTime: `${day} ${clockTime}:00`,
      })),
      ...rest,
    },
    day,
    null,
    undefined,
    { end: 'stop', pauseEnd: 'paused' },
  )!

// At 10:00, minute 600, "noon" has open doses at 420 and 720; 720 is nearer and becomes its key.
// Cards then sort by that minute, not by the distance: 0, 720, 1200. The pause ended at 09:00 that
// day, yet the card still counts as paused.
test('what can still be taken comes first, by the open dose that is nearest to now', () => {
  const cards = [
    card('ended', '10:00', [], { isCutOff: 1 }),
    card('paused', '10:00', [], {
      remindPauseRecordList: [{ createTime: '2025-03-04 08:00:00', endTime: `${day} 09:00:00` }],
    }),
    card('done', '09:00', ['09:00']),
    card('evening', '08:00;20:00', ['08:00']),
    card('noon', '07:00;12:00'),
    card('midnight', '00:00'),
  ]
  expect(memberOrder(cards, new Date(2025, 2, 5, 10, 0)).map(({ medicineName }) => medicineName)).toEqual([
    'midnight',
    'noon',
    'evening',
    'done',
    'paused',
    'ended',
  ])
})

// At 12:00 "earlier" is keyed by 11:00, 60 minutes away, not by 07:00. "done" has no open dose and
// so an infinite key, but stays ahead of "hers", because ownership is compared first. A shared
// reminder is not the user's own, even with `isOneself` set.
test('the health calendar puts the own reminders first, and of each person the next open dose', () => {
  const own = { isOneself: '1' } as const
  const cards = [
    card('hers', '10:00'),
    card('of a stranger', '12:00', [], { ...own, isShare: '1' }),
    card('done', '09:00', ['09:00'], own),
    card('later', '13:00', [], own),
    card('earlier', '07:00;11:00', [], own),
    card('at midnight', '00:00', [], own),
  ]
  const order = calendarOrder(cards, new Date(2025, 2, 5, 12, 0), 1)
  expect(order.map(({ medicineName }) => medicineName)).toEqual([
    'at midnight',
    'earlier',
    'later',
    'done',
    'hers',
    'of a stranger',
  ])
})
