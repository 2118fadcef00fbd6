/*
 * Pins down the form's rules with worked numbers: merging a change into what is stored now,
 * defaults, the body to send, recognised packs, units and thresholds. The merge tests share one
 * medicine, opened with a stock of 10 and stored with 9 by the time of the save.
 */
import { expect, test } from 'vitest'
import { fieldsOf, mergeChanges, newMedicine, toBody } from './medicineFields.ts'
import type { MedicineFields } from './medicineFields.ts'
import { packFields, withUnit } from './pack.ts'
import { percentOf, thresholdAt } from './stock.ts'

const opened = fieldsOf({
  medicineName: '氨氯地平片',
  medicineCount: 10,
  unit: '片',
  medicineThreshold: 2,
  remark: '冰箱',
  medicineChestId: 3,
})

/** What is stored when the form was opened with ten tablets, and one was taken since by another person. */
const storedAfter = (change: Partial<MedicineFields>, isCounted = false, present: Partial<MedicineFields> = {}) =>
  mergeChanges({ form: { ...opened, ...change }, opened, isCounted }, { ...opened, medicineCount: '9', ...present })

test('a save changes what the user has changed, and leaves doses that were taken meanwhile out of the stock', () => {
  expect(storedAfter({ remark: '床头' })).toEqual({ ...opened, remark: '床头', medicineCount: '9' })
  // The user added 15 - 10 = 5, which goes on top of the 9 that are left.
  expect(storedAfter({ medicineCount: '15' }).medicineCount).toBe('14')
  // 10.2 - 10 is 0.2, and 0.1 + 0.2 must not come out as 0.30000000000000004.
  expect(storedAfter({ medicineCount: '10.2' }, false, { medicineCount: '0.1' }).medicineCount).toBe('0.3')
  expect(storedAfter({ medicineCount: '12' }, true).medicineCount).toBe('12')
  // A count replaces the stored stock even when it equals the number the form opened with.
  expect(storedAfter({}, true).medicineCount).toBe('10')
  expect(storedAfter({ unit: '粒' }, false, { medicineChestId: 8, remark: '新' })).toMatchObject({
    unit: '粒',
    medicineChestId: 8,
    remark: '新',
  })
})

test('a new medicine expires in six months, at the end of a month that is shorter', () => {
  // February 2027 has no 31st, so the date stops at the 28th and does not run into March.
  expect(newMedicine('2026-08-31').expirationDate).toBe('2027-02-28')
})

test('what is sent fits its columns: an empty stock is 0, and a long remark is cut', () => {
  const body = toBody({ ...newMedicine('2026-03-05'), medicineName: ' 叶酸片 ', remark: '长'.repeat(250) }, 3)
  expect(body).toMatchObject({
    medicineName: '叶酸片',
    medicineCount: 0,
    medicineThreshold: 0,
    category: '-1',
    source: 3,
  })
  expect(body.remark).toHaveLength(200)
})

test('a recognised pack fills in what it tells, and empties the rest', () => {
  const found = { name: '布洛芬', medicineCount: '25', unit: '枚', validity: '24个月' }
  expect(packFields(found, '2026-03-05')).toEqual({
    medicineName: '布洛芬',
    medicineCount: '25',
    medicineThreshold: '3',
    unit: '枚',
    expirationDate: '2028-03-05',
    remark: '',
  })
  // Neither the unit nor the validity can be used here: the unit stays empty and the expiry falls
  // back to six months.
  const bare = packFields({ name: '碘伏', unit: '无', validity: '见包装' }, '2026-03-05')
  expect(bare).toMatchObject({ medicineCount: '0', medicineThreshold: '0', unit: '', expirationDate: '2026-09-05' })
})

test('a unit that no listed one holds is offered as well', () => {
  const units = ['片', '毫升(ml)']
  // "ml" is found inside "毫升(ml)", so it adds nothing.
  expect([withUnit(units, '枚'), withUnit(units, 'ml'), withUnit(units, '')]).toEqual([
    ['片', '毫升(ml)', '枚'],
    units,
    units,
  ])
})

test('a threshold and its share of the stock follow each other', () => {
  // 15% of 30 is 4.5, rounded up to 5; 60 of 30 would be 200% and is capped.
  expect([thresholdAt(15, '30'), percentOf('6', '30'), percentOf('60', '30')]).toEqual(['5', 20, 100])
  expect([percentOf('6', '0'), percentOf('', '30'), percentOf('6', '')]).toEqual([0, 0, 0])
})
