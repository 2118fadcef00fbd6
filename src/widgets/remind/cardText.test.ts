/*
 * Checks the short texts of a card and the rule for when its day is done. Each row changes a few
 * fields of one default card and compares the result of a pure function, so the rows share no
 * state and their order does not matter.
 */
import { describe, expect, it } from 'vitest'
import type { DayCard } from '@/domain/daySchedule.ts'
import { doseText, expireBadgeText, isDayDone, memberChip, remarkText } from './cardText.ts'

/**
 * By default the only dose is taken and nothing is paused, so the card is done unless `fields`,
 * spread last, says otherwise.
 */
const card = (fields: Partial<DayCard>) =>
  ({
    id: 1,
    nickName: '妈妈',
    createBy: 7,
    doseValue: '1',
    unit: '片',
    isPauseToday: '0',
    takeTimeList: [{ isSelect: true }],
    ...fields,
  }) as DayCard

describe('a card says', () => {
  // The account is the string '7' while the cards hold numbers, so ids must match across both
  // types. On a shared card the name 本人 means the other account's owner and is left out; only
  // `userId` 7 makes it the viewer's own.
  it.each<[Partial<DayCard>, unknown]>([
    [{}, { name: '妈妈', isOther: true }],
    [{ nickName: '本人' }, { name: '本人', isOther: false }],
    [{ createBy: undefined }, { name: '妈妈', isOther: true }],
    [
      { createBy: 8, userId: 7 },
      { name: '本人', isOther: false },
    ],
    [
      { createBy: 8, isShare: true, nickName: '爸爸' },
      { name: '他人共享 · 爸爸', isOther: true },
    ],
    [
      { createBy: 8, isShare: true, nickName: '本人 ', isOneself: '1', userId: 8 },
      { name: '他人共享', isOther: true },
    ],
    [
      { createBy: 8, isShare: true, nickName: '小安', userId: 7 },
      { name: '本人', isOther: false },
    ],
    [{ nickName: '' }, undefined],
  ])('who takes it: %j', (fields, chip) => expect(memberChip(card(fields), '7')).toEqual(chip))

  it.each([
    ['1', '片', '1片/次'],
    ['1; 2', '片', '1; 2片'],
    ['10', '单位(U)', '10单位/次'],
  ])('the dose: %s %s', (doseValue, unit, text) => expect(doseText(card({ doseValue, unit }))).toBe(text))

  it('that somebody else has made it, to an account with a phone number', () => {
    expect(remarkText(card({ createBy: 8, remark: '饭后' }), 7, true)).toBe('来自亲友 饭后')
    expect(remarkText(card({ createBy: 8 }), 7, false)).toBe('')
  })

  // Calendar days count, not hours: at 23:00 on 5 March an end on the 5th is day 1, on the 8th day
  // 4, and on the 9th day 5, which is too far off to mention.
  it.each<[string, Partial<DayCard>, string]>([
    ['2025-03-05', {}, '今天结束'],
    ['2025-03-06 23:59:59', {}, '2天内结束'],
    ['2025-03-08', {}, '4天内结束'],
    ['2025-03-09', {}, ''],
    ['2025-03-04', {}, ''],
    ['', {}, ''],
    ['2025-03-05', { isPause: '1' }, ''],
  ])('when it ends: %s %j', (remindTimeEnd, fields, text) =>
    expect(expireBadgeText(card({ remindTimeEnd, ...fields }), new Date('2025-03-05T23:00:00'))).toBe(text),
  )
})

it.each<[string, Partial<DayCard>, boolean]>([
  ['every dose is taken', {}, true],
  ['it is paused on the day', { isPauseToday: '1', takeTimeList: [] }, true],
  ['it was ended', { isCutOff: 1 }, false],
  ['it is paused now, but was not on that day', { isPause: '1' }, false],
])('whether a card is done when %s', (_, fields, isDone) => expect(isDayDone(card(fields))).toBe(isDone))
