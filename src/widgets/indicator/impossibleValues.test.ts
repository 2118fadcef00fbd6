/*
 * Passes one typed row at a time through the range check and compares the first text returned,
 * undefined when nothing is odd.
 */
import { expect, it } from 'vitest'
import { impossibleValues } from './impossibleValues.ts'

// 斤 and mg/dL are not the preset's unit, so 700 and 400 go unjudged.
it.each([
  ['weight', 'kg', '0', '体重 0 kg'],
  ['weight', 'KG', '99999', '体重 99999 kg'],
  ['weight', 'kg', '3.2', undefined],
  ['weight', '斤', '700', undefined],
  ['pressure', 'mmHg', '-3', '体重 -3 mmHg'],
  ['pressure', 'mmHg', '280', undefined],
  ['glucose', 'mg/dL', '400', undefined],
  ['custom', 'kg', '0', undefined],
])('a %s in %s of %s is asked about: %s', (type, unit, fieldVal, told) =>
  expect(impossibleValues(type, [{ fieldName: '体重（早晨）', unit, fieldVal }])[0]).toBe(told),
)
