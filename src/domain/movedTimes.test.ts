/*
 * Checks how take times follow a traveller: which reminders still need moving, when they were
 * moved, what they were at home, and how late or early the server's messages come. Differences are
 * minutes by which stored times run ahead, so 420 turns 08:00 into 15:00. Most cases set a
 * snapshot of home times against the present times or their history.
 */
import { expect, test } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { lateBy, latenessText } from './lateness.ts'
import { movedAt, outOfStep, timesBeforeMove, withSnapshots } from './movedTimes.ts'
import type { TzAdapter } from './tzAdapter.ts'

const remind = (id: number, takeTime: string, changes: Partial<Remind> = {}) =>
  ({ id, takeTime, takeUser: 5, nickName: '本人', ...changes }) as Remind

test('what a lost answer has left behind is known, on the way there and back', () => {
  // Only user 5 is in scope, which rules out reminder 4. Under way, 1 already stands at 08:00 plus
  // seven hours and 3 has ended, so 2 is left; on the way back 2 is at home already.
  const state: TzAdapter = { on: true, deltaMin: 420, users: ['5'], snapshot: { 1: '08:00', 2: '08:00', 3: '09:00' } }
  const reminds = [
    remind(1, '15:00'),
    remind(2, '08:00'),
    remind(3, '16:00', { isCutOff: 1 }),
    remind(4, '08:00', { takeUser: 6 }),
  ]
  const ids = (adapter: TzAdapter) => outOfStep(adapter, reminds).map(({ id }) => id)
  expect(ids(state)).toEqual([2])
  // The one that was ended abroad may be restarted at home.
  expect(ids({ ...state, isRestoring: true })).toEqual([1, 3])
})

const history = (...entries: [createTime: string, takeTime: string][]) =>
  entries.map(([createTime, takeTime]) => ({ createTime: `2025-03-${createTime}`, takeTime }))

test('the server dates the move: not an edit abroad, nor what was moved later than the rest', () => {
  const state: TzAdapter = { on: true, deltaMin: 420, snapshot: { 1: '08:00', 2: '09:00', 3: '20:00' } }
  const reminds = [
    remind(1, '15:00', { remindTakeTimeList: history(['02 15:30:00', '15:00'], ['01 09:00:00', '08:00']) }),
    remind(2, '16:00', { remindTakeTimeList: history(['02 14:00:00', '15:00'], ['02 14:30:00', '16:00']) }),
    remind(3, '03:00', { remindTakeTimeList: history(['01 09:00:00', '20:00'], ['02 15:10:00', '03:00']) }),
    remind(4, '03:00', { remindTakeTimeList: history(['02 13:00:00', '03:00']) }),
  ]
  // Reminder 2 stands at 16:00, where its 09:00 belongs, but came there from 15:00, so its earlier
  // 14:30 does not count. Of the real moves at 15:30 and 15:10 the earlier wins, read as China
  // time.
  expect(movedAt(state, reminds)).toBe(Date.parse('2025-03-02T15:10:00+08:00'))
  expect(movedAt(state, reminds.slice(3))).toBeUndefined()
})

test.each([
  [420, ['08:00', '15:00'], '08:00'],
  [420, ['08:00', '15:00', '15:00'], '08:00'],
  [420, ['08:00', '15:00', '08:00'], undefined],
  [420, ['08:00', '14:00'], undefined],
  [420, ['15:00'], undefined],
  // Twelve hours there, and back again
  [720, ['08:00;20:00', '20:00;08:00'], '08:00;20:00'],
  [720, ['08:00;20:00', '20:00;08:00', '08:00;20:00'], undefined],
])('after a move by %i minutes, %j were %s before it', (minutes, times, own) => {
  const remindTakeTimeList = history(...times.map((time, at): [string, string] => [`0${at + 1} 09:00:00`, time]))
  expect(timesBeforeMove(remind(1, times.at(-1)!, { remindTakeTimeList }), minutes)).toBe(own)
  // A present time that is not the last one in the history gives no answer, whatever the history
  // says.
  expect(timesBeforeMove(remind(1, '11:00', { remindTakeTimeList }), minutes)).toBeUndefined()
})

// In the last row 15:00 would go back to 08:00, which is there already; as two equal doses would
// result, the times stay as they were set.
test.each<[string, Partial<Remind>, kept: string | undefined, original: string]>([
  ['is still to be moved', { takeTime: '08:00' }, undefined, '08:00'],
  ['was made abroad on this phone', { takeTime: '15:00', createTime: '2025-03-02 20:00:00' }, undefined, '08:00'],
  [
    'was made at home meanwhile',
    { takeTime: '08:00', createTime: '2025-03-02 20:00:00', createBy: 2 },
    undefined,
    '08:00',
  ],
  ['was moved', { takeTime: '15:00;03:00' }, '08:00;20:00', '08:00;20:00'],
  ['was left behind in a zone before', { takeTime: '13:00' }, '08:00', '08:00'],
  ['was aligned with the present zone by another phone', { takeTime: '21:00;09:00' }, '08:00;20:00', '08:00;20:00'],
  ['got another dose from home', { takeTime: '15:00;19:00;03:00' }, '08:00;20:00', '08:00;19:00;20:00'],
  ['was set back by half', { takeTime: '08:00;15:00' }, '08:00;20:00', '08:00;15:00'],
])('the times at home of a reminder that %s', (_, changes, kept, original) => {
  // applyTime is 14:00 on 2 March in China, so a reminder created at 20:00 that day is new and one
  // from January is not.
  const state: TzAdapter = {
    on: true,
    deltaMin: 420,
    lastDeltaMin: 60,
    pastDeltas: [300, 60],
    applyTime: Date.UTC(2025, 2, 2, 6),
    snapshot: kept ? { 1: kept } : {},
  }
  const reminds = [remind(1, '', { isOneself: '1', createBy: 1, createTime: '2025-01-06 08:00:00', ...changes })]
  // 780 is the present zone's difference: it explains 21:00;09:00 as 08:00;20:00 plus thirteen
  // hours, which neither deltaMin nor the past differences do.
  const abroad = withSnapshots(state, reminds, 1, 780)
  expect(abroad.snapshot).toEqual({ 1: original })
  // Three of the present times do not stand at seven hours ahead and still have to be moved;
  // edited ones stay where they were put.
  expect(outOfStep(abroad, reminds)).toHaveLength(
    ['08:00', '13:00', '21:00;09:00'].includes(reminds[0]!.takeTime) ? 1 : 0,
  )
})

// The lateness is the stored difference less that of the present zone, taken the short way round
// the day: 0 - 900 is fifteen hours early, hence nine late, and -240 - 1080 is twenty-two early,
// hence two late.
test.each<[string, TzAdapter | undefined, here: number, changes: Partial<Remind>, text: string]>([
  ['in China', undefined, 0, {}, ''],
  ['in Berlin without the adapter', undefined, 420, {}, '会早 7 小时'],
  ['in Los Angeles without the adapter', undefined, 900, {}, '会晚 9 小时'],
  ['in Honolulu, aligned with Auckland', { on: true, deltaMin: -240 }, 1080, {}, '会晚 2 小时'],
  ['in Berlin with it', { on: true, deltaMin: 420 }, 420, {}, ''],
  ['in Berlin with it, for others alone', { on: true, deltaMin: 420, users: ['6'] }, 420, {}, '会早 7 小时'],
  ['in Berlin when summer begins', { on: true, deltaMin: 420 }, 360, {}, '会晚 1 小时'],
  ['home again with it', { on: true, deltaMin: 420 }, 0, {}, '会晚 7 小时'],
  ['home again without it', { on: false, deltaMin: 0, lastDeltaMin: 420 }, 0, {}, ''],
  ['in Berlin, with nothing to take', undefined, 420, { isPause: 1 }, ''],
  ['in Berlin, where only the mother takes something', undefined, 420, { isOneself: '0' }, ''],
  ['in Berlin, where a stranger shares what he takes himself', undefined, 420, { isShare: '1' }, ''],
  ['in Berlin, for whom his mother has planned', undefined, 420, { isOneself: '0', userId: 1 }, '会早 7 小时'],
])('what the server sends to a traveller %s', (_, state, here, changes, text) => {
  const late = lateBy(state, [remind(1, '08:00', { isOneself: '1', ...changes })], here, '2025-03-05', 1)
  expect(late ? latenessText(late) : '').toBe(text)
})
