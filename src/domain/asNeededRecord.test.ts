/*
 * Builds records of unplanned doses from one base dose with small changes, and checks what the
 * record fixes itself, what it takes from the dose and what from a medicine of the chest.
 */
import { expect, test } from 'vitest'
import type { Medicine } from '@/contract/medicine.ts'
import { asNeededRecord } from './asNeededRecord.ts'
import type { AsNeededDose } from './asNeededRecord.ts'

const dose: AsNeededDose = {
  medicineName: ' 布洛芬 ',
  day: '2026-03-09',
  time: '22:15',
  dose: '.5',
  unit: '片',
  takeUser: 4,
  image: 'medicine_3.png',
  thumbnail: '',
  picture: '',
}
/**
 * The added "+" shows that the take time went through the conversion: 22:15 becomes "22:15+".
 */
const record = (changes: Partial<AsNeededDose> = {}) => asNeededRecord({ ...dose, ...changes }, (time) => `${time}+`)

test('the record covers one day and one time, reminds of nothing and counts as taken', () => {
  expect(record()).toMatchObject({
    medicineName: '布洛芬',
    dose: 0.5,
    remindTime: '2026-03-09',
    remindTimeEnd: '2026-03-09',
    takeTime: '22:15+',
    remindWay: '',
    isAsNeed: true,
    isRecord: 1,
    isAuto: 1,
    medicineCount: 0,
    medicineThreshold: 0,
  })
  // Without a case the key itself is left out, not set to undefined.
  expect(record()).not.toHaveProperty('caseId')
  expect(record({ caseId: 9 })).toHaveProperty('caseId', 9)
})

test('a medicine of the chest brings along what is known of it, but for its case and what the user has entered', () => {
  const medicine = {
    id: 5,
    medicineCount: 15,
    medicineThreshold: 3,
    remark: '饭后',
    expirationDate: '2027-01-01',
    caseId: 8,
    unit: '盒',
  }
  // The medicine's case 8 is dropped, and its unit "盒" gives way to the "片" of the dose, which is
  // spread after it.
  const known = record({ medicine: medicine as Partial<Medicine> })
  expect(known).toMatchObject({ medicineId: 5, medicineCount: 15, medicineThreshold: 3, remark: '饭后', unit: '片' })
  expect(known).not.toHaveProperty('caseId')
  // Without an id the threshold comes from the stock: 15 gives 2.
  expect(record({ medicine: { medicineCount: 15 } })).toMatchObject({
    medicineId: '',
    medicineCount: 15,
    medicineThreshold: 2,
  })
})
