import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { BodyOf, DataOf, PostPath, Spec } from '@/contract/index.ts'
import { doubtLasts } from './findLate.ts'
import { mayHaveArrived, postInDoubt } from './http.ts'
import type { PostResponse } from './http.ts'
import { loginHolds } from './loginHolds.ts'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { now } from '../time/now.ts'
import { localStore } from '../state/storage.ts'
import { tellScreens } from '../state/tellScreens.ts'
import { ToastError } from '../toast/toast.ts'

/**
 * Creates a record exactly once, also when the answer is lost: a medicine, case, note, reading, re-visit or cup.
 * Reminders, which the phone knows too, have `remindCreation.ts`.
 *
 *     const reply = await $create('/case/addNote', note, async () =>
 *       (await $read('/case/noteList'))?.filter((other) => other.note === note.note && other.recordTime === note.recordTime),
 *     )
 *     if (isSuccess(reply)) return close(reply.data)
 *     if (reply) ToastError(reply.msg)   // an ordinary refusal, in the backend's words
 *
 * - A success that lacks the record with which the screen goes on counts as a lost answer.
 * - In every other case the reply is undefined and the user knows why: keep what he has typed, let him try again.
 * - The last argument reads the stored records that are like the new one, or undefined where they can't be read. Where
 *   two alike may be wanted (a second cup, another box), it leaves out those that the screen knows already.
 * - Two taps create once: the second gets undefined and changes nothing.
 */
export async function $create<Path extends PostPath>(
  path: Path,
  body: BodyOf<Spec<'POST', Path>>,
  find: () => Promise<Stored<DataOf<Spec<'POST', Path>>>[] | undefined>,
): Promise<Reply<DataOf<Spec<'POST', Path>>> | undefined> {
  // The two taps of a double tap may carry another second.
  const tap = `${path} ${JSON.stringify(body).replace(/(\d:\d\d):\d\d\b/g, '$1')}`
  if (underWay.has(tap)) return undefined
  underWay.add(tap)
  try {
    return (await create(path, body, find)) as Reply<DataOf<Spec<'POST', Path>>> | undefined
  } finally {
    underWay.delete(tap)
  }
}

/** Whether such a record was sent and never answered: a form that has been changed since first asks for that one again. */
export const isUnanswered = (path: PostPath, body: unknown): boolean =>
  unanswered().some((other) => isSame(other, entryOf(path, body)))

/** What the backend holds of a new record. Where its answer carries no record, any with an id will do. */
type Stored<Data> = Data extends { id: Id } ? Data : { id: Id }

type WithRecord = { [Path in PostPath]: DataOf<Spec<'POST', Path>> extends { id: Id } ? Path : never }[PostPath]

/** Where the screen goes on with the new record. Elsewhere a success says enough. */
const neededRecords: readonly WithRecord[] = [
  '/medicine/addMedicine',
  '/medicine/addMedicineChest',
  '/medicine/addCategory',
  '/case/addCase',
  '/qualitative/addQualitative',
  '/remind/addTakeUser',
]

function lacksRecord(path: string, data: unknown): boolean {
  const { id, flagId = id } = Object(data) as { id?: Id; flagId?: Id }
  return !flagId && (neededRecords as readonly string[]).includes(path)
}

const post = postInDoubt as (path: PostPath, body: unknown) => Promise<PostResponse<unknown>>

type Find = () => Promise<{ id: Id }[] | undefined>

const underWay = new Set<string>()

/** Records that an earlier call has handed out: one stored record never answers for two. */
const given = new Set<string>()

const dayLength = 24 * 60 * 60_000
/** Waits before each look right after a lost answer, in ms: most records are there by then. */
const looks = [0, 2000]

const lostAnswer = '网络中断，还不知道是否已经保存。请稍后再试，不会重复保存。'
/** The backend says that it is stored, and shows it nowhere yet. */
const notShownYet = '已经提交，但暂时还查不到。请稍后再试，不会重复保存。'
const question = {
  title: '还没有查到刚才保存的内容',
  message: '它可能还在路上。现在再保存一次，可能会出现两条相同的记录。',
  confirmButtonText: '再保存一次',
  cancelButtonText: '稍后再试',
}

async function create(path: PostPath, body: unknown, find: Find): Promise<Reply<unknown> | undefined> {
  const entry = entryOf(path, body)
  const earlier = unanswered().find((other) => isSame(other, entry))
  if (earlier) {
    const found = await look(path, find)
    if (found) return finish(entry, found)
    if (found === undefined) return void ToastError(lostAnswer, 3000)
    const isOver = Math.abs(entry.sentAt - earlier.sentAt) > doubtLasts
    if (!isOver && !(await $modalOverlay.confirm(question))) return undefined
  }

  note(entry)
  let isAnswered = false
  try {
    const { data: reply } = await post(path, body)
    if (!isSuccess(reply) || !lacksRecord(path, reply.data)) {
      forget(entry)
      if (isSuccess(reply)) give(path, reply.data)
      else if (!(await loginHolds({ isAction: true }))) return undefined
      return reply
    }
    isAnswered = true
  } catch (error) {
    // One that was not even sent leaves the doubt about the last one.
    if (!mayHaveArrived(error)) return void (earlier ? note(earlier) : forget(entry))
  }

  for (const wait of looks) {
    await new Promise((resolve) => window.setTimeout(resolve, wait))
    const found = await look(path, find)
    if (found) return finish(entry, found)
  }
  // It may turn up later.
  tellScreens('chest', 'cases')
  return void ToastError(isAnswered ? notShownYet : lostAnswer, 3000)
}

interface Entry {
  path: string
  body: string
  sentAt: number
}

/** Each try makes entries of its own in the phone. */
const withoutNativeIds = (field: string, value: unknown) =>
  ['calendarId', 'localhostId'].includes(field) ? undefined : value

/** Whoever tries again does so a little later: the time in the record may have moved on. */
const entryOf = (path: string, body: unknown): Entry => ({
  path,
  body: JSON.stringify(body, withoutNativeIds).replace(/\b\d{1,2}:\d\d(:\d\d)?\b/g, ''),
  sentAt: now().getTime(),
})

const isSame = (a: Entry, b: Entry) => a.path === b.path && a.body === b.body
const unanswered = () => localStore.readJson('unansweredCreations') ?? []

function forget(entry: Entry): void {
  const left = unanswered().filter(
    (other) => !isSame(other, entry) && Math.abs(entry.sentAt - other.sentAt) < dayLength,
  )
  if (left.length) localStore.writeJson('unansweredCreations', left)
  else localStore.remove('unansweredCreations')
}

/** Before it is sent: the application may end before the answer comes. */
function note(entry: Entry): void {
  forget(entry)
  localStore.writeJson('unansweredCreations', [...unanswered(), entry])
}

/** Null: nothing is stored so far. Undefined: nobody can say. */
async function look(path: string, find: Find): Promise<{ id: Id } | null | undefined> {
  const stored = await find().catch(() => undefined)
  return stored && (stored.find((record) => !given.has(keyOf(path, record))) ?? null)
}

function finish(entry: Entry, record: { id: Id }): Reply<unknown> {
  forget(entry)
  give(entry.path, record)
  return { code: 200, data: record }
}

function give(path: string, data: unknown): void {
  if (data !== null && typeof data === 'object' && 'id' in data) given.add(keyOf(path, data))
}

/** A new indicator is known by its `flagId`: the `id` beside it is that of the template, which several share. */
const keyOf = (path: string, record: object): string =>
  `${path} ${String('flagId' in record ? record.flagId : 'id' in record && record.id)}`
