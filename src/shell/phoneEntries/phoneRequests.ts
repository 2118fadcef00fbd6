import type {
  BridgeResult,
  CalendarPayload,
  CreatedEntry,
  LocalReminderPayload,
  NativeCallbacks,
} from '@/contract/native.ts'
import type { NativeIds, Place } from '@/domain/heldEntries.ts'
import { AnswerQueue } from './answerQueue.ts'
import type { Settle } from './answerQueue.ts'
import { attempt, isBridgeRemindPayload, readCreationAnswer } from '../phone/nativeAnswers.ts'
import { localStore } from '../state/storage.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { getDeleteCalendarData, getDeleteSystemReminderData, splitIds } from './reminderPayloadBuilder.ts'

/**
 * Single requests to the two places in the phone that hold entries: its calendar, and its own reminders. One follows
 * the other, since the answers don't say whose they are. Screens use `entries.ts`.
 */

export interface Payloads {
  calendar: CalendarPayload
  local: LocalReminderPayload
}

/** "failed": the phone said no; with local reminders it is full. "noShell": nobody is there who could do it. */
export type Outcome = 'made' | 'noPermission' | 'failed' | 'unanswered' | 'noShell'

export interface PhoneAnswer {
  /** "made" says that the phone has made something: count what */
  outcome: Outcome
  made: { id: string; nativeId: string }[]
}

/** The field by which a record knows its entries in a place. */
export const idField = { calendar: 'calendarId', local: 'localhostId' } as const

interface PlaceSpec<Payload> {
  send: (payload: Payload) => BridgeResult
  /** whether what the call returned is already the answer */
  isAnswer: (result: unknown) => boolean
  callbacks: (keyof NativeCallbacks & `add${string}`)[]
  nativeId: (entry: CreatedEntry) => unknown
  answers: AnswerQueue
  /** done when the last request has its answer; never fails */
  latest: Promise<unknown>
}

const isHarmony = () => ['HOM', 'OpenHarmony'].includes(currentPhoneModel() ?? '')

const places: { [Name in Place]: PlaceSpec<Payloads[Name]> } = {
  calendar: {
    send: nativeBridge.addCalendar,
    isAnswer: (result) => result === 'noPermission',
    callbacks: ['addCalendarResult'],
    nativeId: ({ calendarId }) => calendarId,
    answers: new AnswerQueue((entries) => removeFromPhone({ calendarId: idsOf('calendar', entries), localhostId: '' })),
    latest: Promise.resolve(),
  },
  local: {
    send: (payload) => nativeBridge.addLocalReminder(inShellForm(payload)),
    isAnswer: (result) => isHarmony() && isBridgeRemindPayload(result),
    callbacks: ['addNotificationResult', 'addSystemReminderResult', 'addWeeklySystemReminderResult'],
    nativeId: ({ reminderId, localhostId }) => (isHarmony() ? reminderId : localhostId),
    answers: new AnswerQueue((entries) => removeFromPhone({ calendarId: '', localhostId: idsOf('local', entries) })),
    latest: Promise.resolve(),
  },
}

/** Android and iOS each have a name of their own for the list of local reminders. */
export function inShellForm({ data, ...payload }: LocalReminderPayload): LocalReminderPayload {
  const shell = currentPhoneModel()
  if (shell === 'Android') return { ...payload, localhostData: data }
  return shell === 'IOS' ? { ...payload, localHostData: data } : { ...payload, data }
}

/** An entry without an id of its own was not made. */
const madeOf = (place: Place, entries: CreatedEntry[]) =>
  entries
    .map((entry) => ({ id: String(entry.id ?? ''), nativeId: String(places[place].nativeId(entry) ?? '') }))
    .filter(({ nativeId }) => nativeId && nativeId !== '-1')

const idsOf = (place: Place, entries: CreatedEntry[]) =>
  madeOf(place, entries)
    .map(({ nativeId }) => nativeId)
    .join()

/** Runs once the phone has answered every request before; what it is asked next waits for the end. */
export function whenAnswered<Result>(name: Place, run: () => Promise<Result>): Promise<Result> {
  const turn = places[name].latest.then(run)
  places[name].latest = turn.catch(() => {})
  return turn
}

/** Asks the phone to make entries. */
export function askPhone<Name extends Place>(name: Name, payload: Payloads[Name]): Promise<PhoneAnswer> {
  const place = places[name] as PlaceSpec<Payloads[Name]>
  const entries = 'calendarData' in payload ? payload.calendarData : payload.data
  return whenAnswered(name, () => {
    noteAsked(
      name,
      entries?.map(({ title = '' }) => title),
    )
    return ask(name, () => place.send(payload)).finally(() => noteAsked(name))
  })
}

/** Should the page end before the answer. */
const noteAsked = (name: Place, titles?: string[]): void =>
  localStore.writeJson('askedOfPhone', { ...localStore.readJson('askedOfPhone'), [name]: titles })

const answerLimit = 15_000
/** OpenHarmony says at once that an answer will follow: it is near. */
const promiseLimit = 8_000

async function ask(name: Place, send: () => BridgeResult): Promise<PhoneAnswer> {
  const { answers, callbacks, isAnswer } = places[name]
  for (const callback of callbacks) installCallback(callback, (answer) => answers.receive(readCreationAnswer(answer)))

  let hasShell = true
  const answer = await new Promise<Parameters<Settle>[0]>((settle) => {
    answers.open(settle)
    const finish = (result: unknown) => {
      if (isAnswer(result)) answers.answer(settle, readCreationAnswer(result))
    }
    const result = attempt(send)
    hasShell = result !== null && result !== false
    if (!hasShell) answers.answer(settle, 'error')
    else if (result instanceof Promise) result.then(finish, () => answers.answer(settle, 'error'))
    else finish(result)
    window.setTimeout(() => answers.giveUp(settle), result instanceof Promise ? promiseLimit : answerLimit)
  })
  if (Array.isArray(answer)) return { outcome: 'made', made: madeOf(name, answer) }
  const refusal = answer === 'noPermission' ? answer : answer ? 'failed' : 'unanswered'
  return { outcome: hasShell ? refusal : 'noShell', made: [] }
}

/** The phone answers nothing to it. What its shell does not take now is removed at the next start, see `removeLeft`. */
export function removeFromPhone({ calendarId, localhostId }: NativeIds): void {
  const isTaken = (ids: string, send: () => BridgeResult) => !splitIds(ids).length || attempt(send) !== false
  const left = {
    calendarId: isTaken(calendarId, () => nativeBridge.deleteCalendar(getDeleteCalendarData(calendarId)))
      ? ''
      : calendarId,
    localhostId: isTaken(localhostId, () => nativeBridge.deleteLocalReminder(getDeleteSystemReminderData(localhostId)))
      ? ''
      : localhostId,
  }
  if (!left.calendarId && !left.localhostId) return
  const before = localStore.readJson('entriesToRemove')
  localStore.writeJson('entriesToRemove', {
    calendarId: joined(before?.calendarId, left.calendarId),
    localhostId: joined(before?.localhostId, left.localhostId),
  })
}

const joined = (...ids: (string | undefined)[]) => [...new Set(ids.flatMap((each) => splitIds(each)))].join()
