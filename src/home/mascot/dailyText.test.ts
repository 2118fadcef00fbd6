/*
 * Checks which sentence `dailyText` prefers on a day, and that `pickHealingText` spreads the
 * encouragements over the days. The lists of `texts.ts` are checked here too, for length and
 * completeness.
 */
import { expect, test } from 'vitest'
import { dailyText, pickHealingText } from './dailyText.ts'
import type { ShownHealing } from './dailyText.ts'
import * as texts from './texts.ts'

// The callback fixes the encouragement at place 18, so only day and hour decide. The greeting
// changes at 5, 11 and 18 o'clock: 04:59 is still evening, 10:59 still morning.
test.each([
  ['2026-06-19T09:00', '今日端午，粽子虽好别贪多，药照常吃'],
  ['2026-02-04T09:00', '立春时节，万物开始生长，你的健康计划也在悄悄发芽'],
  ['2026-03-10T04:59', '晚上好。每一次服药，都是向健康迈出的坚定步伐。'],
  ['2026-03-10T10:59', '早上好。每一次服药，都是向健康迈出的坚定步伐。'],
  ['2026-03-10T11:00', '中午好。每一次服药，都是向健康迈出的坚定步伐。'],
  ['2026-03-10T18:00', '晚上好。每一次服药，都是向健康迈出的坚定步伐。'],
])('%s: %s', (time, text) => expect(dailyText(new Date(time), () => 18)).toBe(text))

// A Monday before the first known day and a Saturday after the last; the sentence is drawn at
// random, so only its list can be checked.
test('outside the years with known festivals a plain sentence of the weekday comes', () => {
  expect(texts.weekdayTexts).toContain(dailyText(new Date('2025-12-01T09:00'), () => 0))
  expect(texts.weekendTexts).toContain(dailyText(new Date('2029-01-06T09:00'), () => 0))
})

test('the encouragement stays for a day and does not come again within a week', () => {
  const first = pickHealingText('2026-01-05', [])
  expect(first.index).toBe(18)
  const second = pickHealingText('2026-01-06', first.memory)
  // With 18 used, 28 places are free, and number 19 among them, counted from 0, is 20.
  expect(second.index).toBe(20)
  // The later memory still holds the entry of the 5th, so that day gets its place back without a
  // new choice.
  expect(pickHealingText('2026-01-05', second.memory).index).toBe(18)

  let memory: readonly ShownHealing[] = []
  const shown = Array.from({ length: 28 }, (_, day) => {
    const pick = pickHealingText(`2026-02-${String(day + 1).padStart(2, '0')}`, memory)
    memory = pick.memory
    return pick.index
  })
  for (const [day, index] of shown.entries()) expect(shown.slice(Math.max(0, day - 6), day)).not.toContain(index)
  // Six earlier days and the day itself; older entries are dropped with each new choice.
  expect(memory).toHaveLength(7)
})

test('every sentence fits its place in the header, and each list is complete', () => {
  // Put together as `dailyText` does it, because the term and its joining words add five
  // characters to the length.
  const solarTerms = Object.entries(texts.solarTermTexts).map(([term, text]) => `${term}时节，${text}`)
  const { healingTexts, clockPraiseTexts, festivalTexts } = texts
  expect(
    [healingTexts, solarTerms, Object.values(festivalTexts), clockPraiseTexts].map(({ length }) => length),
  ).toEqual([29, 24, 18, 10])
  const all = [
    ...healingTexts,
    ...solarTerms,
    ...Object.values(festivalTexts),
    ...texts.weekdayTexts,
    ...texts.weekendTexts,
    ...clockPraiseTexts,
  ]
  expect(all.filter((text) => text.length > 30)).toEqual([])
})
