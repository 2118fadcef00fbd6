/*
 * Reads the chest into one form twice, with a day perhaps set by the user in between, and checks
 * which shelf life wins while the stock goes from 30 to the chest's 12.
 */
import { expect, test } from 'vitest'
import type { Medicine } from '@/contract/medicine.ts'
import type { Remind } from '@/contract/remind.ts'
import { recordForm } from '../form/recordForm.ts'
import { readStock } from './readStock.ts'

const chest = { medicineCount: 12, medicineThreshold: 2, expirationDate: '2027-05-06 00:00:00' } as Medicine

test.each<[string, stored: string, chosen: string | undefined, shown: string]>([
  ['it still keeps', '2026-09-01', undefined, '2026-09-01'],
  ['it is over', '2026-03-05', undefined, '2027-05-06'],
  ['none is known', '', undefined, '2027-05-06'],
  ['the user says that it is over', '2026-09-01', '2026-03-01', '2026-03-01'],
])('the shelf life of a reminder, beside that of its medicine: %s', (_, expirationDate, chosen, shown) => {
  const remind = { medicineId: 3, medicineCount: 30, expirationDate, takeTime: '08:00', dose: '1' } as Remind
  const form = recordForm(remind, { kind: 'stored', today: '2026-03-05', takeTime: '08:00' })
  readStock(form, chest)
  // This day no longer equals the one readStock remembers, so the second reading leaves it, though
  // 2026-03-01 is before today and the chest knows a later one.
  if (chosen) form.reminderData.expirationDate = chosen
  readStock(form, chest)
  expect(form.reminderData).toMatchObject({ expirationDate: shown, medicineCount: 12 })
})
