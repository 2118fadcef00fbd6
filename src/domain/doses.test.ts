/*
 * Checks how stored reminders and clock-ins turn into the slots and cards of a day, and what a tap
 * on them then means. Small builders make plain records, which run through the real take-time,
 * slot and day-schedule functions with nothing mocked; the results then feed the choice of a dose,
 * the make-up list, the card order and the stock forecast. The present time is handed in as a
 * `Date`, so no case depends on when it runs. The one state that cases share is the process's time
 * zone, which some of them change.
 */
import { afterEach, describe, expect, it } from 'vitest'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { memberOf, orderCards, readScreenType, type SortMode } from './cardOrder.ts'
import { daySchedule, type DayCard, type DayRules } from './daySchedule.ts'
import {
  cancelBody,
  canMakeup,
  getClosestNumber,
  isDayComplete,
  makeupSlots,
  newClock,
  openDoses,
  serverTimeOf,
  slotToClock,
  withClocks,
} from './doseClock.ts'
import { timeOfAdministrations } from './doseSlots.ts'
import { doseWindowRule, isFarAhead, mayMeanNext } from './doseWindow.ts'
import { alsoUsing, stockDays, stockText, stockToast } from './stockTip.ts'
import { personOf } from './takerOf.ts'
import { getTakeTime } from './takeTimes.ts'
import { formatServerTime } from './tzAdapter.ts'

const zone = process.env.TZ
// Node applies a new `TZ` to later `Date` calls at once, so a zone set in one case would otherwise
// shift the local hours of the next.
afterEach(() => void (process.env.TZ = zone))

const day = '2025-03-05'
/**
 * Without an offset the text is read in the zone in force at the call, so the hour given is the
 * hour that `getHours` returns. Set `TZ` before calling this.
 */
const at = (time: string, date = day) => new Date(`${date}T${time}:00`)
/**
 * The id is the time's digits, 800 for "08:00", so that an expectation can tell which clock-in
 * marked a slot. By default `createTime` equals the named time, which `timeOfAdministrations`
 * treats as taken exactly when due. `clockDate` stays on `day` even if another `createTime` is
 * given; override it through `fields`.
 */
const clock = (clockTime: string, createTime = `${day} ${clockTime}:00`, fields: Partial<RemindClock> = {}) =>
  ({ id: Number(clockTime.replace(':', '')), clockDate: day, clockTime, createTime, ...fields }) as RemindClock
/**
 * Amounts pair with take times by place: 1 at 08:00 and 2 at 20:00. A case that changes `takeTime`
 * keeps these two amounts unless it sets `dose` as well.
 */
const remind = (fields: Partial<Remind> = {}) =>
  ({
    id: 1,
    takeTime: '08:00;20:00',
    dose: '1;2',
    createTime: '2025-03-01 10:00:00',
    remindTime: '2025-03-01',
    takeUser: 5,
    nickName: '本人',
    ...fields,
  }) as Remind
/**
 * The same options go to both steps, because the time zone decides which take times apply as well
 * as how they are shown.
 */
const slotsOf = (fields: Partial<Remind>, options = {}) => {
  const record = remind(fields)
  return timeOfAdministrations(record, day, getTakeTime(record, day, options), options)
}

describe('the state of a dose', () => {
  // Both edges belong to the window: 07:30 and 08:30 lie exactly 30 minutes from 08:00 and are
  // due, one minute further out is not.
  it.each([
    ['07:29', 'upcoming'],
    ['07:30', 'due'],
    ['08:30', 'due'],
    ['08:31', 'late'],
  ])('of 08:00 at %s: %s', (now, status) => expect(doseWindowRule('08:00', false, day, at(now))).toBe(status))

  // Now is 23:55. The day is judged before the minutes: 23:50 of yesterday is late although the
  // clock times are 5 minutes apart, and tomorrow's dose is upcoming before `taken` is even looked
  // at. Nothing wraps round midnight, so 00:10 is 1425 minutes late. A missing time gives NaN,
  // which fails both comparisons and falls through to due.
  it.each<[string, string, boolean, string, string]>([
    ['the window ends at midnight', '00:10', false, '2025-03-05', 'late'],
    ['taken', '08:00', true, '2025-03-05', 'taken'],
    ['missed', '23:50', false, '2025-03-04', 'late'],
    ['of tomorrow, even when taken', '08:00', true, '2025-03-06', 'upcoming'],
    ['without a time', '', false, '2025-03-05', 'due'],
    ['a day without leading zeros', '23:50', false, '2025-3-5', 'due'],
  ])('%s', (_, time, taken, date, status) => expect(doseWindowRule(time, taken, date, at('23:55'))).toBe(status))

  it('follows the wall clock on the day on which it changes', () => {
    process.env.TZ = 'America/New_York'
    // The clocks went from 2:00 to 3:00: 3:10 is ten minutes after 1:59, and yet late for a dose of 2:30.
    expect(doseWindowRule('02:30', false, '2025-03-09', at('03:10', '2025-03-09'))).toBe('late')
    // 03:30 is minute 210 and 03:10 minute 190: 20 minutes ahead, inside the window.
    expect(doseWindowRule('03:30', false, '2025-03-09', at('03:10', '2025-03-09'))).toBe('due')
  })
})

describe('slots and their clock-ins', () => {
  it('shows when a dose was taken and how much', () => {
    // Listed out of order and with an unpadded date on purpose: matching goes by day number and
    // time, not by position or by equal text.
    const clockList = [
      clock('20:00', `${day} 20:12:30`),
      clock('08:00', `${day} 07:50:00`, { clockDate: '2025-3-5', dose: 3 }),
      // Its time was changed by somebody who has left no trace of it.
      clock('09:00', `${day} 09:02:10`),
    ]
    // The 09:00 clock-in fits no take time and still gets a slot, sorted in between the two. An
    // amount on the clock-in wins, here 3 over the planned 1; the 20:00 one carries none and falls
    // back to the planned 2.
    expect(slotsOf({ clockList })).toMatchObject([
      { storedTime: '08:00', newTime: '08:00', time: '07:50', isSelect: true, dose: '3', clock: { id: 800 } },
      { storedTime: '09:00', time: '09:02', isSelect: true, clock: { id: 900 } },
      { storedTime: '20:00', time: '20:12', isSelect: true, dose: '2', planDose: '2', clock: { id: 2000 } },
    ])
    expect(
      slotsOf({ clockList: [clock('08:00', undefined, { clockDate: '2025-03-04' })] }).some((slot) => slot.isSelect),
    ).toBe(false)
  })

  it('shows a traveller his own times, in their order, and finds doses taken before the change', () => {
    process.env.TZ = 'Europe/Paris'
    // 420 minutes is how far Paris lies behind the server in winter: 15:00 stored shows as 08:00,
    // and 03:00 as 20:00.
    const tz = { on: true, deltaMin: 420, applyDate: day }
    const moved = { takeTime: '03:00;15:00', dose: '2;1', clockList: [clock('08:00', `${day} 15:05:00`)] }
    // Slots sort by the shown time, so the second stored time comes first. Its amount still
    // follows the stored place: 15:00 is second in "03:00;15:00" and gets the 1 of "2;1".
    expect(slotsOf(moved, { tz })).toMatchObject([
      { index: 0, storedTime: '15:00', newTime: '08:00', time: '08:05', isSelect: true, dose: '1' },
      { index: 1, storedTime: '03:00', newTime: '20:00', isSelect: false, planDose: '2' },
    ])
    // A cancellation has to name the dose as its clock-in did. That is 08:00, while the reminder
    // now stores 15:00.
    expect(cancelBody(1, slotsOf(moved, { tz })[0]!, day).clockTime).toBe('08:00')
  })

  it('keeps the dose just taken while the clock list catches up', () => {
    const stored = newClock({ remindId: 1, clockDate: day, clockTime: '20:00' }, `${day} 20:01:00`)
    // `withClocks` adds the local clock-in only if the list has none for the same day and time.
    // Yesterday's 20:00 therefore does not block it, but once the list holds today's, that one
    // wins and shows 20:02 instead of 20:01.
    const timesOf = (clockList: RemindClock[]) =>
      slotsOf(withClocks(remind({ clockList }), [stored])).map(({ time }) => time)
    expect(timesOf([])).toEqual(['08:00', '20:01'])
    expect(timesOf([clock('20:00', '2025-03-04 20:00:00', { clockDate: '2025-03-04' })])).toEqual(['08:00', '20:01'])
    expect(timesOf([clock('20:00', `${day} 20:02:10`)])).toEqual(['08:00', '20:02'])
  })
})

describe('the time at which a dose was taken, for the server', () => {
  // 840 minutes fits neither New York's winter distance to the server (780) nor its summer one
  // (720). The expected times thus show that the device's zone on the date itself counts, not this
  // number.
  const tz = { on: true, deltaMin: 840, applyDate: '2025-03-05' }
  // 20:00 in New York becomes 09:00 of the next day on 8 March and 08:00 a day later, after the
  // clocks change. The text stays unshifted without an adapter, on a day before `applyDate`, and
  // for a taker who is not among `users`. Auckland is ahead of the server, so 01:00 falls on the
  // previous day there.
  it.each([
    ['Asia/Shanghai', null, day, '8:05', '2025-03-05 08:05:00'],
    ['America/Los_Angeles', { on: true, deltaMin: 960 }, '2025-12-31', '20:00', '2026-01-01 12:00:00'],
    ['America/New_York', tz, '2025-03-08', '20:00', '2025-03-09 09:00:00'],
    ['America/New_York', tz, '2025-03-09', '20:00', '2025-03-10 08:00:00'],
    ['America/New_York', tz, '2025-03-04', '20:00', '2025-03-04 20:00:00'],
    ['America/New_York', { ...tz, users: ['9'] }, day, '20:00', '2025-03-05 20:00:00'],
    ['Pacific/Auckland', { on: true, deltaMin: -300 }, '2025-03-01', '01:00', '2025-02-28 20:00:00'],
  ])('in %s', (TZ, adapter, date, time, server) => {
    process.env.TZ = TZ
    expect(serverTimeOf(adapter, date, time, 5, `${date} 12:00:00`)).toBe(server)
    // Converting back must give the typed time again; only the padding differs, "8:05" returning
    // as "08:05".
    expect(formatServerTime(adapter, server, date, 5)).toBe(time.padStart(5, '0'))
  })
})

// The limit is 180 minutes in both checks. 20:00 seen at 08:00 is 720 ahead; 00:30 seen at 23:00
// has its next turn in 90. A dose of yesterday is neither, whatever the hour.
it.each([
  ['of the evening, ticked off in the morning', '20:00', day, '08:00', true, false],
  ['of yesterday evening, made up in the morning', '20:00', '2025-03-04', '08:00', false, false],
  ['of last midnight, ticked off late in the evening', '00:30', day, '23:00', false, true],
  ['of the midnight before, made up late in the evening', '00:30', '2025-03-04', '23:00', false, false],
])('whether another dose may be meant than one %s', (_, time, date, now, isAhead, isNext) => {
  expect([isFarAhead(time, date, at(now)), mayMeanNext(time, date, at(now))]).toEqual([isAhead, isNext])
})

describe('which dose a tap on the main button means', () => {
  const choose = (takeTime: string, taken: string[], now: string) =>
    slotToClock(slotsOf({ takeTime, clockList: taken.map((time) => clock(time)) }), day, at(now))?.newTime
  // At 09:50 the clock numbers put 09:00 at 50 and 10:30 at 80, so 09:00 wins although 10:30 is
  // only 40 real minutes away. At 12:40 the nearest slot, 12:00, is taken, which leaves the choice
  // to the next upcoming one, 14:00, ahead of the missed 07:00.
  it.each<[string, string, string[], string, string | undefined]>([
    ['the one that is due', '08:00;09:20', [], '09:00', '09:20'],
    ['the one that is due, when a nearer one is taken', '08:00;08:20;20:00', ['08:00'], '08:05', '08:20'],
    ['the next and not a missed one, when the nearest is taken', '07:00;12:00;14:00', ['12:00'], '12:40', '14:00'],
    ['the earlier of two equally near', '08:00;12:00', [], '10:00', '08:00'],
    ['nearness is that of the clock numbers', '09:00;10:30', [], '09:50', '09:00'],
    ['a missed one when nothing is ahead', '08:00;20:00', ['20:00'], '21:00', '08:00'],
    ['none when all are taken', '08:00', ['08:00'], '08:00', undefined],
  ])('%s', (_, takeTime, taken, now, chosen) => expect(choose(takeTime, taken, now)).toBe(chosen))

  it('has no nearest slot without slots', () => expect(getClosestNumber([], at('08:00'))).toBeUndefined())
})

describe('a day', () => {
  const pause = [{ createTime: '2025-03-04 08:00:00' }]
  const reminds = [
    remind({ id: 1, createTime: '2025-03-01 08:00:00', clockList: [clock('08:00')] }),
    remind({ id: 2, createTime: '2025-03-02 08:00:00', nickName: '妈妈', remindPauseRecordList: pause, isPause: '1' }),
    remind({ id: 3, createTime: '2025-03-03 08:00:00', nickName: '爸爸', repeatFrequency: 2 }),
    remind({ id: 4, createTime: '2025-03-04 08:00:00', isShare: '1', isEdit: '0', takeTime: '12:00', dose: 1 }),
    remind({ id: 5, createTime: '2025-03-04 09:00:00', remindTime: day, remindTimeTime: '21:00' }),
    remind({ id: 6, nickName: '爷爷', remindTime: '2025-03-06' }),
  ]
  const { cards, linkList } = daySchedule(reminds, day)

  it('has a card for every reminder with doses, newest first, and offers the members of all that run', () => {
    // Three reminders give no card: 3 has no turn on this day, 5 starts at 21:00 after both its
    // times, and 6 starts tomorrow. The paused one keeps its card.
    expect(cards.map(({ id, isPauseToday, doseValue }) => [id, isPauseToday, doseValue])).toEqual([
      [4, '0', '1'],
      [2, '1', '1; 2'],
      [1, '0', '1; 2'],
    ])
    // 爸爸 is offered although his reminder has no card today; 爷爷, whose reminder has not begun, is
    // not.
    expect(linkList).toEqual(['本人', '爸爸', '妈妈'])
  })

  // Places of members start at 2, so 4 is the third name; 1 and places past the end choose nobody.
  // A name, when given, overrules the place, and one that is not in the list chooses nobody rather
  // than whoever holds that place.
  it.each([
    [{ member: 1 }, undefined],
    [{ member: 4 }, '妈妈'],
    [{ member: 5 }, undefined],
    [{ member: 4, name: '爸爸' }, '爸爸'],
    [{ member: 2, name: '奶奶' }, undefined],
  ])('finds the chosen member by name, whatever his place: %j', (choice, name) => {
    expect(memberOf(linkList, choice)).toBe(name)
  })

  it('offers the user by one name, whatever others call him, and nobody else by it', () => {
    const shared = [
      remind({ id: 8, nickName: '小安', userId: 1 }),
      remind({ id: 9, nickName: '本人', isShare: '1', takeUser: 9 }),
      remind({ id: 10, nickName: '本人', isOneself: '1' }),
    ]
    const nameOf = (each: Remind) => personOf(each, 1)
    expect(daySchedule(shared, day, null, { nameOf }).linkList).toEqual(['本人', '他人'])
  })

  it('is judged by the rules of the screen', () => {
    const resumed = remind({
      id: 7,
      remindPauseRecordList: [{ createTime: '2025-03-02 08:00:00', endTime: `${day} 10:00:00` }],
    })
    const planned = remind({
      id: 8,
      takeTime: '08:00;12:00',
      remindTime: day,
      remindTimeTime: '08:00',
      remindTimeEnd: '2025-03-01',
    })
    const list = (rules?: DayRules) =>
      daySchedule([resumed, planned], day, null, rules).cards.map(
        ({ id, isPauseToday, takeTimeList }) => `${id}:${isPauseToday}:${takeTimeList.length}`,
      )
    expect(list()).toEqual(['7:0:2'])
    // Each text is id, paused flag and number of slots. With `until` giving null the end date
    // before the start no longer hides reminder 8, and its start at 08:00 keeps the 08:00 dose.
    // `pauseEnd` turns the day on which a pause ended from running into paused.
    expect(list({ until: () => null, pauseEnd: 'paused' })).toEqual(['7:1:2', '8:0:2'])
  })

  it('leaves the stored reminder as it was', () => {
    const stored = remind({ remindTime: day, remindTimeTime: '12:00' })
    const copy = structuredClone(stored)
    const card = daySchedule([stored], day).cards[0]!
    expect(stored).toEqual(copy)
    // Starting at 12:00 drops the 08:00 slot and its amount from the card, while `takeTime` keeps
    // both times.
    expect([card.takeTime, card.takeTimeList.length, card.doseValue]).toEqual(['08:00;20:00', 1, '2'])
  })

  it('counts open doses and makes up what may be', () => {
    // One open dose on card 4, two on the paused card 2 and one on card 1.
    expect([openDoses(cards), openDoses(cards, false)]).toEqual([4, 2])
    // Card 4 is shared without the right to edit and card 2 is paused, so only card 1 remains.
    expect(cards.filter(canMakeup).map(({ id }) => id)).toEqual([1])
    expect(canMakeup({ ...cards.find(canMakeup)!, isCutOff: '1' })).toBe(false)
    expect(makeupSlots(cards).map(({ card, slot }) => [card.id, slot.clockTime])).toEqual([[1, '20:00']])
    expect(isDayComplete(cards)).toBe(false)
    expect(isDayComplete(cards.filter(({ id }) => id === 2))).toBe(true)
  })
})

describe('the order of the cards', () => {
  // The id also sets the second of `createTime`, so a higher id means a newer reminder.
  const card = (id: number, open: string, taken = '', fields: Partial<Remind> = {}) => {
    const takeTime = [open, taken].filter(Boolean).join(';')
    const clockList = taken ? taken.split(';').map((time) => clock(time)) : []
    return daySchedule([remind({ id, takeTime, clockList, createTime: `2025-03-01 10:00:0${id}`, ...fields })], day)
      .cards[0]!
  }
  const order = (cards: DayCard[], mode: SortMode, now = '10:00') =>
    orderCards(cards, mode, day, at(now))
      .map(({ id }) => id)
      .join(' ')
  const cards = [card(4, '', '07:00'), card(3, '08:00;09:10'), card(2, '09:20'), card(1, '09:00;13:00')]

  // Card 4 has nothing open and stays last in each mode, even in mode 1, which otherwise puts the
  // newest first. The order for mode 4 agrees with the first open time: 08:00, 09:00, 09:20.
  it.each<[SortMode, string]>([
    ['4', '3 1 2 4'],
    ['5', '1 2 3 4'],
    ['1', '3 2 1 4'],
    ['2', '1 2 3 4'],
  ])('mode %s', (mode, ids) => expect(order(cards, mode)).toBe(ids))

  it('puts ended, paused and finished cards last, then few doses and the own ones first', () => {
    // Every open card starts at 08:00, so only the tie-breakers and the groups at the end can
    // decide the order.
    const mixed = [
      card(1, '08:00', '', { isCutOff: '1' }),
      card(2, '08:00', '', { isPause: '1' }),
      card(3, '', '08:00'),
      card(4, '08:00;09:00'),
      card(5, '08:00'),
      card(6, '08:00', '', { isOneself: '1' }),
      card(7, '08:00'),
    ]
    expect(order(mixed, '4')).toBe('6 5 7 4 3 2 1')
  })

  // Not yet migrated, a stored mode 1 is read as 4, while 5 is kept; once migrated, 1 stands.
  // Unusable parts fall back one by one, so a bad view does not cost the chosen member.
  it.each([
    [null, true, '4', 1, 1],
    ['1,1,1', false, '4', 1, 1],
    ['1,3,5', true, '1', 3, 1],
    ['true,1,true', true, '4', 1, 1],
    ['3,,false', true, '4', 1, 2],
    ['5,2,4', false, '5', 2, 4],
  ])('stored choices %s', (text, migrated, sortMode, member, isView) => {
    expect(readScreenType(text, migrated)).toEqual({ sortMode, member, isView })
  })
})

describe('how long the stock lasts', () => {
  const [once, twice, thrice] = ['08:00', '08:00;20:00', '08:00;12:00;20:00']
  // Daily plans divide the stock by the day's total: 10 / 3 gives 3.3. Plans with days off count
  // whole doses first: 5 at 2 a time is 2 doses, hence 14 days, and 26.9 is 26 doses at 3 a week,
  // 60 whole days. 0.1 + 0.2 + 0.3 exceeds 0.6 slightly in floating point and must still give 1
  // day.
  it.each<[Partial<Remind>, number | string | null, number, string, string]>([
    [{ dose: '1;2', takeTime: twice }, 10, 2, '还可服用:3.3天（余10）', '10 (还可服用:3.3天)'],
    [{ dose: '1;2', takeTime: twice }, 9, 2, '还可服用:3天（余9）', '9 (还可服用:3天)'],
    [{ dose: '1', takeTime: thrice }, 2, 3, '还可服用:0.7天（余2!!）', '2 (还可服用:0.7天)'],
    [{ dose: '1', takeTime: once }, null, 0, '还可服用：0天（余0）', '0 (还可服用:0天)'],
    [{ dose: 0, takeTime: once }, '5', 0, '（余5）', '5'],
    [{ dose: '0.1;0.2;0.3', takeTime: thrice }, 0.6, 0, '还可服用:1天（余0.6）', '0.6 (还可服用:1天)'],
    [{ dose: '2', takeTime: once, repeatWeekFrequency: '["一"]' }, 5, 0, '还可服用:14天（余5）', '5 (还可服用:14天)'],
    [
      { dose: '1', takeTime: once, repeatWeekFrequency: '["一","三","五"]' },
      26.9,
      0,
      '还可服用:60天（余26.9）',
      '26.9 (还可服用:60天)',
    ],
    [{ dose: '1', takeTime: once, repeatFrequency: 2 }, 4, 0, '还可服用:12天（余4）', '4 (还可服用:12天)'],
    [
      { dose: '1', takeTime: once, executeFrequency: 21, repeatFrequency: 7 },
      63,
      0,
      '还可服用:84天（余63）',
      '63 (还可服用:84天)',
    ],
  ])('%o, stock %s', (plan, stock, threshold, toast, text) => {
    expect(stockToast(plan as Remind, stock, threshold)).toBe(toast)
    expect(stockText(plan as Remind, stock)).toBe(text)
  })

  it('lasts shorter for a medicine that somebody else takes as well, as long as he does', () => {
    const plan = (id: number, fields: Partial<Remind> = {}) =>
      ({ id, medicineId: 7, takeTime: '08:00;20:00', dose: '1', remindTime: '2025-03-01', ...fields }) as Remind
    // The list contains the reminder itself, which must not count as a second user: alone it uses
    // 2 a day, so 10 last 5 days.
    const days = (...others: Remind[]) => stockDays(plan(1), 10, alsoUsing(plan(1), [plan(1), ...others], '2025-03-10'))
    expect(days()).toBe(5)
    expect(days(plan(2))).toBe(2.5)
    // 2025-03-10 is a Monday: both take 2 that day, which leaves 6, enough for three more days of
    // 2. An average over the week would give more than 4.
    expect(days(plan(2, { repeatWeekFrequency: '["一"]' }))).toBe(4)
    // None of these draws on the stock on 10 March: paused, ended, starting a day later, over a
    // day earlier, another medicine, or taken only as needed.
    expect(
      days(
        plan(2, { isPause: '1' }),
        plan(3, { isCutOff: 1 }),
        plan(4, { remindTime: '2025-03-11' }),
        plan(5, { remindTimeEnd: '2025-03-09' }),
        plan(6, { medicineId: 8 }),
        plan(7, { isAsNeed: true } as Partial<Remind>),
      ),
    ).toBe(5)
  })
})
