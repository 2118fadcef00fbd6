/*
 * Checks how a plan read from a sentence is judged complete, moved to the phone's days, put into
 * words and turned into the body of a reminder. The cases vary one base plan, and most go through
 * toPlanBody, which builds on toEditorPlan. Days are fixed strings, so nothing depends on the
 * clock.
 */
import { expect, test } from 'vitest'
import type { TextRemindPlan } from '@/contract/textRemind.ts'
import { dayOf } from '@/domain/days.ts'
import { frequencyText, isWholePlan, onPhoneDays, takesOf, toEditorPlan, toPlanBody } from './textPlan.ts'

const today = '2026-12-24'
const plan: TextRemindPlan = {
  medicineName: '维生素C',
  medicineId: '',
  takeTime: '08:00;20:00',
  dose: '1',
  unit: '片',
  remindTime: '2026-12-24 00:00:00',
  remindTimeEnd: '',
  remark: '',
  takeUserInfo: { id: 7, nickName: '妈妈' },
}
/**
 * The added plus makes the conversion to stored times visible: it appears once, as the whole list
 * is converted in one call.
 */
const body = (changes: Partial<TextRemindPlan>) => toPlanBody({ ...plan, ...changes }, today, (times) => `${times}+`)

test('a plan without an end is long-term, one with an end keeps it', () => {
  // Without an end, the plan gets the long-term one and an expiry six months on: 2026-12-24
  // becomes 2027-06-24.
  expect(body({})).toMatchObject({ remindTime: today, remindTimeEnd: '2037-12-24', expirationDate: '2027-06-24' })
  expect(body({ remindTime: '' })).toMatchObject({ remindTime: today })
  const ending = body({ remindTimeEnd: '2026-12-30' })
  expect(ending.remindTimeEnd).toBe('2026-12-30')
  expect(ending).not.toHaveProperty('expirationDate')
})

// Phone on the 23rd, backend on the 24th: a difference of -1 moves 24 to 23 and 30 to 29. A named
// day stays put. "3个月" is no date, and "到周五" counts as a named day only if the plan has no
// weekdays. Spaces are removed first, hence "从 周四 开始".
test.each([
  ['维生素C，一天一次，每次一片，7天', '12-23', '12-29'],
  ['每周四吃，吃3个月，每次1/2片', '12-23', '12-29'],
  ['周一到周五每天一片', '12-23', '12-29', '["一","二","三","四","五"]'],
  ['钙片从12月24日开始吃7天', '12-24', '12-30'],
  ['24号开始，一日一次', '12-24', '12-30'],
  ['从 周四 开始每天一片', '12-24', '12-30'],
])(
  '%s: said in the evening in New York, where it is still the 23rd',
  (sentence, start, end, repeatWeekFrequency = '') => {
    const read = { ...plan, remindTimeEnd: '2026-12-30', repeatWeekFrequency }
    const { remindTime, remindTimeEnd } = onPhoneDays(read, sentence, today, '2026-12-23')
    expect([dayOf(remindTime), remindTimeEnd]).toEqual([`2026-${start}`, `2026-${end}`])
  },
)

test.each([
  [0, 0],
  [10, 1],
  [15, 2],
])('a new medicine with a stock of %i warns at %i', (medicineCount, medicineThreshold) =>
  expect(body({ medicineCount })).toMatchObject({ medicineCount, medicineThreshold }),
)

// A medicineId leaves the threshold out of the body, so the stored one is not overwritten.
test('a medicine of the chest keeps its own threshold; the app reminds of it at the server’s times, outside any case', () => {
  const known = body({ medicineId: 3, medicineCount: 15 })
  expect(known).not.toHaveProperty('medicineThreshold')
  expect(known).toMatchObject({ takeUser: 7, takeTime: '08:00;20:00+', remindWay: 3, caseId: '' })
  expect(known).not.toHaveProperty('takeUserInfo')
})

// repeatFrequency counts days of rest, so 2 reads as every 3 days. Weekdays are sorted for the
// text only; the stored string keeps its order.
test.each([
  [{}, '每天'],
  [{ repeatFrequency: 1 }, '隔天一次'],
  [{ repeatFrequency: 2 }, '每3天一次'],
  [{ repeatFrequency: 7, executeFrequency: 21 }, '吃21天，停7天'],
  [{ repeatWeekFrequency: '["四","一"]' }, '每周一、四'],
])('%o is shown as "%s", saved and handed on', (frequency, text) => {
  expect(frequencyText(frequency)).toBe(text)
  expect(body(frequency)).toMatchObject(frequency)
  expect(toEditorPlan({ ...plan, ...frequency }, today)).toMatchObject(frequency)
})

test.each([0, '0', undefined])('a plan without a repetition says so: %j', (repeatFrequency) =>
  expect(body({ repeatFrequency })).toMatchObject({ repeatFrequency: '' }),
)

// Only take days above 1 are kept; a 1 becomes undefined.
test('take days beside weekdays, which say nothing, are not stored', () => {
  const weekly = { executeFrequency: 1, repeatWeekFrequency: '["一"]' }
  expect(frequencyText(weekly)).toBe('每周一')
  expect(body(weekly)).toMatchObject({ executeFrequency: undefined, repeatWeekFrequency: '["一"]' })
})

test('each amount stands beside its time', () => {
  // Amounts pair with times by position: 10 goes with 08:00, 8 with 20:00.
  expect(takesOf({ ...plan, dose: '10;8', unit: '单位' })).toEqual([
    { time: '08:00', amount: '10单位' },
    { time: '20:00', amount: '8单位' },
  ])
})

test('who takes what and when is the least', () => {
  expect(isWholePlan(plan)).toBe(true)
  // Each case lacks just one field, so each is shown to be required by itself.
  for (const missing of [{ takeTime: '' }, { medicineName: '' }, { takeUserInfo: undefined }]) {
    expect(isWholePlan({ ...plan, ...missing })).toBe(false)
  }
})
