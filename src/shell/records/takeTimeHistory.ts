import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { dayOfDate } from '@/domain/days.ts'
import { historyOf } from '@/domain/timesHistory.ts'
import { $post, $read, postUnseen } from '../backend/http.ts'
import { now } from '../time/now.ts'
import { isOverdue } from '../phoneEntries/settleEntries.ts'
import { savedBy } from '../phoneEntries/storeIds.ts'
import type { Saved } from '../phoneEntries/storeIds.ts'
import { localStore } from '../state/storage.ts'

/**
 * The history of a reminder's take times and doses. Every screen works out the days from it, today included: whoever
 * changes them in the reminder does it through `changeTakeTimes`, so that earlier days stay as they were, and the history
 * never tells other times than the reminder itself.
 */

type Times = Pick<Remind, 'takeTime'> & Pick<Partial<Remind>, 'dose'>

const text = (dose: unknown) => String(dose ?? '')

/** All reminders with their histories, which not every list of them has. Undefined: they could not be read. */
export function readHistories(): Promise<Remind[] | undefined> {
  const day = dayOfDate(now())
  return $read('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day }, { skipBizToast: true })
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
  const post = isUnseen ? postUnseen : $post
  const saved = await savedBy(post('/remind/updateRemindTakeTime', { id, takeTime, dose }))
  enteredAt.set(String(id), Date.now())
  return saved
}

/**
 * Sees to it that a reminder has a first entry: a change would otherwise be the only one and hold for every day, and the
 * doses taken until then would vanish. Resolves to the newest entry, to undefined where nobody knows it.
 */
export async function beginHistory(
  { id, takeTime }: Pick<Remind, 'id' | 'takeTime'>,
  isUnseen = false,
): Promise<Partial<RemindTakeTime> | undefined> {
  const post = isUnseen ? postUnseen : $post
  const response = await post('/remindFeedback/getRemindDetails', { remindId: id }).catch(() => undefined)
  if (!isSuccess(response?.data)) return undefined
  const known = historyOf(response.data.data).pop()
  return known ?? ((await enter(id, { takeTime }, isUnseen)) === 'stored' ? { takeTime } : undefined)
}

/** Enters other times or doses, and takes them back unless `store` has saved the reminder with them. */
export async function changeTakeTimes(remind: Remind, changed: Times, store: () => Promise<Saved>): Promise<Saved> {
  const { id, dose } = remind
  const known = await beginHistory(remind)
  if (!known) return 'refused'
  // An entry that names no dose would take over the new one.
  const isDoseKept = Boolean(text(known.dose)) || text(dose) === text(changed.dose)
  if (!isDoseKept && (await enter(id, remind)) !== 'stored') return 'refused'

  // Written down before it is sent: the application may end before the answer is there.
  remember(id)
  const entered = await enter(id, changed)
  const saved = entered === 'stored' ? await store() : entered
  if (saved === 'stored' || entered === 'refused') forget(id)
  else if (saved === 'refused') {
    remember(id, 0)
    await settleTakeTimes()
  } else settleLater()
  return saved
}

/** Reminders whose history may tell other times than they do themselves. */
const unsettled = () => localStore.readJson('changedTakeTimes') ?? []

function forget(id: Id): void {
  const left = unsettled().filter((other) => !sameId(other.id, id))
  if (left.length) localStore.writeJson('changedTakeTimes', left)
  else localStore.remove('changedTakeTimes')
}

function remember(id: Id, since = Date.now()): void {
  forget(id)
  localStore.writeJson('changedTakeTimes', [...unsettled(), { id, since }])
}

const isInStep = (remind: Remind): boolean => {
  const { takeTime, dose } = remind
  const last = historyOf(remind).pop()
  return last?.takeTime === takeTime && (text(last.dose) || text(dose)) === text(dose)
}

/** Once a request without an answer can't succeed any more, the reminder's own times count. Each start calls it. */
export async function settleTakeTimes(): Promise<void> {
  const due = unsettled().filter(({ since }) => isOverdue(since))
  const reminds = due.length ? await readHistories() : undefined
  for (const { id, since } of reminds ? due : []) {
    const remind = reminds!.find((each) => sameId(each.id, id))
    // It may be under way again.
    if (!unsettled().some((other) => sameId(other.id, id) && other.since === since)) continue
    const isSettled = !remind || isInStep(remind) || (await enter(id, remind, true)) === 'stored'
    if (isSettled) forget(id)
  }
  if (unsettled().length) settleLater()
}

const pause = 60_000
let nextLook = 0
function settleLater(): void {
  window.clearTimeout(nextLook)
  nextLook = window.setTimeout(settleTakeTimes, pause)
}
