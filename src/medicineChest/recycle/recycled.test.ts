/*
 * Pins the edge of the ten days to the second, and the texts that are put together from a medicine
 * or a reminder.
 */
import { expect, test } from 'vitest'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { isRecent } from '@/domain/recycleBin.ts'
import { medicineDetails, remindDetails } from './recycled.ts'

test('a thing is listed for ten days, and never without a time', () => {
  const now = new Date(2026, 2, 15, 8, 30)
  // The first time lies exactly ten days before `now` and still counts; one second earlier does
  // not. Empty, unreadable and absent times are left out as well.
  const times = ['2026-03-05 08:30:00', '2026-03-05 08:29:59', '', 'x', undefined]
  expect(times.map((updateTime) => isRecent({ updateTime }, now))).toEqual([true, false, false, false, false])
})

test('only what is known is told: a stock of 0 is', () => {
  const medicine = { categoryName: '抗过敏', medicineCount: 0, unit: '片' } as Medicine
  expect(medicineDetails(medicine)).toBe('抗过敏 · 余 0片')
  expect(medicineDetails({ expirationDate: '2027-01-01', medicineCount: '' } as Medicine)).toBe('有效期至 2027-01-01')
  expect(remindDetails({ takeTimeName: '饭后', dose: '1', unit: '片', nickName: '妈妈' } as Remind)).toBe(
    '饭后 · 1片 · 妈妈',
  )
})
