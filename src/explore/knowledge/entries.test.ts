/*
 * Covers the pure helpers for entries: the mixing of two lists, the shuffle, the split of a
 * composition, and the headings for each kind. Most results are joined into one string, so that a
 * row shows contents and order at a glance.
 */
import { expect, test } from 'vitest'
import type { KnowledgeItem } from '@/contract/explore.ts'
import { ingredientsOf, interleave, sectionsOf, shuffleArray } from './entries.ts'

const entry = (id: number, type: KnowledgeItem['type'], more: Partial<KnowledgeItem> = {}): KnowledgeItem => ({
  id,
  type,
  name: `${id}`,
  ...more,
})
const herbs = (count: number) => Array.from({ length: count }, (_, at) => entry(at, 1))
const formulas = (count: number) => Array.from({ length: count }, (_, at) => entry(at, 3))
const written = (list: KnowledgeItem[]) => list.map(({ id, type }) => `${type === 3 ? '方' : '药'}${id}`).join(' ')

test.each([
  ['方0 药0 药1 方1 方2 药2 药3 方3 方4 方5 方6', 4, 7],
  ['药0 药1 药2', 3, 0],
  ['', 0, 0],
])('formulas and herbs take turns: %s', (expected, herbCount, formulaCount) => {
  // With 4 herbs and 7 formulas, the pairs at odd places are turned round, hence 药1 方1; from 方4 on
  // only formulas are left.
  expect(written(interleave({ exploreList: herbs(herbCount), formulaList: formulas(formulaCount) }))).toBe(expected)
})

test('a shuffled list holds each entry once', () => {
  const list = shuffleArray(herbs(50)).map(({ id }) => Number(id))
  expect([...list].sort((a, b) => a - b)).toEqual(herbs(50).map(({ id }) => id))
  // With a random of 0, each step swaps with the first place: 1 2 3 becomes 3 2 1, then 2 3 1.
  expect(shuffleArray([1, 2, 3], () => 0)).toEqual([2, 3, 1])
})

test('a composition is split at either comma, with and without amounts', () => {
  // The comma at the end leaves an empty piece, which must not become an ingredient without a
  // name.
  expect(ingredientsOf('桂枝:三两， 芍药:三两,甘草，')).toEqual([
    { name: '桂枝', compose: '三两' },
    { name: '芍药', compose: '三两' },
    { name: '甘草', compose: undefined },
  ])
  expect(ingredientsOf(undefined)).toEqual([])
})

test.each<[string, KnowledgeItem, string]>([
  ['a herb has all its headings', entry(1, 1, { flavor: '甘' }), '「性味归经」 「功能主治」 「药理作用」 「产地分布」'],
  [
    'a formula without features, of an unknown source',
    entry(1, '3', { characteristic: '', effect: '补气', source: '未知' }),
    '「功效」',
  ],
  [
    'a formula from somewhere',
    entry(1, 3, { purpose: '气虚', remark: '慎用', source: '局方' }),
    '「主治」 「使用注意」 「出自」',
  ],
  [
    'a medicine only what is known of it',
    entry(1, 2, { purpose: '发热', compose: '布洛芬', source: '未知' }),
    '适应症 成分',
  ],
])('%s', (_name, item, headings) => {
  // Only titles are compared: a herb keeps headings that have no text.
  expect(
    sectionsOf(item)
      .map(({ title }) => title)
      .join(' '),
  ).toBe(headings)
})
