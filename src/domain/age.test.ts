/*
 * Checks how ages come from birthdays and typed text, against one fixed day so that the results
 * hold in any year.
 */
import { expect, test } from 'vitest'
import { ageOf, birthdayOfAge, cleanAge } from './age.ts'

/**
 * Months count from 0, so this is 6 May 2024, and the greatest age is 2024 - 1900 = 124.
 */
const now = new Date(2024, 4, 6)

test.each([
  ['1990-06-15', 34],
  ['2024-12-31', 0],
  ['1900-01-01', 124],
  ['2025-01-01', undefined],
  ['1899-12-31', undefined],
  ['', undefined],
  ['未填', undefined],
  [null, undefined],
])('who was born on %s is %s', (birthday, age) => {
  expect(ageOf(birthday, now)).toBe(age)
})

test.each([
  ['007', '7'],
  ['0', '0'],
  ['1岁2', '12'],
  ['200', '124'],
  ['99999999999999999999999', '124'],
  ['岁', ''],
])('an age typed as "%s" is kept as "%s"', (typed, kept) => {
  expect(cleanAge(typed, now)).toBe(kept)
})

test('an age comes back from the birthday that it is kept as', () => {
  expect(birthdayOfAge(30, now)).toBe('1994-01-01')
  expect(ageOf(birthdayOfAge(124, now), now)).toBe(124)
})
