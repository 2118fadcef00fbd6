import type { Id } from '@/contract/core.ts'
import type { NativeCallbacks } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import { localIdList, ownLocalIds, remindsHere, remindWaysOf } from '@/domain/remindPhone.ts'
import { accountId } from '../user/loginState.ts'
import { localStore } from '../state/storage.ts'
import { entriesInDoubt, heldEntries, heldFor, note } from './entryNotes.ts'
import { attempt, normalizeLocalRemindList } from '../phone/nativeAnswers.ts'
import type { HeldReminder } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { callDirect, currentPhoneModel } from '../phone/phoneModel.ts'
import { whenAnswered } from './phoneRequests.ts'
import { readReminds } from './readRecords.ts'
import { removeFromPhone } from './removeFromPhone.ts'
import { splitIds } from './reminderPayloadBuilder.ts'
import { remindHolder } from './wantedEntries.ts'

const patience = 4000
let listing: Promise<HeldReminder[] | null> | undefined

/** The phone's own list of its local reminders; null where it can't be read, as on Android. */
export function listLocalReminders(): Promise<HeldReminder[] | null> {
  listing ??= ask()
    .then(normalizeLocalRemindList, () => null)
    .finally(() => (listing = undefined))
  return listing
}

async function ask(): Promise<unknown> {
  const shell = currentPhoneModel()
  if (shell === 'HOM') return callDirect('querySystemReminder')
  if (shell !== 'IOS' && shell !== 'OpenHarmony') return null

  const { getDSVNotificationResult: before } = window as Partial<NativeCallbacks>
  const answer = await new Promise<unknown>((resolve) => {
    // The same function receives the version of the app.
    const isVersion = (value: unknown) => (value as { type?: unknown } | null)?.type === 2
    installCallback('getDSVNotificationResult', (value) => (isVersion(value) ? before?.(value) : resolve(value)))
    window.setTimeout(resolve, patience)
    const result = attempt(nativeBridge.queryLocalReminders)
    // OpenHarmony answers here, or says only that the callback will follow.
    if (result === false) resolve(null)
    else if (shell === 'OpenHarmony')
      void Promise.resolve(result).then((list) => normalizeLocalRemindList(list) && resolve(list), resolve)
  })
  if (before) installCallback('getDSVNotificationResult', before)
  return answer
}

/**
 * Under which ids this phone is to hold a reminder. A second phone of the same person stores its own ids in the record, which
 * may look like these, since each phone counts for itself: what this one has made rings on all the same.
 */
export function localIdsHere(remind: Remind): string[] {
  const stored = ownLocalIds(remind.localhostId, currentPhoneModel())
  const held = localIdList(heldFor(remindHolder(remind))?.localhostId)
  return stored.length && held.length ? held : stored
}

/** The reminder with the ids of this phone, where it holds any: the record may name those of another one. */
export function asHeldHere(remind: Remind): Remind {
  const held = heldFor(remindHolder(remind))
  const isKnown = localStore.has('entriesFollowedOn') && remindsHere(remind, accountId())
  // In old records these ids alone say that it goes by the calendar.
  const remindWay = remindWaysOf(remind).join() || remind.remindWay
  return {
    ...remind,
    ...(isKnown && { calendarId: held?.calendarId ?? '', remindWay }),
    ...(remind.localhostId && held?.localhostId && { localhostId: held.localhostId }),
  }
}

/** What this phone has made of anything but reminders, or for a save of which nobody knows yet. */
export const otherLocalIds = (): string[] =>
  [...heldEntries().filter(({ kind }) => kind !== 'remind'), ...entriesInDoubt()].flatMap(({ localhostId }) =>
    localIdList(localhostId),
  )

/** Removes one of them, by the id under which the phone lists it. Its record, if it has one, is the caller's. */
export function removeLocalReminder(nativeId: Id): void {
  for (const held of heldEntries()) {
    const ids = splitIds(held.localhostId)
    const left = ids.filter((id) => id !== String(nativeId))
    if (left.length === ids.length) continue
    // A reminder that is restarted later gets all of its times again.
    note({ ...held, localhostId: left.join(), ...(held.kind === 'remind' && { madeFor: '' }) })
  }
  removeFromPhone({ calendarId: '', localhostId: String(nativeId) })
}

/**
 * Removes what is left of a medicine's local reminders on HarmonyOS and OpenHarmony: those titled "name:dose" with
 * exactly this name that no record holds, nor one of which nobody knows yet whether it is stored. The same medicine may be reminded of for somebody else.
 */
export async function clearHarmonyLocalByMedicine(medicineName: string): Promise<void> {
  const name = medicineName.trim()
  if (!name || !['HOM', 'OpenHarmony'].includes(currentPhoneModel() ?? '')) return
  const reminds = await readReminds()
  if (reminds) await clearLostReminders((title) => medicineIn(title) === name, reminds)
}

/** The last run ended while the phone was making local reminders: what no record has got is removed. Each start calls it. */
export async function clearUnanswered(): Promise<void> {
  const { local } = localStore.readJson('askedOfPhone') ?? {}
  const reminds = local && (await readReminds())
  if (!reminds) return
  await clearLostReminders((title) => local.includes(title), reminds)
  localStore.writeJson('askedOfPhone', { ...localStore.readJson('askedOfPhone'), local: undefined })
}

/** Notes which local reminders the phone has no more. False: it does not say. */
export async function noteLost(): Promise<boolean> {
  // What the phone is making at this moment is known with its answer.
  const list = await whenAnswered('local', listLocalReminders)
  if (!list && currentPhoneModel() !== 'Android') return false
  const isListed = (nativeId: string) => list?.some(({ id }) => id === nativeId)
  for (const held of heldEntries())
    if (held.localhostId && !localIdList(held.localhostId).some(isListed)) note({ ...held, localhostId: '' })
  localStore.remove('remindersToRenew')
  return true
}

/**
 * Whoever moves to a new phone takes along what the old one had noted, and none of its reminders. An empty list alone tells
 * that surely. False: nothing is missing, or the phone does not say.
 */
export async function noteEmptied(): Promise<boolean> {
  const list = await whenAnswered('local', listLocalReminders)
  const lost = heldEntries().filter(({ localhostId }) => localhostId)
  if (list?.length !== 0 || !lost.length) return false
  // Should the phone have said so by mistake, the old ones ring until there are new ones: made for no day, they are renewed.
  for (const held of lost) note({ ...held, local: { webAction: 'addNotification', data: [] } })
  return true
}

/** The medicine of a local reminder. */
const medicineIn = (title: string): string | undefined => /^(.*):/s.exec(title)?.[1]?.trim()

/** Removes what the phone has made without anybody knowing of it. `known`: records whose ids are this phone's. */
export async function clearLostReminders(isWanted: (title: string) => boolean, known: Remind[] = []): Promise<void> {
  // What it is making at this moment is known with its answer.
  const list = await whenAnswered('local', listLocalReminders)
  const held = new Set(
    [...known, ...heldEntries(), ...entriesInDoubt()].flatMap(({ localhostId }) => splitIds(localhostId)),
  )
  const ids = (list ?? [])
    .filter(({ title }) => isWanted(title ?? ''))
    .map(({ id }) => id)
    .filter((id) => !held.has(id))
  removeFromPhone({ calendarId: '', localhostId: ids.join() })
}
