import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { logChest } from './activityLog.ts'
import { $get, $post, mayHaveArrived } from './http.ts'
import { removeMirrored } from './phone/mirroring.ts'
import { localStore } from './storage.ts'
import type { UnsettledRemind } from './storage.ts'
import { tellScreens } from './tellScreens.ts'
import * as tzAdapterState from './tzAdapterState.ts'

/**
 * Creates reminders. The phone may hold their entries already: these stay exactly when the backend has stored the
 * reminder, also when its answer is lost or the application ends in between.
 */

export type Creation =
  | { outcome: 'created'; remind: Remind }
  /** the backend's own words */
  | { outcome: 'refused'; msg?: string }
  | { outcome: 'failed' }
  /** nobody can say yet: ask again with `settleRemind` before anything is repeated */
  | { outcome: 'unknown' }

/** Those that this run is still waiting for. */
const underWay = new Set<UnsettledRemind>()

const unsettled = () => localStore.readJson('unsettledReminds') ?? []

const isSame = (a: UnsettledRemind, b: UnsettledRemind) =>
  a.medicineName.trim() === b.medicineName.trim() &&
  sameId(a.takeUser, b.takeUser) &&
  a.takeTime === b.takeTime &&
  dayOf(a.remindTime) === dayOf(b.remindTime) &&
  (a.calendarId || '') === (b.calendarId || '') &&
  (a.localhostId || '') === (b.localhostId || '')

const holdsSame = (a: UnsettledRemind, b: UnsettledRemind) =>
  (Boolean(a.calendarId) && a.calendarId === b.calendarId) || (Boolean(a.localhostId) && a.localhostId === b.localhostId)

function note(left: UnsettledRemind[]): void {
  if (left.length) localStore.writeJson('unsettledReminds', left)
  else localStore.remove('unsettledReminds')
}

const forget = (body: UnsettledRemind) => note(unsettled().filter((entry) => !holdsSame(entry, body)))

function remember({ medicineName, takeUser, takeTime, remindTime, calendarId, localhostId }: RemindBody): void {
  if (!calendarId && !localhostId) return
  const entry = { medicineName, takeUser, takeTime, remindTime, calendarId, localhostId }
  note([...unsettled().filter((other) => !holdsSame(other, entry)), entry])
}

/** The phone has made entries for a reminder that is still to be created: should the application end now, they go. */
export function keepEntries(body: RemindBody, ids: Pick<RemindBody, 'calendarId' | 'localhostId'>): void {
  underWay.add(Object.assign(body, ids))
  remember(body)
}

/** Nothing was stored: nothing may stay in the phone. */
export function dropEntries(body: UnsettledRemind): void {
  removeMirrored(body)
  forget(body)
  underWay.delete(body)
}

export async function createRemind(path: '/remind/addRemind' | '/remind/addRemindMedicine', body: RemindBody): Promise<Creation> {
  underWay.add(body)
  remember(body)
  try {
    const { data: reply } = await $post(path, body)
    if (isSuccess(reply)) {
      forget(body)
      return { outcome: 'created', remind: reply.data }
    }
    dropEntries(body)
    return { outcome: 'refused', msg: reply.msg }
  } catch (error) {
    if (mayHaveArrived(error)) {
      // Whatever comes of it: the screens that list reminders read them again.
      tellScreens('reminders')
      return await settleRemind(body)
    }
    dropEntries(body)
    return { outcome: 'failed' }
  } finally {
    underWay.delete(body)
  }
}

async function getReminds(): Promise<Remind[] | undefined> {
  const reply = await $get('/remind/getRemindList1', {}, { skipBizToast: true }).catch(() => undefined)
  return isSuccess(reply) ? reply.data : undefined
}

function settle(reminds: Remind[], body: UnsettledRemind): Remind | undefined {
  const found = reminds.find((remind) => !isYes(remind.isCutOff) && isSame(remind, body))
  if (found) forget(body)
  else dropEntries(body)
  return found
}

/** Finds out what became of a creation that was not answered. */
export async function settleRemind(body: RemindBody): Promise<Creation> {
  const reminds = await getReminds()
  if (!reminds) {
    settleLater()
    return { outcome: 'unknown' }
  }
  const remind = settle(reminds, body)
  return remind ? { outcome: 'created', remind } : { outcome: 'failed' }
}

/** The same for all that an earlier visit or run has left open. */
export async function settleReminds(): Promise<void> {
  const open = unsettled().filter((entry) => ![...underWay].some((body) => isSame(entry, body)))
  const reminds = open.length ? await getReminds() : undefined
  if (reminds) for (const entry of open) settle(reminds, entry)
}

const pause = 30_000
let nextTry = 0

/** The user may not try again: the phone must not go on reminding him of what was never stored. */
function settleLater(): void {
  window.clearTimeout(nextTry)
  nextTry = window.setTimeout(async () => {
    await settleReminds()
    if (unsettled().length) settleLater()
  }, pause)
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
