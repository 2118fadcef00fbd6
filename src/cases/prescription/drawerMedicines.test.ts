/*
 * Checks how search results of the medicine chest and medicines from reminders merge into one list
 * for the drawer.
 */
import { expect, test } from 'vitest'
import type { Medicine } from '@/contract/medicine.ts'
import { drawerMedicines } from './drawerMedicines.ts'

const medicine = (id: number, medicineName: string) => ({ id, medicineName }) as Medicine
const remind = (medicineId: number, medicineName: string, fields = {}) =>
  ({ medicineId, medicineName, isCutOff: 0, isAsNeed: 0, remindTimeEnd: '', ...fields }) as unknown as Parameters<
    typeof drawerMedicines
  >[1][number]

test('what is taken under a reminder without a case stands first, each medicine once', () => {
  // 钙片 comes twice with the same id and is offered once; the id 0 is dropped.
  const found = [medicine(1, '阿司匹林'), medicine(2, '钙片'), medicine(2, '钙片'), medicine(0, '无')]
  const reminds = [
    remind(2, '钙片'),
    remind(7, '铁剂'),
    remind(8, '铁剂'),
    remind(9, '已有诊籍', { caseId: 4 }),
    remind(10, '临时吃过', { isAsNeed: 1 }),
    remind(11, '早已结束', { remindTimeEnd: '2026-01-01 00:00:00' }),
  ]
  const offered = drawerMedicines(found, reminds, '', '2026-03-05')
  expect(offered.map(({ id, fromRemind = false }) => [id, fromRemind])).toEqual([
    [2, true],
    [7, true],
    [1, false],
  ])
  // The typed text narrows the reminders too.
  expect(drawerMedicines([], reminds, '铁', '2026-03-05')).toHaveLength(1)
})
