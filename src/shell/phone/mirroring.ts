import type {
  BridgeResult,
  CalendarPayload,
  CreatedEntry,
  CreationAnswer,
  LocalReminderPayload,
  NativeCallbacks,
  NativeRefusal,
} from '@/contract/native.ts'
import { AnswerQueue } from './answerQueue.ts'
import { attempt, isBridgeRemindPayload, normalizeLocalRemindList, readCreationAnswer } from './nativeAnswers.ts'
import * as nativeBridge from './nativeBridge.ts'
import { installCallback } from './nativeCallbacks.ts'
import { callDirect, currentPhoneModel } from './phoneModel.ts'
import {
  getDeleteCalendarData,
  getDeleteSystemReminderData,
  splitCalendarList,
  splitIds,
} from './reminderPayloadBuilder.ts'

/**
 * Mirrors reminders into the phone: its calendar and its local reminders. Everybody who creates or removes such
 * entries does it here, since the shell's answers arrive at one place and don't say whose they are.
 */

/** What became of a request. */
export interface Mirrored {
  /** "noShell": nobody is there who could do it */
  outcome: 'created' | NativeRefusal | 'noShell'
  /** native ids of what was created, joined by ",": the form in which records keep them */
  ids: string
  entries: CreatedEntry[]
  /** an "error" without a word from the phone: it may hold the entries all the same, or create them still */
  isUnanswered: boolean
}

const answerLimit = 15_000
/** OpenHarmony says at once that an answer will follow: it is near. */
const promiseLimit = 8_000

const isHarmony = () => ['HOM', 'OpenHarmony'].includes(currentPhoneModel() ?? '')
const calendarIds = (entries: CreatedEntry[]) => splitCalendarList(entries, 'calendarId')
const localReminderIds = (entries: CreatedEntry[]) =>
  splitCalendarList(entries, isHarmony() ? 'reminderId' : 'localhostId')

const calendarAnswers = new AnswerQueue((entries) => removeMirrored({ calendarId: calendarIds(entries) }))
const localReminderAnswers = new AnswerQueue((entries) => removeMirrored({ localhostId: localReminderIds(entries) }))

/** Creates calendar entries: a payload of `getCalendarData`. */
export function mirrorCalendar(payload: CalendarPayload): Promise<Mirrored> {
  return mirror({
    send: () => nativeBridge.addCalendar(payload),
    isAnswer: (result) => result === 'noPermission',
    queue: calendarAnswers,
    callbacks: ['addCalendarResult'],
    idsOf: calendarIds,
  })
}

/** Creates local reminders: a payload of `getSystemReminderData`. */
export function mirrorLocalReminders(payload: LocalReminderPayload, kind?: 'water'): Promise<Mirrored> {
  return mirror({
    send: () => nativeBridge.addLocalReminder(kind === 'water' ? payload : inShellForm(payload)),
    isAnswer: (result) => isHarmony() && isBridgeRemindPayload(result),
    queue: localReminderAnswers,
    callbacks: ['addNotificationResult', 'addSystemReminderResult', 'addWeeklySystemReminderResult'],
    idsOf: localReminderIds,
  })
}

/** Android and iOS each have a name of their own for the list of medicine reminders. */
function inShellForm({ data, ...payload }: LocalReminderPayload): LocalReminderPayload {
  const shell = currentPhoneModel()
  if (shell === 'Android') return { ...payload, localhostData: data }
  return shell === 'IOS' ? { ...payload, localHostData: data } : { ...payload, data }
}

interface Request {
  send: () => BridgeResult
  /** whether what the call returned is already the answer */
  isAnswer: (result: unknown) => boolean
  queue: AnswerQueue
  callbacks: (keyof NativeCallbacks & `add${string}`)[]
  idsOf: (entries: CreatedEntry[]) => string
}

async function mirror({ send, isAnswer, queue, callbacks, idsOf }: Request): Promise<Mirrored> {
  for (const name of callbacks) installCallback(name, (answer) => queue.receive(readCreationAnswer(answer)))

  let hasShell = true
  let isUnanswered = false
  const answer = await new Promise<CreationAnswer>((resolve) => {
    const request = queue.open(resolve)
    const finish = (result: unknown) => {
      if (isAnswer(result)) queue.answer(request, readCreationAnswer(result))
    }
    const result = attempt(send)
    hasShell = result !== null && result !== false
    if (!hasShell) queue.answer(request, 'error')
    else if (result instanceof Promise) result.then(finish, () => queue.answer(request, 'error'))
    else finish(result)
    const giveUp = () => {
      queue.giveUp(request)
      isUnanswered = request.state === 'givenUp'
    }
    window.setTimeout(giveUp, result instanceof Promise ? promiseLimit : answerLimit)
  })
  if (Array.isArray(answer)) return { outcome: 'created', ids: idsOf(answer), entries: answer, isUnanswered }
  return { outcome: hasShell ? answer : 'noShell', ids: '', entries: [], isUnanswered }
}

/** Removes the entries of a record from the phone, by the native ids that the record keeps. */
export function removeMirrored({ calendarId, localhostId }: { calendarId?: string; localhostId?: string }): void {
  if (splitIds(calendarId).length) attempt(() => nativeBridge.deleteCalendar(getDeleteCalendarData(calendarId!)))
  if (splitIds(localhostId).length) {
    attempt(() => nativeBridge.deleteLocalReminder(getDeleteSystemReminderData(localhostId!)))
  }
}

/**
 * Removes what is left of a medicine's local reminders on HarmonyOS and OpenHarmony: those titled "name:dose" with
 * exactly this name. `held` are the native ids of all other reminders, each text as their record keeps it: the
 * same medicine may be reminded of for somebody else.
 */
export async function clearHarmonyLocalByMedicine(medicineName: string, held: (string | undefined)[]): Promise<void> {
  const name = medicineName.trim()
  if (!name || !isHarmony()) return
  const isHOM = currentPhoneModel() === 'HOM'
  const heldIds = new Set(held.flatMap(splitIds))
  try {
    const answer = isHOM ? callDirect('querySystemReminder') : await nativeBridge.queryLocalReminders()?.result
    const ids = normalizeLocalRemindList(answer)
      .filter(({ title }) => /^(.*):/s.exec(title ?? '')?.[1]?.trim() === name)
      .map(({ reminderId, id }) => String(reminderId || id || ''))
      .filter((id) => id && id !== '-1' && !heldIds.has(id))
    removeMirrored({ localhostId: ids.join() })
  } catch {
    // An unreadable list changes nothing.
  }
}
