import type {
  BridgeResult,
  CalendarPayload,
  CreatedEntry,
  LocalReminderPayload,
  NativeCallbacks,
} from '@/contract/native.ts'
import type { Place } from '@/domain/heldEntries.ts'
import { AnswerQueue } from './answerQueue.ts'
import type { Settle } from './answerQueue.ts'
import { release } from './entryNotes.ts'
import { attempt, isBridgeRemindPayload, readCreationAnswer } from '../phone/nativeAnswers.ts'
import { inShellForm } from './reminderPayloadBuilder.ts'
import { localStore } from '../state/storage.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { currentPhoneModel, hasShell } from '../phone/phoneModel.ts'
import { sayPhoneMayAsk } from '../toast/phoneMayAsk.ts'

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
    callbacks: ['addCalendarResult'],
    nativeId: ({ calendarId }) => calendarId,
    answers: new AnswerQueue((entries) => release({ calendarId: idsOf('calendar', entries), localhostId: '' })),
    latest: Promise.resolve(),
  },
  local: {
    send: (payload) => nativeBridge.addLocalReminder(inShellForm(payload)),
    callbacks: ['addNotificationResult', 'addSystemReminderResult', 'addWeeklySystemReminderResult'],
    nativeId: ({ reminderId, localhostId }) => (isHarmony() ? reminderId : localhostId),
    answers: new AnswerQueue((entries) => release({ calendarId: '', localhostId: idsOf('local', entries) })),
    latest: Promise.resolve(),
  },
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

/** Whether what the call returned is already the answer. A shell that will call back returns anything else. */
function isAnswer(name: Place, result: unknown): boolean {
  if (name === 'local' && isHarmony()) return isBridgeRemindPayload(result)
  const answer = readCreationAnswer(result)
  return Array.isArray(answer) ? madeOf(name, answer).length > 0 : answer === 'noPermission' || result === 'error'
}

/** How much the phone is asked for. */
export interface Asking {
  /** The user has not tapped for it: the phone gets less time, and he reads nothing of it. */
  isUnseen?: boolean
}

/** Asks the phone to make entries. */
export function askPhone<Name extends Place>(
  name: Name,
  payload: Payloads[Name],
  { isUnseen = false }: Asking = {},
): Promise<PhoneAnswer> {
  const place = places[name] as PlaceSpec<Payloads[Name]>
  const entries = 'calendarData' in payload ? payload.calendarData : payload.data
  return whenAnswered(name, () => {
    noteAsked(
      name,
      entries?.map(({ title = '' }) => title),
    )
    return ask(name, isUnseen, () => place.send(payload)).finally(() => noteAsked(name))
  })
}

/** Should the page end before the answer. */
const noteAsked = (name: Place, titles?: string[]): void =>
  localStore.writeJson('askedOfPhone', { ...localStore.readJson('askedOfPhone'), [name]: titles })

/** The phone may be asking its user for permission, and he reads slowly. */
const userLimit = 120_000
const unseenLimit = 15_000
/** OpenHarmony promises its own reminders at once: they are near. */
const promisedLimit = 8_000

async function ask(name: Place, isUnseen: boolean, send: () => BridgeResult): Promise<PhoneAnswer> {
  const { answers, callbacks } = places[name]
  for (const callback of callbacks) installCallback(callback, (answer) => answers.receive(readCreationAnswer(answer)))

  let isTaken = true
  let endWait = () => {}
  const answer = await new Promise<Parameters<Settle>[0]>((settle) => {
    answers.open(settle)
    const finish = (result: unknown) => {
      if (isAnswer(name, result)) answers.answer(settle, readCreationAnswer(result))
    }
    const result = attempt(send)
    isTaken = result !== false && hasShell()
    if (!isTaken) answers.answer(settle, 'error')
    else if (result instanceof Promise) result.then(finish, () => answers.answer(settle, 'error'))
    else finish(result)
    const isNear = name === 'local' && currentPhoneModel() === 'OpenHarmony' && result instanceof Promise
    const giveUp = () => answers.giveUp(settle)
    window.setTimeout(giveUp, isNear ? promisedLimit : isUnseen ? unseenLimit : userLimit)
    if (!isUnseen) endWait = sayPhoneMayAsk(giveUp)
  })
  endWait()
  if (Array.isArray(answer)) return { outcome: 'made', made: madeOf(name, answer) }
  const refusal = answer === 'noPermission' ? answer : answer ? 'failed' : 'unanswered'
  return { outcome: isTaken ? refusal : 'noShell', made: [] }
}
