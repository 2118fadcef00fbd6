/*
 * Damaged records are sent down the path that server replies take: `checkedData` cleans them,
 * `daySchedule` and `orderCards` turn them into cards, and `evaluateDay` judges the day. One
 * complete record, `sound`, is the base from which the tests derive their variants. They check
 * that damage stays within its record, that repair keeps the remaining fields, that missing lists
 * are filled from a known record, and that the check stays fast.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { checkedData } from '@/contract/replies.ts'
import { orderCards } from './cardOrder.ts'
import { daySchedule } from './daySchedule.ts'
import { evaluateDay } from './dayStatus.ts'
import { remindOfDetails } from './doseClock.ts'
import { withKnownLists } from './knownLists.ts'

/** One odd record must cost nobody the doses of the others. */

beforeAll(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

const day = '2025-03-05'
/**
 * Without a zone this is local time. It lies between the two take times, so 09:00 is taken and
 * 20:00 still open.
 */
const now = new Date(`${day}T10:00:00`)
const time = `${day} 09:05:00`

const sound = {
  id: 1,
  medicineName: '二甲双胍',
  takeTime: '09:00;20:00',
  dose: '1;2',
  unit: '片',
  nickName: '本人',
  takeUser: 5,
  createTime: '2025-03-01 10:00:00',
  remindTime: '2025-03-01',
  remindTimeTime: '08:00',
  remindTimeEnd: '2030-01-01',
  remindTimeEndTime: '23:59',
  executeFrequency: 3,
  repeatFrequency: 0,
  repeatWeekFrequency: '["三"]',
  isPause: 0,
  isCutOff: 0,
  isAsNeed: 0,
  remindType: '',
  calendarId: '1,2',
  userId: 7,
  image: 'medicine_1.png',
  clockList: [{ id: 3, remindId: 1, clockDate: day, clockTime: '09:00', createTime: time, dose: '1' }],
  remindTakeTimeList: [{ takeTime: '09:00;20:00', dose: '1;2', createTime: '2025-03-01 10:00:00' }],
  remindPauseRecordList: [{ createTime: '2025-03-02 10:00:00', endTime: '2025-03-03 10:00:00' }],
  remindFeedbackList: [
    {
      id: 4,
      remindId: 1,
      effectDesc: '已停服,1',
      recordStatus: '0',
      createTime: '2025-03-02 10:00:00',
      takePeriodStart: time,
      takePeriodEnd: time,
    },
  ],
}
const other = { ...sound, id: 2 }

/**
 * The clone gives `checkedData` an input of its own, so whatever it does to it can't reach the
 * constants that later cases share.
 */
const received = (reminds: unknown) =>
  checkedData('GET', '/remind/getRemindClockList', structuredClone(reminds)) as Remind[]
const cardsOf = (reminds: Remind[]) => orderCards(daySchedule(reminds, day).cards, '4', day, now)

/**
 * Each value is wrong for at least some fields: missing, of another type, broken JSON such as "{",
 * or a list whose entries are odd. A value may be valid for one field and odd for another; the
 * test asks only that the neighbour survives.
 */
const oddValues = [
  undefined,
  null,
  '',
  0,
  -1,
  1_741_140_000_000,
  true,
  'x',
  '{',
  [],
  [null],
  [0],
  ['x'],
  {},
  [{}],
  [[]],
]

it('draws the other reminders whatever one field of one record holds', () => {
  const [expected] = cardsOf(received([other]))
  // Guards the comparison below: were no card drawn at all, `expected` would be undefined and
  // every lookup that finds nothing would match it.
  expect(expected).toMatchObject({ id: 2, takeTimeList: [{ isSelect: true }, { isSelect: false }] })

  // Picks the fields that hold lists, with their first entry as the pattern for damage one level
  // down.
  const lists = Object.entries(sound).flatMap(([name, value]) =>
    Array.isArray(value) ? [{ name, entry: value[0]! as object }] : [],
  )
  // For each odd value: the whole record replaced, then each of its 26 fields, then each of the 18
  // fields of the list entries. That makes 45 variants for each of 16 values, 720 records.
  const odd = oddValues.flatMap((value) => [
    value,
    ...Object.keys(sound).map((name) => ({ ...sound, [name]: value })),
    ...lists.flatMap(({ name, entry }) =>
      Object.keys(entry).map((field) => ({ ...sound, [name]: [{ ...entry, [field]: value }] })),
    ),
  ])
  for (const record of odd) {
    const reminds = received([record, other])
    // Names the failing record in the message. JSON leaves out a field that is undefined, so a
    // field lacking there is the odd one.
    const told = JSON.stringify(record)
    expect(
      cardsOf(reminds).find(({ id }) => id === 2),
      told,
    ).toEqual(expected)
    expect(() => evaluateDay(reminds, day, now), told).not.toThrow()
  }
  // Hundreds of records: a busy machine takes its time.
}, 30_000)

it('loses no more of a record than what is odd', () => {
  const { clockList, ...rest } = sound
  // The number is 02:00 UTC on 5 March 2025 and comes back as 10:00, the time at UTC+8. The null
  // entry is dropped while the real dose beside it stays, the numeric `calendarId` becomes text,
  // and the object in place of a list counts as missing.
  const [remind] = received([
    { ...rest, createTime: 1_741_140_000_000, calendarId: 12, clockList: [null, ...clockList], remindTakeTimeList: {} },
  ])
  expect(remind).toEqual({
    ...sound,
    createTime: '2025-03-05 10:00:00',
    calendarId: '12',
    remindTakeTimeList: undefined,
  })
  // A reply that is no list gives an empty one, and entries without usable content vanish instead
  // of becoming blank reminders.
  expect([received(null), received({}), received([null, {}, 'x'])]).toEqual([[], [], []])
})

it('keeps the known lists of a record that comes without them', () => {
  const known = received([sound])[0]!
  const [lacking] = received([{ ...sound, clockList: undefined, remindPauseRecordList: null }])
  expect(withKnownLists(lacking!, () => known)).toEqual(sound)
  expect(remindOfDetails(known, { remind: lacking! })).toEqual(sound)
  // An empty list is an answer, not a gap: filling it from the known record would bring back doses
  // that are no longer there.
  expect(withKnownLists({ ...lacking!, clockList: [] }, () => known).clockList).toEqual([])
})

it('is quick enough for 200 reminders with a week of doses', () => {
  const reminds = Array.from({ length: 200 }, (_, id) => ({
    ...sound,
    id,
    clockList: Array.from({ length: 28 }, () => ({ ...sound.clockList[0] })),
  }))
  // The copy is made before the clock starts, so only the check of 200 records with 28 doses each,
  // 5600 in all, is measured.
  const timeOnce = () => {
    const copy = structuredClone(reminds)
    const start = performance.now()
    checkedData('GET', '/remind/getRemindClockList', copy)
    return performance.now() - start
  }
  // The best of several: on a busy machine any one of them may have to wait.
  expect(Math.min(...Array.from({ length: 10 }, timeOnce))).toBeLessThan(40)
})
