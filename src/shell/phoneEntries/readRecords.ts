import { dayOfDate } from '@/domain/days.ts'
import { $read } from '../backend/http.ts'
import { now } from '../time/now.ts'

/** What the phone is to remind of, as it is stored. Undefined: it can't be read; nobody has tapped for it, and reads why. */

const unseen = { isUnseen: true }

export const readReminds = () => $read('/remind/getRemindList1', { clockDate: dayOfDate(now()) }, unseen)
export const readDrink = () => $read('/drink/getDrinkInfo', { clockDate: dayOfDate(now()) }, unseen)
export const readVisits = () => $read('/consultation/getConsultationList', {}, unseen)

export type AccountRecords = Awaited<ReturnType<typeof readAccount>>

/** Reminders and water: what rings. */
export async function readAccount() {
  const [reminds, drink] = await Promise.all([readReminds(), readDrink()])
  return { reminds, drink }
}
