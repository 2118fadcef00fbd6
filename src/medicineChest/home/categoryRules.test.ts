/*
 * Checks the pure rules that arrange categories: the two-column grid, the list beside the
 * medicines, the user's order and the reading of advice texts. The cases share one set of five
 * categories, with 未归类 in front of the four given, and compare labels as short strings so that
 * order and omissions show at once.
 */
import { expect, test } from 'vitest'
import type { AdviceEntry } from '@/contract/medicine.ts'
import { groupMedicines, toCategories, uncategorised } from '../list/categories.ts'
import {
  adviceFor,
  gridCategories,
  gridColumns,
  inOrder,
  mergeOrder,
  sideCategories,
  tileName,
} from './categoryRules.ts'

const category = (id: number, categoryName: string, createBy = 'admin') => ({ id, categoryName, createBy })
const advised = (fields: Partial<AdviceEntry>): AdviceEntry => ({
  id: 1,
  categoryId: 2,
  categoryName: '乙',
  adviseMedicine: '',
  remark: '',
  url: '',
  ...fields,
})
const categories = toCategories([category(1, '甲'), category(2, '乙'), category(3, '丙'), category(4, '丁', '7')])
/**
 * Five in 甲 and two in 乙; 99 is no known category and 0 is none, so both count as 未归类.
 */
const medicines = [1, 1, 1, 1, 1, 2, 2, 99, 0].map((id) => ({ category: id }))

// Sorted, they are 甲 5, 未归类 2, 乙 2, 丙 0, 丁 0, then dealt out alternately left and right. 乙 is a
// must-have through the advice, but 未归类 ranks above that.
test('the grid begins with the fullest category; of equal ones, medicines without a category and must-haves come first', () => {
  const columns = gridColumns(categories, groupMedicines(medicines, categories), [advised({})])
  expect(
    columns.map((tiles) => tiles.map(({ label, isMust, medicines: { length } }) => `${label}${isMust}:${length}`)),
  ).toEqual([
    ['甲0:5', '乙1:2', '丁0:0'],
    ['未归类2:2', '丙0:0'],
  ])
})

// Four characters fit; of longer labels three remain. The emoji takes two UTF-16 units but must
// count as one character and not be cut in half.
test.each([
  ['维生素', '维生素'],
  ['心脑血管', '心脑血管'],
  ['维生素营养', '维生素...'],
  ['护肝💊营养', '护肝💊...'],
])('%s stands on its tile as %s', (label, name) => expect(tileName({ ...uncategorised, label })).toBe(name))

test('the grid shows the categories that are not hidden, or only those', () => {
  const names = (showsHidden: boolean, hidden: string[]) =>
    gridCategories(categories, hidden, showsHidden)
      .map(({ label }) => label)
      .join('')
  // '55' matches no category and is skipped. The hidden ones appear in the order of the hidden
  // list, and with nothing hidden the whole grid is shown.
  expect(names(false, ['3', '1', '55'])).toBe('未归类乙丁')
  expect(names(true, ['3', '1', '55'])).toBe('丙甲')
  expect(names(true, [])).toBe('未归类甲乙丙丁')
})

// ' 丙' goes by its trimmed name, since 丙 is hidden, even though its id 8 isn't. The second 乙 and
// the retired name drop out as well.
test('beside the list stand the shown categories and those of the advice, each name once', () => {
  const advice = [
    advised({ categoryId: 9, categoryName: '戊' }),
    advised({ categoryId: 8, categoryName: ' 丙' }),
    advised({}),
    advised({ categoryName: '防疫相关' }),
  ]
  expect(sideCategories(categories, ['3'], advice).map(({ label }) => label)).toEqual([
    '未归类',
    '甲',
    '乙',
    '丁',
    '戊',
  ])
})

test('the user orders the categories; those he has not ordered follow, the fullest first', () => {
  // The index serves as the count, from 未归类 0 to 丁 4, so no two are equal.
  const rows = categories.map((each, at) => ({ ...each, number: at }))
  expect(
    inOrder(rows, ['3', '-1'])
      .map(({ label }) => label)
      .join(''),
  ).toBe('丙未归类丁乙甲')
  expect(
    inOrder(rows, [])
      .map(({ label }) => label)
      .join(''),
  ).toBe('丁丙乙甲未归类')
})

// b and d give up their places to d and x, in the rows' order; b finds no place left and goes to
// the end.
test('a new order leaves the places of categories that were not listed', () =>
  expect(mergeOrder(['a', 'b', 'c', 'd'], ['d', 'x', 'b'])).toEqual(['a', 'd', 'c', 'x', 'b']))

// Forms in brackets are each joined to the stem, and what follows the bracket is dropped. Without
// brackets the parts are names, and an empty remark becomes the category's name. Without a slash
// the text stays whole.
test.each([
  ['氯雷他定（片/糖浆）', ['氯雷他定片', '氯雷他定糖浆'], ''],
  ['甲/乙/丙', ['甲', '乙', '丙'], '乙'],
  ['甲（片）/乙', ['甲片'], ''],
  ['布洛芬混悬液（儿童）', ['布洛芬混悬液（儿童）'], ''],
])('the advice %s names %j', (adviseMedicine, names, remark) =>
  expect(adviceFor(categories[2]!, [advised({ adviseMedicine }), advised({ categoryId: 3 })])).toMatchObject([
    { names, remark },
  ]),
)
