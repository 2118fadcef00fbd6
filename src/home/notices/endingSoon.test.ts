/*
 * Checks which reminders count as ending soon and how the banner words them. Records go through
 * endingSoon with a fixed today, so no clock is involved; endingWords gets its list directly.
 */
import { expect, test } from 'vitest'
import { endingSoon, endingWords } from './endingSoon.ts'

const remind = (remindTimeEnd: string, fields: object = {}) => ({
  medicineName: '钙片',
  takeUser: 5,
  remindTime: '2025-03-01',
  remindTimeEnd,
  ...fields,
})

// True and false become the expected length, 1 or 0. From 31 March, 3 April is 3 days off and
// still counts, even at 23:00; 4 April is 4 and does not. The flags come as '1', true and 1, which
// must all mean yes.
test.each([
  ['ends today', remind('2025-03-31 23:59:59'), true],
  ['ends in three days, in the next month', remind('2025-04-03 23:00:00'), true],
  ['ends in four days', remind('2025-04-04 00:00:00'), false],
  ['ended yesterday', remind('2025-03-30'), false],
  ['has no end', remind(''), false],
  ['is paused', remind('2025-03-31', { isPause: '1' }), false],
  ['records a single dose', remind('2025-03-31', { isAsNeed: true }), false],
  ['was ended by its user', remind('2025-03-31', { isCutOff: 1 }), false],
])('a reminder that %s', (_, record, counts) => expect(endingSoon([record], '2025-03-31')).toHaveLength(Number(counts)))

// The second reminder ends on 1 May, too late to count itself, so the result tells only whether
// the first one is kept.
test.each([
  ['the next stage of the same medicine', { remindTime: '2025-04-01' }, 0],
  ['one that is paused', { remindTime: '2025-04-01', isPause: '1' }, 1],
  ['one after a break', { remindTime: '2025-04-03' }, 1],
  ['one of somebody else', { remindTime: '2025-04-01', takeUser: 6 }, 1],
])('a reminder that ends before %s', (_, next, count) =>
  expect(endingSoon([remind('2025-03-31'), remind('2025-05-01', next)], '2025-03-30')).toHaveLength(count),
)

// Names are trimmed and told once, but the number counts reminders: the empty name and the third
// one are still among the 4.
test.each([
  [['钙片'], '钙片', '等用药提醒将在三天内结束用药，请知晓'],
  [['钙片', ' 钙片 ', '钙片'], '钙片', '等3个用药提醒将在三天内结束用药，请知晓'],
  [
    ['', '一二三四五六七八九十甲乙', '钙片', '铁片'],
    '一二三四五六七八九十…、钙片',
    '等4个用药提醒将在三天内结束用药，请知晓',
  ],
])('%j are told as %s', (medicines, names, tail) => {
  const ending = medicines.map((medicineName) => remind('2025-03-31', { medicineName }))
  expect(endingWords(ending)).toEqual({ names, tail })
})
