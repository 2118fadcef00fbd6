import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { logChest } from './activityLog.ts'
import { $post, $read, mayHaveArrived } from './http.ts'
import { replaceEntries } from './phone/entries.ts'
import type { Places } from './phone/entries.ts'
import { isOverdue } from './phone/settleEntries.ts'
import { remindEntries } from './phone/wantedEntries.ts'
import { tellScreens } from './tellScreens.ts'
import * as tzAdapterState from './tzAdapterState.ts'

/** Creates a reminder together with its entries in the phone. */

export type Creation =
  | { outcome: 'created'; remind: Remind }
  /** the backend's own words */
  | { outcome: 'refused'; msg?: string }
  | { outcome: 'failed' }
  /** Not answered: ask `findCreated` later, and send nothing again unless the user wants it. */
  | { outcome: 'unknown' }
  /** nothing was sent: the calendar has no entry, or the app may not notify */
  | { outcome: 'notSent' }

/** `isLocal`: the phone itself reminds of it, and not the server. */
export async function createRemind(
  path: '/remind/addRemind' | '/remind/addRemindMedicine',
  body: RemindBody,
  isLocal: boolean,
): Promise<Creation & { places: Places }> {
  let creation: Creation = { outcome: 'notSent' }
  // An id in the body is the medicine's.
  const { places } = await replaceEntries([remindEntries({ ...body, id: undefined }, { isLocal })], {
    isEnough: ({ calendar = 'made', local }) => calendar === 'made' && local !== 'noPermission',
    save: async ([ids]) => {
      Object.assign(body, { calendarId: ids?.calendarId ?? '', localhostId: ids?.localhostId ?? '' })
      creation = await send(path, body)
      if (creation.outcome === 'unknown') return 'unknown'
      return creation.outcome === 'created' ? 'stored' : 'refused'
    },
  })
  return { ...creation, places: places[0] ?? {} }
}

/** A backend that was too slow for the client is often done some seconds later. */
const looks = [0, 3000, 5000]

async function send(path: '/remind/addRemind' | '/remind/addRemindMedicine', body: RemindBody): Promise<Creation> {
  try {
    const { data: reply } = await $post(path, body)
    if (!isSuccess(reply)) return { outcome: 'refused', msg: reply.msg }
    if (reply.data) return { outcome: 'created', remind: completed(body, reply.data) }
  } catch (error) {
    if (!mayHaveArrived(error)) return { outcome: 'failed' }
  }
  // Whatever comes of it: the screens that list reminders read them again.
  tellScreens('reminders')
  for (const wait of looks) {
    await new Promise((resolve) => window.setTimeout(resolve, wait))
    const found = await findCreated(body, Date.now())
    if (found.outcome === 'created') return found
  }
  return { outcome: 'unknown' }
}

/** The reply may hold no more than what the backend has added. */
const completed = (body: RemindBody, reply: Remind): Remind => ({
  ...(body as Partial<Remind>),
  ...(Object.fromEntries(Object.entries(reply).filter(([, value]) => value != null)) as unknown as Remind),
})

const isSame = (a: Remind, b: RemindBody) =>
  a.medicineName.trim() === b.medicineName.trim() &&
  sameId(a.takeUser, b.takeUser) &&
  a.takeTime === b.takeTime &&
  dayOf(a.remindTime) === dayOf(b.remindTime) &&
  (a.calendarId || '') === (b.calendarId || '') &&
  (a.localhostId || '') === (b.localhostId || '')

/** What became of a creation that was sent at `since` and not answered. "failed": by now it would be there. */
export async function findCreated(body: RemindBody, since: number): Promise<Creation> {
  const reminds = await $read('/remind/getRemindList1', {}, { skipBizToast: true })
  if (!reminds) return { outcome: 'unknown' }
  const remind = reminds.find((known) => !isYes(known.isCutOff) && isSame(known, body))
  if (remind) return { outcome: 'created', remind }
  return { outcome: isOverdue(since) ? 'failed' : 'unknown' }
}

const ignore = () => {}

/** What every new reminder brings with it: its first take times, the log of its chest, the screens that list it. */
export function announceRemind(remind: Remind, chest?: MedicineChest): void {
  const { id, takeTime, remindTime, takeUser, medicineName } = remind
  tellScreens('reminders', 'chest')

  if (chest) logChest(chest, 'remindAdded', { text: medicineName })
  const createTime = `${dayOf(remindTime)} 00:00:00`
  $post('/remind/recordChangeClockTime', { remindId: id, beforeClockTime: '', endClockTime: takeTime, createTime }).catch(ignore)
  if (tzAdapterState.isOn() && tzAdapterState.userInScope(takeUser) && takeTime) {
    tzAdapterState.setSnapshot(id, tzAdapterState.displayTakeTimeString(takeTime, takeUser))
  }
}
