/*
 * Checks the look-ups against the real catalogue lists, so a changed entry there can break these
 * tests.
 */
import { expect, test } from 'vitest'
import { effectText, interactionsOf, toRecognition } from './lookUp.ts'
import { knownMedicines } from './medicines.ts'

test('interactions hold in both directions, whatever the spaces, and not with the medicine itself', () => {
  // The second name holds a full-width space, which \s also matches. The repeated first name and
  // 叶酸片 must add nothing to the result.
  const names = ['阿司匹林肠溶片', '华法林　钠片', '叶酸片', '阿司匹林肠溶片']
  expect(interactionsOf(names)).toMatchObject([{ medicineName2: names[1], level: '严重', accuracy: '正确' }])
  expect(interactionsOf(names.slice(0, 2).reverse())).toHaveLength(1)
})

test("a child gets the child's dose, or none", () => {
  const doses = ['对乙酰氨基酚片', '氨氯地平片'].map(
    (name) =>
      toRecognition(
        knownMedicines.find((each) => each.name === name)!,
        7,
      ).dose,
  )
  expect(doses).toEqual(['0.5', ''])
})

test('an effect is found by a part of the name, and "无" says that there is none', () => {
  expect(effectText('二甲双胍')).toMatch(/\n1\. .+\n2\. .+\n/)
  expect(effectText('仙丹')).toBe('无')
})
