/*
 * Checks that a stored clock-in stays with the dose it was taken for after the reminder's take
 * times have changed, by a journey or by an edit. The helpers build a bare reminder from a history
 * of take times and a list of clock-ins, pass it through timeOfAdministrations for one fixed day,
 * and compare the slots that come back. Stored times are the server's, while the expected ones are
 * those that the phone shows. The first tables vary the time-zone adapter, the describe block
 * leaves it off and edits the plan.
 */
import { describe, expect, it } from 'vitest'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { timeOfAdministrations } from './doseSlots.ts'
import { withCorrected } from './tzAdapter.ts'
import type { TzAdapter } from './tzAdapter.ts'

const day = '2025-07-10'

/** Twelve hours behind the server: its 20:00 is 8:00 there. The times were moved at 9 in the morning. */
const newYork: TzAdapter = { on: true, deltaMin: 720, applyTime: Date.parse(`${day}T09:00:00-04:00`), applyDate: day }
/** Six hours behind, moved at 15:00 after some days in New York. */
const paris = { ...newYork, deltaMin: 360, lastDeltaMin: 720, applyTime: Date.parse(`${day}T15:00:00+02:00`) }
/**
 * No applyDate is kept here, so matchClocks has to find the moment of the return in the take-time
 * history: the entry whose times differ from the one before by exactly lastDeltaMin.
 */
const homeAgain: TzAdapter = { on: false, deltaMin: 0, lastDeltaMin: 720, tzName: '' }

const times = (takeTime: string, createTime: string): RemindTakeTime => ({ takeTime, createTime })
const own = times('08:00;20:00', '2025-07-01 00:00:00')
/**
 * The own times moved by 720 minutes. The order stays that of the doses, so 20:00 comes first: it
 * is the morning dose in New York.
 */
const there = times('20:00;08:00', '2025-07-05 10:00:03')

type Clocks = [clockTime: string, createTime: string][]
const slotsOf = (tz: TzAdapter, remindTakeTimeList: RemindTakeTime[], clocks: Clocks) => {
  // Seconds matter in these createTime values: with an id set, one that ends in ":00" counts as
  // corrected by the user and no longer tells when the clock-in was made. clockDate stays the
  // traveller's day even where createTime is already on the server's next one.
  const clockList = clocks.map(([clockTime, createTime], i) => ({
    id: i + 1,
    remindId: 1,
    clockDate: day,
    clockTime,
    createTime,
  }))
  const remind = { id: 1, dose: '1', remindTime: '2025-07-01', takeUser: 5, remindTakeTimeList, clockList }
  return timeOfAdministrations(remind as unknown as Remind, day, undefined, { tz })
}

// Each row gives the adapter, the history, the clock-ins and the slots expected, with "+" after a
// taken one. In the first, 20:05 on the server is 8:05 in New York, before the move at 9:00, so
// the name 08:00 means the morning dose, though after the move 08:00 is the stored time of the
// evening one.
it.each<[string, TzAdapter, RemindTakeTime[], Clocks, string]>([
  [
    'before the times moved',
    newYork,
    [own, times('20:00;08:00', `${day} 21:00:04`)],
    [['08:00', `${day} 20:05:12`]],
    '08:00+ 20:00',
  ],
  [
    'afterwards',
    newYork,
    [own, times('20:00;08:00', `${day} 21:00:04`)],
    [['20:00', `${day} 21:10:12`]],
    '08:00+ 20:00',
  ],
  [
    'afterwards, and corrected to a time before',
    withCorrected(newYork, `${day} 21:10:12`, `${day} 20:05:00`),
    [own, times('20:00;08:00', `${day} 21:00:04`)],
    [['20:00', `${day} 20:05:00`]],
    '08:00+ 20:00',
  ],
  [
    'before, and corrected later',
    withCorrected(newYork, `${day} 20:05:12`, `${day} 21:30:00`),
    [own, times('20:00;08:00', `${day} 21:00:04`)],
    [['08:00', `${day} 21:30:00`]],
    '08:00+ 20:00',
  ],
  [
    'on a later day',
    { ...newYork, applyDate: '2025-07-05' },
    [own, there],
    [['08:00', '2025-07-11 08:05:12']],
    '08:00 20:00+',
  ],
  [
    'before they moved from one zone to another',
    paris,
    [own, there, times('14:00;02:00', `${day} 21:00:04`)],
    [['20:00', `${day} 14:10:40`]],
    '08:00+ 20:00',
  ],
  [
    'before they moved back home',
    homeAgain,
    [own, there, times('08:00;20:00', `${day} 18:00:04`)],
    [['20:00', `${day} 08:05:12`]],
    '08:00+ 20:00',
  ],
  [
    'at home, some days later',
    homeAgain,
    [own, there, times('08:00;20:00', '2025-07-08 18:00:04')],
    [['20:00', `${day} 20:05:12`]],
    '08:00 20:00+',
  ],
])('a dose taken %s', (_, tz, history, clocks, shown) => {
  expect(
    slotsOf(tz, history, clocks)
      .map(({ newTime, isSelect }) => newTime + (isSelect ? '+' : ''))
      .join(' '),
  ).toBe(shown)
})

it('times that moved in the afternoon show at once, though the server is a day ahead', () => {
  // The second entry is dated the 11th by the server, but 03:00 there is 15:00 on the 10th in New
  // York, so it already holds for this day.
  const history = [times('08:00;14:00;20:00', '2025-07-01 00:00:00'), times('20:00;02:00;08:00', '2025-07-11 03:00:04')]
  expect(slotsOf(newYork, history, []).map(({ newTime }) => newTime)).toEqual(['08:00', '14:00', '20:00'])
})

it('a dose never shares its name with one that was taken before the times moved', () => {
  const history = [own, times('20:00;08:00', `${day} 21:00:04`)]
  const morning: Clocks[number] = ['08:00', `${day} 20:05:12`]
  // The evening dose is now stored as 08:00, a name the morning clock-in has used up, so it goes
  // by its time before the move, 20:00.
  const { clockTime } = slotsOf(newYork, history, [morning])[1]!
  expect(clockTime).toBe('20:00')
  // 08:02 on the 11th is 20:02 on the 10th in New York. The name 20:00 fits the morning slot
  // first, but that is held by the other clock-in, so this one falls to the evening.
  const both = slotsOf(newYork, history, [morning, [clockTime, '2025-07-11 08:02:12']])
  expect(both.map((slot) => [slot.clockTime, slot.isSelect])).toEqual([
    ['08:00', true],
    ['20:00', true],
  ])
})

describe('take times that were edited in the course of the day', () => {
  const at = (time: string) => `${day} ${time}`
  const shown = (history: [time: string, takeTime: string][], clocks: Clocks) =>
    slotsOf(
      home,
      history.map(([time, takeTime]) => times(takeTime, time)),
      clocks.map(([name, time]) => [name, at(time)]),
    )
  // The adapter is off and holds no difference, so a changed time can only come from an edit.
  const home: TzAdapter = { on: false }
  const before = '2025-07-01 00:00:00'

  // Times found in both lists keep their identity before the rest are paired. From 08:00;12:00 to
  // 12:00;16:00 the 12:00 stays, so 08:00 became 16:00, although 12:00 now stands in its place.
  it.each<[string, string, string, Clocks, string]>([
    ['a dose counts for the time in its place', '08:00;20:00', '09:00;20:00', [['08:00', '08:05:12']], '09:00+ 20:00'],
    ['one whose time stays keeps it', '08:00;12:00', '12:00;16:00', [['12:00', '10:01:12']], '12:00+ 16:00'],
    [
      'one that was put behind it takes no other’s',
      '08:00;12:00',
      '12:00;16:00',
      [['08:00', '08:05:12']],
      '12:00 16:00+',
    ],
    [
      'both do',
      '08:00;12:00',
      '12:00;16:00',
      [
        ['08:00', '08:05:12'],
        ['12:00', '10:01:12'],
      ],
      '12:00+ 16:00+',
    ],
    ['a dose taken afterwards has the new name', '08:00;12:00', '12:00;16:00', [['12:00', '12:03:12']], '12:00+ 16:00'],
    [
      'of another number, the nearest free one',
      '08:00;09:00',
      '09:00;14:00;20:00',
      [
        ['08:00', '08:05:12'],
        ['09:00', '09:05:12'],
      ],
      '09:00+ 14:00+ 20:00',
    ],
    [
      'on the phone of his family a traveller’s is that of his own morning',
      '08:00;20:00',
      '15:00;03:00',
      [['08:00', '08:05:12']],
      '03:00 15:00+',
    ],
    ['one that stays keeps its dose', '08:00;20:00', '20:00', [['20:00', '10:00:12']], '20:00+'],
    ['one that is gone counts for what is left', '08:00;20:00', '20:00', [['08:00', '08:05:12']], '20:00+'],
  ])('%s', (_, old, present, clocks, expected) => {
    // The edit at 10:30:05 divides the clock-ins: earlier ones name a time of the old plan, later
    // ones a time of the present plan.
    const slots = shown(
      [
        [before, old],
        [at('10:30:05'), present],
      ],
      clocks,
    )
    expect(slots.map(({ newTime, isSelect }) => newTime + (isSelect ? '+' : '')).join(' ')).toBe(expected)
  })

  it('a second edit, and a first entry that was made only for it, change nothing about that', () => {
    // The dose at 08:05:12 is older than even the first entry, which must still count as the plan
    // it was taken under. From there 08:00 leads through 09:00 to 10:00.
    const history: [string, string][] = [
      [at('10:00:05'), '08:00;20:00'],
      [at('10:00:09'), '09:00;20:00'],
      [at('11:00:05'), '10:00;20:00'],
    ]
    expect(shown(history, [['08:00', '08:05:12']]).map(({ newTime, isSelect }) => [newTime, isSelect])).toEqual([
      ['10:00', true],
      ['20:00', false],
    ])
  })

  it('a time that is added after an edit takes no dose from the one that it counted for', () => {
    // The edits have to be followed one by one: 20:00 became 10:00 before 16:00 existed. Comparing
    // only the first and last plans would make 16:00 look closer, four hours away instead of ten.
    const history: [string, string][] = [
      [before, '20:00'],
      [at('09:30:05'), '10:00'],
      [at('09:31:05'), '10:00;16:00'],
    ]
    expect(shown(history, [['20:00', '09:05:12']]).map(({ newTime, isSelect }) => [newTime, isSelect])).toEqual([
      ['10:00', true],
      ['16:00', false],
    ])
  })

  it('a dose stays as large as it was when it was taken', () => {
    const remindTakeTimeList = [
      { ...times('08:00;20:00', before), dose: '1;2' },
      { ...times('08:00;20:00', at('10:30:05')), dose: '3' },
    ]
    const clockList = [{ id: 1, remindId: 1, clockDate: day, clockTime: '08:00', createTime: at('08:05:12') }]
    const remind = {
      id: 1,
      dose: '3',
      takeTime: '08:00;20:00',
      remindTime: '2025-07-01',
      takeUser: 5,
      remindTakeTimeList,
      clockList,
    }
    // The taken slot carries the 1 that was due at 08:00 under the old plan beside the present 3.
    // The open slot has no earlier amount, only the planned one.
    expect(
      timeOfAdministrations(remind as unknown as Remind, day).map(({ dose, planDose }) => [dose, planDose]),
    ).toEqual([
      ['1', '3'],
      [undefined, '3'],
    ])
  })

  it('a missed dose that was put off has a name of its own', () => {
    const history: [string, string][] = [
      [before, '08:00;12:00'],
      [at('10:30:05'), '12:00;16:00'],
    ]
    const taken: Clocks[number] = ['12:00', '10:01:12']
    const { clockTime } = shown(history, [taken]).find(({ isSelect }) => !isSelect)!
    expect(clockTime).toBe('16:00')
    // The clock-in at 12:05:12 comes after the edit, so its name is one of the present plan. It
    // must fill the second slot without displacing the 12:00 dose taken at 10:01:12.
    expect(shown(history, [taken, [clockTime, '12:05:12']]).map(({ isSelect }) => isSelect)).toEqual([true, true])
  })
})
