/*
 * Checks how a set-up form is built from a template, takes a situation in or out, becomes the body
 * that is sent, or is held back by a fault. Small builders supply the templates, and formOf or
 * newForm makes each form, so units, ranges and dates pass through the real code.
 */
import { expect, test } from 'vitest'
import type { Qualitative } from '@/contract/qualitative.ts'
import { findFault, formOf, newForm, toBody, toggleScene } from './setUpForm.ts'

const field = (id: number, unit: string, target = 70) => ({
  id,
  fieldName: `值${id}`,
  unit,
  target,
  fluctuation: 10,
  fieldValList: [],
})
const template = (...fieldList: Qualitative['fieldList']) =>
  ({ id: 9, name: '围度', fieldList, tagList: [] }) as unknown as Qualitative
const today = '2025-03-05'

test('another unit goes to the fields that had the same one', () => {
  const form = { ...formOf(template(field(1, 'cm'), field(2, 'kg'), field(3, 'cm')), '', today), unit: 'mm' }
  const now = `${today} 23:30:00`
  const body = toBody(form, 'custom', now)
  expect(body.fieldList.map(({ unit }) => unit)).toEqual(['mm', 'kg', 'mm'])
  // A blank unit counts as none typed, so the field keeps its cm.
  expect(toBody({ ...form, unit: ' ' }, 'custom', today).fieldList[0]!.unit).toBe('cm')
  // The form's day is three months on, 2025-06-05: 26 + 30 + 31 + 5 = 92 days, whatever the hour
  // in `now`.
  expect(body).toMatchObject({ id: 9, target: '60-80/60-80/60-80', reachTime: 92 })
  expect(body.fieldList[0]!.valCreateTime).toBe(now)
})

test('a situation begins with its suggested range where there is one field, else with those of the fields', () => {
  const tag = { id: 4, tagName: '餐后', target: 6.1, fluctuation: 1.7 }
  const of = (...fields: Qualitative['fieldList']) =>
    toggleScene(formOf(template(...fields), '', today), tag)[0]!.entries
  expect(of(field(1, ''))).toMatchObject([{ lower: '4.4', upper: '7.8', value: '' }])
  expect(of(field(1, ''), field(2, '', 20))).toMatchObject([
    { lower: '60', upper: '80' },
    { lower: '10', upper: '30' },
  ])
  // The second call finds the tag among the scenes and takes it out.
  const form = formOf(template(field(1, '')), '', today)
  expect(toggleScene({ ...form, scenes: toggleScene(form, tag) }, tag)).toEqual([])
})

test.each([
  [{ lower: '0', upper: '0', value: '0' }, undefined],
  [{ lower: '80', upper: '60', value: '70' }, '范围下限不能大于上限！'],
  [{ lower: '60', upper: '', value: '70' }, '有未输入项！'],
  [{ lower: '60', upper: '80', value: '70.1234' }, '最多填写三位小数'],
])('%o: %s', (typed, message) => {
  // A name is given, newForm sets the day and both lists are empty, which leaves the range and
  // value to judge. "0" is a non-empty string, so it is no gap.
  const form = newForm(today)
  const entry = { ...form.entries[0]!, name: '腰围', ...typed }
  expect(findFault({ ...form, groupName: '围度', entries: [entry] }, { flags: [], templates: [] })?.message).toBe(
    message,
  )
})
