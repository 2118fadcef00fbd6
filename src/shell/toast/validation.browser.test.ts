/*
 * Runs the checks of typed input over tables of values, comparing what they return and, where a
 * check refuses, the message it leaves on the page.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { isMobileNumber, isNull, isPhoneNumToast, notNullData, phoneNumber } from './validation.ts'

test('nothing, and whatever equals zero, counts as not filled in', () => {
  for (const value of [null, undefined, '', [], 0, false, '0', '  ', '00', '0.0'])
    expect(isNull(value), String(value)).toBe(true)
  // `Number('a')` is NaN, which is not 0; `[0]` has length 1, and `{}` has no length at all.
  for (const value of ['a', 1, ' 1', true, [0], {}]) expect(isNull(value), String(value)).toBe(false)
})

test('phone numbers pass with their prefix, others are refused with a word', async () => {
  for (const good of ['13812345678', '8613812345678', '013812345678', 'admin'])
    expect(isPhoneNumToast(good), good).toBe(true)
  // In turn: a 2 where 3 to 9 must follow the 1, ten digits, twelve digits, nothing.
  for (const bad of ['12812345678', '1381234567', '138123456789', '']) expect(isPhoneNumToast(bad), bad).toBe(false)
  await expect.element(page.getByText('请输入合法的手机号码')).toBeVisible()
})

// A prefix without gaps already matches and is kept; a blank after the 86 fails that first match,
// so only the eleven digits remain.
test.each([
  ['139 0007 0807', '13900070807'],
  ['+86 139-0007-0807', '13900070807'],
  ['\u202a+86\u00a013900070807\u202c', '13900070807'],
  ['8613900070807', '8613900070807'],
  ['013900070807 ', '013900070807'],
  ['86 13900070807', '13900070807'],
  [' admin ', 'admin'],
  ['8613 90', '8613 90'],
])('"%s" is sent as "%s"', (typed, sent) => expect(phoneNumber(typed)).toBe(sent))

// 1349 also fits the later pattern `13[4-9]`, so the order of the `carriers` list decides its
// result.
test.each([
  ['13491234567', '电信'],
  ['13401234567', '移动'],
  ['13012345678', '联通'],
  ['17012345678', '电信'],
  ['19912345678', '未知'],
  ['1381234567', false],
])('carrier of %s: %s', (number, carrier) => {
  expect(isMobileNumber(number)).toBe(carrier)
})

test('the first missing value is named', async () => {
  const filled = { val: 'x', message: '名称不能为空' }
  expect(notNullData([filled])).toBe(false)
  expect(notNullData([filled, { val: '', message: '剂量不能为空' }, { val: '', message: '单位不能为空' }])).toBe(true)
  await expect.element(page.getByText('剂量不能为空')).toBeVisible()
})
