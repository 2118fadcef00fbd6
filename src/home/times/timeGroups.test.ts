/*
 * Checks how the doses of a day are grouped by time, for the list and for the icons. Plans become
 * cards through the real daySchedule, and groups are read back as short lines of text, so a whole
 * arrangement is compared at once. The later tests hand an earlier arrangement in as before and
 * check that doses keep their places while their states change.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { daySchedule, goneCard } from '@/domain/daySchedule.ts'
import { stateWord } from '@/widgets/remind/cardText.ts'
import { cancelList, iconGroups, listGroups } from './timeGroups.ts'
import type { TimeGroup } from './timeGroups.ts'

const day = '2025-03-05'
/**
 * The fixed remindId does not matter here: a clock-in counts for the reminder whose clockList
 * holds it.
 */
const taken = (...times: string[]) =>
  times.map((clockTime) => ({ id: 1, remindId: 1, clockDate: day, clockTime, createTime: `${day} ${clockTime}:00` }))

/** The first card of the day comes first here. */
const cardsOf = (...reminds: Partial<Remind>[]) =>
  daySchedule(
    reminds.map(
      (fields, at) =>
        ({
          id: at + 1,
          medicineName: '药',
          dose: '1',
          remindTime: '2025-03-01',
          createTime: `2025-03-01 10:00:0${9 - at}`,
          ...fields,
        }) as Remind,
    ),
    day,
  ).cards

/**
 * Paused the day before the shown one, so its doses no longer run on that day.
 */
const paused = { remindPauseRecordList: [{ createTime: '2025-03-04 08:00:00' }] } as Partial<Remind>
const ended = {
  isCutOff: 1,
  remindFeedbackList: [{ effectStatus: '1', takePeriodEnd: `${day} 23:00:00` }],
} as unknown as Partial<Remind>

/** "08:00 1 2✓": the doses of a time by the ids of their reminders. */
const read = (groups: TimeGroup[]) =>
  groups.map(({ time, rows, isPunch }) =>
    [time, ...rows.map(({ card, slot }) => `${card.id}${slot.isSelect ? '✓' : ''}`), isPunch ? 'done' : '']
      .join(' ')
      .trim(),
  )

// In the last case the settled time reads "done" without a tick: listGroups marks settled groups
// as complete from the start, because nobody waits for their doses.
test.each([
  {
    what: 'times in their order, whatever that of the cards',
    reminds: [{ takeTime: '20:00' }, { takeTime: '08:00;20:00' }],
    active: ['08:00 2', '20:00 1 2'],
    settled: [],
  },
  {
    what: 'what was taken goes below',
    reminds: [{ takeTime: '08:00;20:00', clockList: taken('08:00') }, { takeTime: '08:00' }],
    active: ['08:00 2', '20:00 1'],
    settled: ['08:00 1✓ done'],
  },
  {
    what: 'unless the user wants it to stay',
    foldClocked: false,
    reminds: [{ takeTime: '08:00;20:00', clockList: taken('08:00') }],
    active: ['08:00 1✓ done', '20:00 1'],
    settled: [],
  },
  {
    what: 'nobody waits for the doses of paused and ended reminders',
    foldClocked: false,
    reminds: [{ takeTime: '08:00', ...paused }, { takeTime: '08:00', ...ended }, { takeTime: '08:00' }],
    active: ['08:00 3'],
    settled: ['08:00 1 2 done'],
  },
])('the list: $what', ({ reminds, active, settled, foldClocked = true }) => {
  const groups = listGroups(cardsOf(...reminds), { foldClocked })
  expect([read(groups.active), read(groups.settled)]).toEqual([active, settled])
})

test('what is taken back as one leaves paused reminders alone', () => {
  const clockList = taken('08:00')
  const { settled } = listGroups(
    cardsOf({ takeTime: '08:00', clockList }, { takeTime: '08:00', clockList, ...paused }),
    { foldClocked: true },
  )
  // Both doses are ticked and settle under one time, but only the one whose reminder still runs
  // may be taken back.
  expect(cancelList(settled[0]!).map(({ card }) => card.id)).toEqual([1])
})

test('the icons: done times come last', () => {
  const cards = cardsOf({ takeTime: '08:00;20:00', clockList: taken('08:00') }, { takeTime: '08:00;21:00', ...paused })
  // Reminder 2 is paused, so it doesn't hinder 08:00 from being done. Alone at 21:00 it makes that
  // time paused, not done, and so it stays among the times that come first.
  expect(read(iconGroups(cards))).toEqual(['20:00 1', '21:00 2', '08:00 1✓ 2 done'])
})

test('while the hand is at work no dose leaves its place, whatever is taken, taken back, stopped, deleted or added', () => {
  const plans: Partial<Remind>[] = [
    { takeTime: '08:00;20:00', clockList: taken('20:00') },
    { takeTime: '08:00' },
    { takeTime: '09:00' },
    { takeTime: '09:00' },
  ]
  const first = cardsOf(...plans)
  const [one, , three] = plans
  // Reminder 1 gets a tick at 08:00 and loses that of 20:00, 2 is deleted, 3 stays, 4 is paused,
  // and 9 is new with a time that already has a group.
  const later = cardsOf({ ...one, clockList: taken('08:00') }, { takeTime: '07:00;08:00', id: 9 }, three!, {
    takeTime: '09:00',
    ...paused,
  })
  const options = { foldClocked: true }
  const { active, settled } = listGroups(later, { ...options, before: listGroups(first, options) })
  // The deleted 2 leaves its row at 08:00 but no longer counts, so the tick of 1 completes that
  // time. Reminder 9 gets groups of its own at the end, even a second 08:00, since joining the old
  // one would shift rows under the finger. The settled 20:00 stays below and keeps its mark
  // although its tick is gone: only active groups are worked out anew.
  expect([read(active), read(settled)]).toEqual([
    ['08:00 1✓ 2 done', '09:00 3 4', '07:00 9', '08:00 9'],
    ['20:00 1 done'],
  ])
  // The icons work out every group anew, so 20:00 keeps its place but is open again.
  expect(read(iconGroups(later, iconGroups(first)))).toEqual([
    '08:00 1✓ 2 done',
    '09:00 3 4',
    '20:00 1',
    '07:00 9',
    '08:00 9',
  ])
})

test('a dose that was moved meanwhile says where it stood when it is to be taken: it is not cancelled', () => {
  const before = iconGroups(cardsOf({ takeTime: '08:00;20:00' }, { takeTime: '08:00' }))
  // The same reminder 1, now at 09:00 instead of 08:00. Its old row finds no dose with the key "1
  // 08:00", but a running card with its id, and from that comes the new time.
  const [moved] = cardsOf({ takeTime: '09:00;20:00' })
  const wordsFor = (cards: Parameters<typeof iconGroups>[0]) =>
    iconGroups(cards, before)[0]!.rows.map(({ card }) => stateWord(card))
  expect(wordsFor([moved!])).toEqual(['改为 09:00', '已取消'])
  // A card that is itself gone is no running successor, so the row may not point to 09:00.
  expect(wordsFor([goneCard(moved!)])).toEqual(['已取消', '已取消'])
})
