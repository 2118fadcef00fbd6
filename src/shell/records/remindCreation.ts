import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { CourseBody, Remind, RemindBody } from '@/contract/remind.ts'
import { dayOf } from '@/domain/days.ts'
import { logChest } from './activityLog.ts'
import { findLate } from '../backend/findLate.ts'
import { $read, mayHaveArrived, postInDoubt, postUnseen } from '../backend/http.ts'
import type { PostResponse } from '../backend/http.ts'
import { replaceEntries } from '../phoneEntries/entries.ts'
import type { Places } from '../phoneEntries/entries.ts'
import { isOverdue } from '../phoneEntries/settleEntries.ts'
import { remindEntries } from '../phoneEntries/wantedEntries.ts'
import { tellScreens } from '../state/tellScreens.ts'
import * as tzAdapterState from '../time/tzAdapterState.ts'

/** Creates reminders together with their entries in the phone: one, or the stages of a treatment course. */

export type Creation =
  | { outcome: 'created'; remind: Remind }
  /** the backend's own words */
  | { outcome: 'refused'; msg?: string }
  | { outcome: 'failed' }
  /** Nobody knows yet: ask `findCreated` later, and send nothing again unless the user wants it. */
  | { outcome: 'unknown'; isAnswered?: boolean }
  /** nothing was sent: the calendar has no entry, or the app may not notify */
  | { outcome: 'notSent' }

/** `isLocal`: the phone itself reminds of it, and not the server. */
export async function createRemind(
  path: '/remind/addRemind' | '/remind/addRemindMedicine',
  body: RemindBody,
  isLocal: boolean,
): Promise<Creation & { places: Places }> {
  const { places, ...creation } = await create(
    body,
    [isLocal],
    () => postInDoubt(path, body),
    ({ calendar = 'made', local }) => calendar === 'made' && local !== 'noPermission',
  )
  return { ...creation, places: places[0] ?? {} }
}

/**
 * A new course, or further stages of the one that `parentId` names. They are created whatever the phone makes of them.
 * `beforeSent`: the body is as it goes out, with its native ids.
 */
export const createCourse = (
  body: CourseBody,
  isLocal: boolean[],
  beforeSent: () => void,
): Promise<Creation & { places: Places[] }> =>
  create(body, isLocal, () => {
    beforeSent()
    return body.parentId === undefined
      ? postInDoubt('/remind/addRemind', body)
      : postInDoubt('/remind/addCourseStage', { ...body, parentId: body.parentId })
  })

type NewRecord = RemindBody | CourseBody

/** The reminders of a new record, in their order. */
const remindsIn = (body: NewRecord): RemindBody[] => ('childRemindList' in body ? body.childRemindList : [body])

async function create(
  body: NewRecord,
  isLocal: boolean[],
  request: () => Promise<PostResponse<Remind | null>>,
  isEnough?: (places: Places) => boolean,
): Promise<Creation & { places: Places[] }> {
  let creation: Creation = { outcome: 'notSent' }
  const reminds = remindsIn(body)
  // An id in the body is the medicine's.
  const wanted = reminds.map((remind, index) =>
    remindEntries({ ...remind, id: undefined }, { isLocal: isLocal[index] }),
  )
  const { places } = await replaceEntries(wanted, {
    isEnough,
    save: async (ids) => {
      for (const [index, remind] of reminds.entries()) {
        Object.assign(remind, { calendarId: ids[index]?.calendarId ?? '', localhostId: ids[index]?.localhostId ?? '' })
      }
      creation = await send(body, request)
      if (creation.outcome === 'unknown') return 'unknown'
      return creation.outcome === 'created' ? 'stored' : 'refused'
    },
  })
  return { ...creation, places }
}

async function send(body: NewRecord, request: () => Promise<PostResponse<Remind | null>>): Promise<Creation> {
  let isAnswered = false
  try {
    const { data: reply } = await request()
    if (!isSuccess(reply)) return { outcome: 'refused', msg: reply.msg }
    // Of new stages the reply says nothing.
    if (reply.data?.id) told.add(String(reply.data.id))
    if (reply.data?.id || 'childRemindList' in body) return { outcome: 'created', remind: completed(body, reply.data) }
    isAnswered = true
  } catch (error) {
    if (!mayHaveArrived(error)) return { outcome: 'failed' }
  }
  // Whatever comes of it: the screens that list reminders read them again.
  tellScreens('reminders')
  const found = await findLate(async () => {
    const creation = await findCreated(body, Date.now())
    return creation.outcome === 'created' ? creation : undefined
  })
  return found ?? { outcome: 'unknown', isAnswered }
}

/** The reply may hold no more than what the backend has added. */
const completed = (body: NewRecord, reply: Remind | null): Remind => ({
  ...(body as Partial<Remind>),
  ...(Object.fromEntries(Object.entries(reply ?? {}).filter(([, value]) => value != null)) as unknown as Remind),
})

/** Reminders of which the user has been told: they stand for no other creation, however alike. */
const told = new Set<string>()

const isSame = (a: Remind, b: RemindBody) =>
  !told.has(String(a.id)) &&
  isYes(a.isAsNeed) === isYes(b.isAsNeed) &&
  a.medicineName.trim() === b.medicineName.trim() &&
  sameId(a.takeUser, b.takeUser) &&
  a.takeTime === b.takeTime &&
  dayOf(a.remindTime) === dayOf(b.remindTime) &&
  (a.calendarId || '') === (b.calendarId || '') &&
  (a.localhostId || '') === (b.localhostId || '')

/** What became of a creation that was sent at `since` and not answered. "failed": by now it would be there. */
export async function findCreated(body: NewRecord, since: number): Promise<Creation> {
  const reminds = await $read('/remind/getRemindList1', {}, { skipBizToast: true })
  if (!reminds) return { outcome: 'unknown' }
  // A stage belongs to a course: no other reminder stands for it.
  const isStage = 'childRemindList' in body
  const running = reminds.filter(({ isCutOff, parentId }) => !isYes(isCutOff) && (!isStage || parentId))
  const found = remindsIn(body).map((wanted) => running.find((known) => isSame(known, wanted)))
  const [remind] = found
  if (remind && found.every(Boolean)) {
    for (const each of found) told.add(String(each!.id))
    return { outcome: 'created', remind }
  }
  return { outcome: isOverdue(since) ? 'failed' : 'unknown' }
}

/** What every new reminder brings with it: its first take times, the log of its chest, the screens that list it. */
export function announceRemind(remind: Remind, chest?: MedicineChest): void {
  const { id, takeTime, remindTime, takeUser, medicineName } = remind
  tellScreens('reminders', 'chest')

  if (chest) logChest(chest, 'remindAdded', { text: medicineName })
  const createTime = `${dayOf(remindTime)} 00:00:00`
  void postUnseen('/remind/recordChangeClockTime', {
    remindId: id,
    beforeClockTime: '',
    endClockTime: takeTime,
    createTime,
  })
  if (tzAdapterState.isOn() && tzAdapterState.userInScope(takeUser) && takeTime) {
    tzAdapterState.setSnapshot(id, tzAdapterState.displayTakeTimeString(takeTime, takeUser))
  }
}
