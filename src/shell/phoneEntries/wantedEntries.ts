import { isYes, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Consultation } from '@/contract/consultation.ts'
import type { Drink } from '@/contract/drink.ts'
import type { AlarmPayload, CalendarPayload, EntryOptions, LocalReminderPayload } from '@/contract/native.ts'
import type { Remind } from '@/contract/remind.ts'
import {
  clockPart,
  dayNumber,
  dayOf,
  dayOfDate,
  minuteOfDate,
  minuteOfDay,
  weekDaily,
  weekdayOf,
} from '@/domain/days.ts'
import { plainRepeat } from '@/domain/dueDays.ts'
import type { DoseTerm } from '@/domain/recurrence.ts'
import { alarmWeeks, calendarRecurrence, doseTerms, localReminderWeeks, repeatTime } from '@/domain/recurrence.ts'
import { canBeLocal, isReminding, remindsHere, remindWaysOf } from '@/domain/remindPhone.ts'
import { drinkTimesOf } from '@/domain/water.ts'
import type { Holder, Place } from '@/domain/heldEntries.ts'
import { accountId } from '../user/loginState.ts'
import { now } from '../time/now.ts'
import { sureToday } from '../time/serverClock.ts'
import { displayTakeTimeString } from '../time/tzAdapterState.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { getAlarmData, getCalendarData, getSystemReminderData } from './reminderPayloadBuilder.ts'

/** What the phone is to hold of a record: of a reminder, of the water settings, of a re-visit. */

/** The other person's phone still has what it had: after a change the user has to know. */
export const isInOtherPhone = ({ isElsewhere, calendarId, localhostId }: Holder): boolean =>
  Boolean(isElsewhere && (calendarId || localhostId))

/** The entries that a record is to have. A place without a payload becomes empty. */
export interface WantedEntries extends Holder {
  calendar?: CalendarPayload
  local?: LocalReminderPayload
  /** the other place stays as it is, in the phone and in the record */
  only?: Place
  /** it waits to go on: the record names its last entries in a calendar until then, and so the phone that is to have it */
  isWaiting?: boolean
  /** for which times, days and doses */
  madeFor: string
}

/** A reminder that is stored, or still to be created. */
export type MirroredRemind = Pick<Remind, 'medicineName' | 'takeTime'> &
  Partial<Omit<Remind, 'id' | 'remindWay'>> & { id?: Id; remindWay?: string | number }

export const remindHolder = (remind: MirroredRemind): Holder => ({
  kind: 'remind',
  id: remind.id,
  marks: { medicineName: remind.medicineName },
  calendarId: remind.calendarId,
  localhostId: remind.localhostId,
  isElsewhere: remind.id !== undefined && !remindsHere(remind, accountId()),
})

/** The phone reminds in its own time. */
const deviceTimes = ({ takeTime, takeUser }: MirroredRemind) =>
  displayTakeTimeString(takeTime, takeUser).split(';').filter(Boolean)

/** Entries carry the id of their reminder: by it the answer for several is told apart. */
const entryId = (id: Id | undefined) =>
  id === undefined ? undefined : currentPhoneModel() === 'Android' ? Number(id) : String(id)

export interface RemindOptions {
  /** whether the phone itself reminds, and not the server; else the stored native ids tell */
  isLocal?: boolean
  /** local reminders begin on this day, unless the reminder itself begins later */
  localFrom?: string
  only?: Place
}

/** None at all while nobody is to be reminded. Android has no local reminders. */
export function remindEntries(remind: MirroredRemind, options: RemindOptions = {}): WantedEntries {
  const today = sureToday()
  // The phone's own reminders know no last day: they go with the last ring, and not when the app is opened next.
  const isRungOut = ({ remindTimeEnd, times }: DoseTerm) =>
    remindTimeEnd === today && times.every((time) => minuteOfDay(time) < minuteOfDate(now()))
  const terms = isReminding(remind, today)
    ? doseTerms(remind, deviceTimes(remind), today).filter((term) => !isRungOut(term))
    : []
  const parts = terms.map(({ times, ...term }) => entriesFor({ ...remind, ...term }, times, options))
  const [{ calendar, local } = {} as Partial<Entries>] = parts
  return {
    ...remindHolder(remind),
    only: options.only,
    isWaiting: !isReminding(remind, today) && String(remind.remindWay ?? '').includes('2'),
    calendar: calendar && { ...calendar, calendarData: parts.flatMap((part) => part.calendar!.calendarData) },
    local: local && { ...local, data: parts.flatMap((part) => part.local!.data!) },
    madeFor: parts.map((part) => part.madeFor).join('|'),
  }
}

type Entries = Pick<WantedEntries, 'calendar' | 'local' | 'madeFor'>

/** For take times that are due from the reminder's first to its last day. */
function entriesFor(remind: MirroredRemind, times: string[], options: RemindOptions): Entries {
  const { isLocal, localFrom = '', only } = options
  const shell = currentPhoneModel()
  const { medicineName, dose, unit, isAlter } = remind
  const firstDay = dayOf(remind.remindTime)
  const { freq, rule, expirationDate } = calendarRecurrence(remind, shell)
  const shared: EntryOptions = {
    drugName: medicineName,
    dose,
    unit,
    remindTime: firstDay || undefined,
    id: entryId(remind.id),
  }
  const calendarOptions = { ...shared, title: medicineName, expirationDate: expirationDate ?? remind.expirationDate }
  const localOptions = { ...shared, remindTime: [firstDay, localFrom].sort().at(-1) || undefined }
  const today = dayOfDate(now())
  // The phone's own reminders know no last day, but weekdays: on the last day that one alone is left. They go by the phone's
  // date: where that is wrong they come every day.
  const isLastDay =
    dayOf(remind.remindTimeEnd) === today && sureToday() === today && plainRepeat(remind)(dayNumber(today))
  const days = isLastDay ? { repeatWeekFrequency: weekDaily[weekdayOf(today)] } : remind
  const local = () =>
    getSystemReminderData(times, localOptions, 'FREQ=DAILY;', 'DAILY,', localReminderWeeks(days, shell), isYes(isAlter))

  const ways = remindWaysOf(remind)
  const isOffered = shell !== 'Android' && only !== 'calendar' && canBeLocal(remind)
  const wantsLocal = isOffered && ways.includes('3') && (isLocal ?? Boolean(remind.localhostId))
  return {
    calendar: ways.includes('2') && only !== 'local' ? getCalendarData(times, calendarOptions, freq, rule) : undefined,
    local: wantsLocal ? local() : undefined,
    // Each phone renews what was made for anything else: this text stays as it is.
    madeFor: [medicineName, times, dose, unit, firstDay, freq, expirationDate, isYes(isAlter)].join('|'),
  }
}

export const remindAlarmData = (remind: MirroredRemind, takeUserName: string): AlarmPayload =>
  getAlarmData(deviceTimes(remind), `${remind.medicineName}    ${takeUserName}`, alarmWeeks(remind))

const waterText = '多喝水，少生病'

/** Each drink time that is in use, every day. */
export function waterEntries(drink: Partial<Drink> & Pick<Drink, 'drinkTime' | 'drinkTimeCheckList'>): WantedEntries {
  const { id, calendarId, localhostId, remindWay = '' } = drink
  const ways = remindWay.split(';')
  const times = drinkTimesOf(drink).flatMap(({ value, isSelect }) => (isSelect ? [value] : []))
  const shell = currentPhoneModel()
  const texts = { title: waterText, description: waterText }
  const weeks = shell === 'OpenHarmony' ? repeatTime.map(({ remindID }) => remindID) : []
  return {
    kind: 'drink',
    id,
    marks: {},
    calendarId,
    localhostId,
    isElsewhere: false,
    calendar:
      ways.includes('2') && times.length
        ? getCalendarData(times, { drugName: waterText, ...texts }, 'FREQ=DAILY;', 'DAILY,')
        : undefined,
    local:
      ways.includes('3') && times.length && shell !== 'Android'
        ? getSystemReminderData(times, texts, 'FREQ=DAILY;', 'DAILY,', weeks)
        : undefined,
    madeFor: times.join(),
  }
}

export const revisitHolder = (visit: Partial<Consultation>): Holder => ({
  kind: 'consultation',
  id: visit.id,
  marks: { caseId: visit.caseId, content: visit.content },
  calendarId: visit.calendarId,
  localhostId: visit.localhostId,
  isElsewhere: visit.createBy !== undefined && !sameId(visit.createBy, accountId()),
})

const encouragements = ['坚持复诊，防微杜渐', '复诊时间到啦，别忘了哈', '为了自己也为了家人，要按时复诊哦']

/** One entry in the calendar, when the visit is to be reminded of. */
export function revisitEntries(
  visit: Partial<Consultation> & Pick<Consultation, 'content' | 'remindTime'>,
): WantedEntries {
  const { content, hospitalName = '', remindTime, remindWay = '' } = visit
  const day = dayOf(remindTime)
  const description = encouragements[Math.floor(Math.random() * encouragements.length)]
  const options = { drugName: content, remindDate: day, title: hospitalName + content, remindTime: day, description }
  const calendar = remindWay.split(';').includes('2')
    ? getCalendarData([clockPart(remindTime).slice(0, 5)], options)
    : undefined
  return { ...revisitHolder(visit), calendar, madeFor: calendar ? `${remindTime.slice(0, 16)} ${options.title}` : '' }
}
