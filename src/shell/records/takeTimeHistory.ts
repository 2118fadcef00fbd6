import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { historyOf } from '@/domain/timesHistory.ts'
import { $post, $read, postSilently, postUnseen } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { isOverdue } from '../phoneEntries/settleEntries.ts'
import { savedBy } from '../phoneEntries/storeIds.ts'
import type { Saved } from '../phoneEntries/storeIds.ts'
import { localStore } from '../state/storage.ts'
import type { LocalRecords } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'

/**
 * The history of a reminder's take times and doses. Every screen works out the days from it, today included: whoever
 * changes them in the reminder does it through `changeTakeTimes`, so that earlier days stay as they were, and the history
 * never tells other times than the reminder itself.
 *
 * An answer may be lost, and what nobody waits for may be carried out late. So each such request is noted before it is sent,
 * and `settle` compares history and reminder afterwards: with the answer or, where none comes, once it can't be carried out
 * any more (`settleTakeTimes`). Where they differ, the history gets the reminder's own times.
 */

type Times = Pick<Remind, 'takeTime'> & Pick<Partial<Remind>, 'dose'>

const text = (dose: unknown) => String(dose ?? '')

/** All reminders with their histories, which not every list of them has. Undefined: they could not be read. */
export function readHistories(isUnseen = false): Promise<Remind[] | undefined> {
  const day = dayOfDate(now())
  return $read(
    '/remind/getRemindClockList',
    { clockBeginDate: day, clockEndDate: day },
    { skipBizToast: true, isUnseen },
  )
}

/** When a reminder got its last entry. */
const enteredAt = new Map<string, number>()

/**
 * Without a dose the entry stands for the reminder's own. Two of the same second would have no order. `isUnseen`: nobody has
 * asked for it just now, and no words of failure follow.
 */
async function enter(id: Id, { takeTime, dose }: Times, isUnseen = false): Promise<Saved> {
  const wait = (enteredAt.get(String(id)) ?? 0) + 1000 - Date.now()
  if (wait > 0) await new Promise((resolve) => window.setTimeout(resolve, Math.min(wait, 1000)))
  const post = isUnseen ? postSilently : $post
  const saved = await savedBy(post('/remind/updateRemindTakeTime', { id, takeTime, dose }))
  enteredAt.set(String(id), Date.now())
  return saved
}

/** The newest entry of a reminder, null where it has none. Undefined: nobody knows. */
async function newestOf(id: Id, post: typeof $post | typeof postUnseen): Promise<RemindTakeTime | null | undefined> {
  const response = await post('/remindFeedback/getRemindDetails', { remindId: id }).catch(() => undefined)
  return isSuccess(response?.data) ? (historyOf(response.data.data).pop() ?? null) : undefined
}

/** A reminder whose history may tell other times than it does itself. */
type Note = LocalRecords['changedTakeTimes'][number]
const unsettled = (): Note[] => localStore.readJson('changedTakeTimes') ?? []

function forget({ id, since }: Note): void {
  const left = unsettled().filter((other) => !sameId(other.id, id) || other.since !== since)
  if (left.length) localStore.writeJson('changedTakeTimes', left)
  else localStore.remove('changedTakeTimes')
}

function remember(id: Id, since = Date.now()): Note {
  const note = { id, since }
  localStore.writeJson('changedTakeTimes', [...unsettled(), note])
  return note
}

/**
 * Sees to it that a reminder has a first entry: a change would otherwise be the only one and hold for every day, and the
 * doses taken until then would vanish. Nobody waits for it.
 */
export async function beginHistory({ id, takeTime }: Pick<Remind, 'id' | 'takeTime'>): Promise<void> {
  if ((await newestOf(id, postUnseen)) === null) await sendUnseen(id, { takeTime })
}

/** What follows once a reminder is stored with other times. */
export const recordChange = (remindId: Id, beforeClockTime: string, endClockTime: string): Promise<Saved> =>
  sendUnseen(remindId, { takeTime: endClockTime }, () =>
    savedBy(postSilently('/remind/recordChangeClockTime', { remindId, beforeClockTime, endClockTime })),
  )

/** The last request of each reminder that its user knows nothing of. */
const unseen = new Map<string, Promise<unknown>>()

/** Called before a reminder is changed: its unseen request is to arrive first. Nobody waits longer than some seconds. */
export const waitForUnseen = (id: Id): Promise<unknown> =>
  Promise.race([unseen.get(String(id)), new Promise((resolve) => window.setTimeout(resolve, 5000))])

/**
 * Enters `times` while the user goes on. Somebody may set others before the backend has carried it out, on this phone or on
 * another one: it must not take them back.
 */
async function sendUnseen(id: Id, times: Times, send = () => enter(id, times, true)): Promise<Saved> {
  const note = remember(id)
  const request = send()
  unseen.set(String(id), request)
  const saved = await request
  const details =
    saved === 'stored' && (await postUnseen('/remindFeedback/getRemindDetails', { remindId: id }))?.data.data
  if (details) await settle(note, { ...details.remind, remindTakeTimeList: details.remindTakeTimeList }, times)
  else if (saved === 'refused') forget(note)
  else settleLater()
  return saved
}

/** Reminders that are being changed: their history is ahead of them. */
const changing = new Set<string>()

/** Enters other times or doses, and takes them back unless `store` has saved the reminder with them. */
export async function changeTakeTimes(remind: Remind, changed: Times, store: () => Promise<Saved>): Promise<Saved> {
  const { id, dose, takeTime } = remind
  const known = await newestOf(id, $post)
  if (known === undefined) return 'refused'
  // An entry that names no dose would take over the new one.
  const isDoseKept = Boolean(text(known?.dose)) || text(dose) === text(changed.dose)
  const missing: Times[] = [...(known ? [] : [{ takeTime }]), ...(isDoseKept ? [] : [remind])]

  // Written down before it is sent: the application may end before the answer is there.
  const note = remember(id)
  for (const times of missing) {
    const entered = await enter(id, times)
    if (entered === 'stored') continue
    if (entered === 'refused') forget(note)
    else settleLater()
    return 'refused'
  }
  changing.add(String(id))
  const entered = await enter(id, changed)
  const saved = entered === 'stored' ? await store() : entered
  changing.delete(String(id))
  if (saved === 'stored' || entered === 'refused') forget(note)
  else if (saved === 'refused') {
    forget(note)
    remember(id, 0)
    await settleTakeTimes()
  } else settleLater()
  return saved
}

const hasTimes = ({ takeTime, dose }: Remind, times?: Partial<Times>): boolean =>
  times?.takeTime === takeTime && (text(times.dose) || text(dose)) === text(dose)

/** Ends the doubt of a note: the history gets the reminder's own times, unless it has them. `sent`: what was just entered. */
async function settle(note: Note, remind: Remind, sent?: Times): Promise<void> {
  if (changing.has(String(note.id))) return settleLater()
  const isInStep = hasTimes(remind, sent) || hasTimes(remind, historyOf(remind).pop())
  if (isInStep) return forget(note)
  if ((await sendUnseen(note.id, remind)) === 'refused') return settleLater()
  forget(note)
  tellScreens('reminders')
}

/** Ends the doubts that are so old that no request can be carried out any more. Each start calls it. */
export async function settleTakeTimes(): Promise<void> {
  const due = unsettled().filter(({ since }) => isOverdue(since))
  const reminds = due.length ? await readHistories(true) : undefined
  for (const note of reminds ? due : []) {
    const remind = reminds!.find((each) => sameId(each.id, note.id))
    if (remind) await settle(note, remind)
    else forget(note)
  }
  if (unsettled().length) settleLater()
}

const pause = 60_000
let nextLook = 0
function settleLater(): void {
  window.clearTimeout(nextLook)
  nextLook = window.setTimeout(settleTakeTimes, pause)
}
