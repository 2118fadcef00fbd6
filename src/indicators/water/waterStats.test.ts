/*
 * Pins the figures, colours and comparisons worked out from cups and targets, mostly at the edges
 * where one step gives way to the next.
 */
import { expect, it } from 'vitest'
import { comRule, comSurpass, figuresOf, waterDayColor } from './waterStats.ts'

const days = (count: number, cups: number, target = 8) => Array.from({ length: count }, () => ({ cups, target }))

it('the rate counts all days listed, but none without a target as reached', () => {
  // Reached are 8, 8 and 9 cups; the 5 without a target add to the glasses and the clocked days
  // only. 3 of 7 days is 42.86%.
  const week = [...days(2, 8), ...days(1, 9), ...days(1, 5, 0), ...days(3, 0)]
  expect(figuresOf(week)).toEqual({
    NumberOfGlasses: 30,
    ClockingDays: 4,
    DaysOfCompletion: 3,
    CompletionRate: '42.86',
  })
  expect(figuresOf([]).CompletionRate).toBe('0.00')
  expect([...days(1, 5, 0), ...days(1, 8), ...days(1, 0)].map(waterDayColor)).toEqual(['#FFBD53', '#96DB6A', '#F07979'])
})

// A rate takes the highest step it reaches: 19.99 is below the lowest, 20, and falls to 39.
it.each([
  ['100.00', 99],
  ['0.00', 9],
  ['19.99', 39],
  ['20.00', 47],
  ['42.86', 52],
  ['90.00', 93],
])('%s %% stands for %i', (rate, surpass) => {
  expect(comSurpass(rate)).toBe(surpass)
})

// Both limits belong to the lower colour: exactly 50% is still red, exactly 60% still yellow.
it.each([
  [17, 31, '54.84%', '#FCC05F'],
  [15, 30, '50.00%', '#F07979'],
  [18, 30, '60.00%', '#FCC05F'],
  [19, 30, '63.33%', '#96DB6A'],
  [0, 30, '0%', '#F07979'],
])('%i of %i days of a month', (drunk, all, width, colour) => {
  expect(comRule([...days(drunk, 1), ...days(all - drunk, 0)])).toEqual({ width, colour })
})
