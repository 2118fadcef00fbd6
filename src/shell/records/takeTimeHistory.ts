import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind, RemindTakeTime } from '@/contract/remind.ts'
import { dayOfDate, secondNumber } from '@/domain/days.ts'
import { repeatKey, takenBackDose } from '@/domain/dueDays.ts'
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

const newest = (history: RemindTakeTime[] = []) =>
  [...history].sort((a, b) => secondNumber(a.createTime) - secondNumber(b.createTime)).pop()

/** All reminders with their histories, which not every list of them has. Undefined: they could not be read. */
export function readHistories(): Promise<Remind[] | undefined> {
  const day = dayOfDate(now())
  return $read('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day }, { skipBizToast: true })
}

/** When a reminder got its last entry. */
const enteredAt = new Map<string, number>()

interface Entering {
  /** the same as the one before: two different ones of the same second would have no order */
  isSame?: boolean
  /** what the user has asked for is stored already: no words of failure */
  isUnseen?: boolean
}

/** Without a dose the entry stands for the reminder's own. */
async function enter(id: Id, { takeTime, dose }: Times, { isSame, isUnseen }: Entering = {}): Promise<Saved> {
  const wait = isSame ? 0 : (enteredAt.get(String(id)) ?? 0) + 1000 - Date.now()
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
  const known = newest(response.data.data.remindTakeTimeList)
  return known ?? ((await enter(id, { takeTime }, { isUnseen })) === 'stored' ? { takeTime } : undefined)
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
  remember({ id })
  // It may have arrived the time before. A second entry would say that the days were changed.
  const isEntered = known.takeTime === changed.takeTime && text(known.dose) === text(changed.dose)
  const entered = isEntered ? 'stored' : await enter(id, changed)
  const saved = entered === 'stored' ? await store() : entered
  if (saved === 'stored' || entered === 'refused') forget(id)
  else if (saved === 'refused') {
    remember({ id, since: 0 })
    await settleTakeTimes()
  } else settleLater()
  return saved
}

/** What reminders said of their days until this run of the application changed it, and the day on which it did. */
const repeatBefore = new Map<string, { day: string; repeat: string }>()

/** Whether a slip has been mended: on the day of its change a reminder says the same of its days as before. */
function isTakenBack(remind: Remind): boolean {
  const before = repeatBefore.get(String(remind.id))
  return before?.day === dayOfDate(now()) && before.repeat === repeatKey(remind)
}

/**
 * Enters that a reminder has another repeat or first day since today: the take times as they are, once more. No record
 * tells what held before, and without that the days until now would be judged by what holds from now on. `store` saves
 * the reminder, which is then as given; `before` is how it was.
 */
export async function changeRepeat(remind: Remind, before: Remind, store: () => Promise<Saved>): Promise<Saved> {
  const { id } = remind
  const repeat = repeatKey(remind)
  const day = dayOfDate(now())
  if (repeatBefore.get(String(id))?.day !== day) repeatBefore.set(String(id), { day, repeat: repeatKey(before) })
  remember({ id, repeat })
  const saved = await store()
  if (saved === 'refused') forget(id, repeat)
  else if (saved === 'unknown') settleLater()
  else {
    const entered = enterAgain(remind).then((isEntered) => {
      if (isEntered) return forget(id, repeat)
      remember({ id, repeat, since: 0 })
      settleLater()
    })
    // The screens that come next should know of it, but what is stored keeps nobody waiting.
    await Promise.race([entered, new Promise((resolve) => window.setTimeout(resolve, longestWait))])
  }
  return saved
}
const longestWait = 3000

async function enterAgain(remind: Remind): Promise<boolean> {
  const { id, takeTime, dose } = remind
  const known = await beginHistory({ id, takeTime }, true)
  if (!known) return false
  // Only an entry that names its dose can be told from one that was meant to change it.
  const times = { takeTime, dose: text(dose) || '0' }
  const isNamed = known.takeTime === takeTime && text(known.dose) === times.dose
  const isReady = isNamed || (await enter(id, times, { isUnseen: true })) === 'stored'
  if (!isReady) return false
  if (!isTakenBack(remind)) return (await enter(id, times, { isSame: true, isUnseen: true })) === 'stored'
  const isMarked = (await enter(id, { takeTime, dose: takenBackDose(times.dose) }, { isUnseen: true })) === 'stored'
  return isMarked && (await enter(id, times, { isUnseen: true })) === 'stored'
}

/** Reminders whose history may tell other times than they do themselves, or nothing yet of another repeat. */
type Unsettled = { id: Id; since: number; repeat?: string }
const unsettled = (): Unsettled[] => localStore.readJson('changedTakeTimes') ?? []

function forget(id: Id, repeat?: string): void {
  const left = unsettled().filter((other) => !sameId(other.id, id) || !other.repeat !== !repeat)
  if (left.length) localStore.writeJson('changedTakeTimes', left)
  else localStore.remove('changedTakeTimes')
}

function remember({ id, repeat, since = Date.now() }: Omit<Unsettled, 'since'> & { since?: number }): void {
  forget(id, repeat)
  localStore.writeJson('changedTakeTimes', [...unsettled(), { id, since, repeat }])
}

const isInStep = ({ takeTime, dose, remindTakeTimeList }: Remind): boolean => {
  const last = newest(remindTakeTimeList)
  return last?.takeTime === takeTime && (text(last.dose) || text(dose)) === text(dose)
}

const isMended = async (remind: Remind) =>
  isInStep(remind) || (await enter(remind.id, remind, { isUnseen: true })) === 'stored'

/** A change that has not arrived needs no date. */
const isDated = async (remind: Remind, repeat: string) => repeatKey(remind) !== repeat || (await enterAgain(remind))

/** Once a request without an answer can't succeed any more, the reminder's own times count. Each start calls it. */
export async function settleTakeTimes(): Promise<void> {
  const due = unsettled().filter(({ since }) => isOverdue(since))
  const reminds = due.length ? await readHistories() : undefined
  for (const { id, since, repeat } of reminds ? due : []) {
    const remind = reminds!.find((each) => sameId(each.id, id))
    // It may be under way again.
    if (!unsettled().some((other) => sameId(other.id, id) && other.since === since && other.repeat === repeat)) continue
    const isSettled = !remind || (repeat ? await isDated(remind, repeat) : await isMended(remind))
    if (isSettled) forget(id, repeat)
  }
  // A backend that takes no such entry is asked once at each start.
  if (unsettled().some(({ since, repeat }) => !repeat || !isOverdue(since))) settleLater()
}

const pause = 60_000
let nextLook = 0
function settleLater(): void {
  window.clearTimeout(nextLook)
  nextLook = window.setTimeout(settleTakeTimes, pause)
}
