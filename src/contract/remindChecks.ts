import { anyId, count, flagIfAny, idOrNone, list, listIfAny, numberId, record, text, textIfAny } from './checks.ts'
import type { Check } from './checks.ts'
import type { Remind, RemindClock, RemindFeedback, RemindPause, RemindTakeTime, TreatmentCourse } from './remind.ts'
import type { RemindDetails } from './remindFeedback.ts'
import type { RemindShareUser } from './remindShare.ts'

/** What replies about reminders are checked for: see `replies.ts`. */

/** An id may come under another name. */
const idFrom =
  <R>(other: string, check: Check<R>): Check<R> =>
  (value, name) => {
    const held = Object(value) as Record<string, unknown>
    if (!held.id && held[other]) held.id = held[other]
    return check(value, name)
  }

/** Lists of times, or of the doses that go with them, are joined by ";". */
const joined = (value: string) => value.replaceAll('；', ';')
/** Times of day are HH:MM, without the seconds that they may come with, and without a ";" after the last one. */
const times = (value: unknown, name: string): string =>
  joined(text(value, name))
    .replace(/(\d:\d\d):\d\d/g, '$1')
    .replace(/[;\s]+$/, '')
/** A day may come with a time. */
const day = (value: unknown, name: string): string => text(value, name).trim().split(/[ T]/)[0]!
const dose = <T>(value: unknown): T => (typeof value === 'string' ? joined(value) : value) as T

const clock = record<RemindClock>({ id: idOrNone, clockDate: day, clockTime: times, createTime: text, dose })
/** One clock-in may stand for several doses of its day. */
const clocks: Check<RemindClock[] | undefined> = (value, name) =>
  listIfAny(clock)(value, name)?.flatMap((each) => (each.clockTime.includes(';') ? dosesOf(each) : each))
function dosesOf(each: RemindClock): RemindClock[] {
  const doses = String(each.dose ?? '').split(';')
  return each.clockTime.split(';').flatMap((part, place) => {
    const clockTime = part.trim()
    return clockTime ? { ...each, clockTime, dose: (doses[place] || doses[0])?.trim() || undefined } : []
  })
}

const takeTime = record<RemindTakeTime>({ takeTime: times, createTime: text, dose })
const pause = record<RemindPause>({ createTime: text, endTime: textIfAny })
const feedback = record<RemindFeedback>({
  id: idOrNone,
  effectDesc: text,
  recordStatus: text,
  takeDetailTime: textIfAny,
  takePeriodStart: textIfAny,
  takePeriodEnd: textIfAny,
  recordPhoto: textIfAny,
  createTime: text,
})

const remindFields = {
  id: numberId,
  remindType: textIfAny,
  medicineName: text,
  expirationDate: textIfAny,
  image: textIfAny,
  thumbnail: textIfAny,
  picture: textIfAny,
  medicineInfo: textIfAny,
  record: textIfAny,
  remark: textIfAny,
  takeTime: times,
  dose: dose<Remind['dose']>,
  takeTimeName: textIfAny,
  unit: text,
  remindTime: text,
  remindTimeTime: textIfAny,
  remindTimeEnd: textIfAny,
  remindTimeEndTime: textIfAny,
  repeatWeekFrequency: textIfAny,
  frequency: textIfAny,
  remindWay: textIfAny,
  calendarId: textIfAny,
  localhostId: textIfAny,
  nickName: text,
  createTime: text,
  updateTime: textIfAny,
  clockList: clocks,
  remindTakeTimeList: listIfAny(takeTime),
  remindPauseRecordList: listIfAny(pause),
  remindFeedbackList: listIfAny(feedback),
}
export const remind = record<Remind>(remindFields)
/** Where an answer brings the clock-ins, null says that there are none. Only a list that is missing is unknown. */
export const clockedRemind = record<Remind>({
  ...remindFields,
  clockList: (value, name) => (value === null ? [] : clocks(value, name)),
})
const stage = idFrom('remindId', record<Remind>({ ...remindFields, id: idOrNone }))
export const course = record<TreatmentCourse>({ ...remindFields, id: idOrNone, childRemindList: list(stage) })

export const shareUser = idFrom(
  'userId',
  record<RemindShareUser>({
    id: anyId,
    shareType: count,
    isEdit: flagIfAny,
    isPush: flagIfAny,
    userName: text,
    userNickName: textIfAny,
    nickName: textIfAny,
    userSculpture: text,
    userAvatar: textIfAny,
  }),
)

const detailsOf = record<RemindDetails>({
  remind,
  remindShare: list(shareUser),
  clockList: clocks,
  remindTakeTimeList: listIfAny(takeTime),
  remindFeedbackList: listIfAny(feedback),
})
/** The reminder may also come by itself, with its lists in it. Its clock-ins stand in it or beside it. */
export const details: Check<RemindDetails> = (value, name) => {
  const held = Object(value) as Partial<RemindDetails>
  const told = held.remind ? held : { ...held, remind: held as Remind }
  const isNone = [told.clockList, told.remind?.clockList].includes(null as never)
  const right = detailsOf(told, name)
  right.clockList ??= right.remind.clockList ?? (isNone ? [] : undefined)
  return right
}
