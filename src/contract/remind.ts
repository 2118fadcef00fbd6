import type { Id, YesNo } from './core.ts'
import type { RecognitionResult } from './remote.ts'

/** One dose that was taken. Its take time is the stored one (server time), whatever the phone showed. */
export interface RemindClock {
  id: number
  remindId: number
  /** day the dose belongs to, YYYY-MM-DD */
  clockDate: string
  /** take time that is settled, HH:MM */
  clockTime: string
  /** instant at which it was taken, YYYY-MM-DD hh:mm:ss in server time */
  createTime: string
  /** amount taken, when it differs from the reminder's */
  dose?: string | number
}

/** Take times and doses that were in force from `createTime` on. */
export interface RemindTakeTime {
  takeTime: string
  /** empty or missing: the reminder's own */
  dose?: string | number
  createTime: string
}

/** A pause; both days belong to it. An empty `endTime` means still paused. */
export interface RemindPause {
  createTime: string
  endTime?: string
}

/** A record in the life of a reminder. */
export interface RemindFeedback {
  id: number
  remindId: number
  /** rich text, or "已停服," / "已重启," followed by the reminder's id */
  effectDesc: string
  /** "1" process record, "0" end, "2" restart */
  recordStatus: '0' | '1' | '2'
  /** "1" on end records (some callers send it with a restart too) */
  effectStatus?: string | number
  /** time of a process record */
  takeDetailTime?: string
  /** `createTime` of the reminder, and the instant at which it was ended or restarted */
  takePeriodStart?: string
  takePeriodEnd?: string
  /** picture keys joined by "," */
  recordPhoto?: string
  /** note from which the record was filed */
  noteId?: Id
  createTime: string
}

/**
 * What the user decides about a reminder. A new field here breaks the build wherever it would be lost: in the form, in
 * what the form sends, in an edit and in the sandbox.
 */
export interface EditableRemind {
  medicineName: string
  /** stock and the stock at which to warn */
  medicineCount?: number | string
  medicineThreshold?: number | string
  /** expiry of the medicine, YYYY-MM-DD */
  expirationDate?: string
  /** preset file ("medicine_2.png"), public address (holds "community") or picture key */
  image?: string
  /** smaller form of `image`, a picture key */
  thumbnail?: string
  /** photos: picture keys */
  picture?: string
  remark?: string
  caseId?: Id

  /** HH:MM, ascending */
  takeTime: string
  /** one amount for all take times, or one for each */
  dose: string | number
  /** "单位" stands for none */
  unit: string
  /** first day, YYYY-MM-DD; empty: the day of `createTime` */
  remindTime: string
  /** time of day from which the first day counts, HH:MM or HH:MM:SS */
  remindTimeTime?: string
  /** last day, included; empty: none. Long-term is stored as 11 years ahead. */
  remindTimeEnd?: string
  remindTimeEndTime?: string
  /** take days of a cycle. Without rest days they say nothing: `repeatOf` (`domain/repeat.ts`) reads the three together. */
  executeFrequency?: number | string
  /** rest days of a cycle, or on its own the gap N of an interval (due every N + 1 days); "", 0: none */
  repeatFrequency?: number | string
  /** JSON text of a list of 一..日; "" and "[]": none */
  repeatWeekFrequency?: string

  /** "1" alarm, "2" calendar, "3" app */
  remindWay?: string
  /** clocked in by the backend */
  isAuto?: YesNo
  /** kept as a record only: no reminding */
  isRecord?: YesNo
  isSmart?: YesNo
  /** critical local reminder */
  isAlter?: YesNo
}

/**
 * A medication reminder. Lists in one text are joined by ";" (take times, doses, photos) or "," (ids, remind ways).
 * All times are server time (UTC+8).
 */
export interface Remind extends EditableRemind {
  id: number
  /** "COURSE_PARENT": a treatment course, whose stages are ordinary reminders */
  remindType?: 'COURSE_PARENT' | (string & {})
  /** course that this reminder is a stage of, and its place there */
  parentId?: Id
  stageNo?: number

  /** medicine of the chest; empty: none */
  medicineId?: Id
  /** 4: the medicine lies in a chest that another account shares */
  medicineResource?: number | string
  medicineChestId?: Id
  category?: Id
  medicineInfo?: string
  record?: string

  takeTimeName?: string
  frequency?: string
  /** what mirrors the reminder in the phone: native ids of calendar entries and of local reminders */
  calendarId?: string
  localhostId?: string
  /** taken when needed */
  isAsNeed?: YesNo

  /** take-user id, and what that person is */
  takeUser: Id
  nickName: string
  isOneself?: YesNo
  /** linked account of the take user, or empty */
  userId?: Id
  /** account that made the reminder */
  createBy?: Id
  /** "0" until this account has acknowledged a reminder that another one made for it */
  isCreateStatus?: YesNo
  /** shared with this account by another one, and with the right to change it */
  isShare?: YesNo
  isEdit?: YesNo

  cases?: { id: number; caseName: string } | null

  isPause?: YesNo
  /** ended */
  isCutOff?: YesNo
  createTime: string
  updateTime?: string

  clockList?: RemindClock[]
  remindTakeTimeList?: RemindTakeTime[]
  remindPauseRecordList?: RemindPause[]
  remindFeedbackList?: RemindFeedback[]
}

/** A reminder of type "COURSE_PARENT": it bears the course's name, and its stages are ordinary reminders. */
export interface TreatmentCourse extends Remind {
  childRemindList: Remind[]
}

/**
 * A reminder as it is created or saved. An `id` is ignored on create: after a prefill it is the medicine's.
 * On update fields that are not sent stay, but a missing `remindTimeEnd` or `executeFrequency` clears the stored one.
 */
export interface RemindBody extends Omit<Partial<Remind>, 'id' | 'remindWay' | 'clockList'> {
  id?: Id
  medicineName: string
  takeTime: string
  takeUser: Id
  remindWay?: string | number
}

/** A treatment course as it is created or shall be: its name, who takes the medicines, and the span of its stages. */
export interface CourseBody extends Partial<
  Pick<
    RemindBody,
    'remindType' | 'takeUser' | 'remindTime' | 'remindTimeEnd' | 'remindTimeTime' | 'remindTimeEndTime' | 'remark'
  >
> {
  medicineName: string
  /** stages to add, in their order */
  childRemindList: RemindBody[]
  /** the stored course */
  parentId?: Id
}

export interface RemindUpdateBody extends Omit<Partial<RemindBody>, 'id'> {
  id: Id
  /** case and medicine name before the edit, when the case changed */
  oldCaseId?: Id
  oldMedicineName?: string
}

/** A dose to settle or to take back. */
export interface DoseBody {
  remindId: Id
  clockDate: string
  clockTime: string
}

export interface DoseTakenBody extends DoseBody {
  /** sent when it differs from the reminder's */
  dose?: string | number
}

export interface RemindEndpoints {
  /** Every reminder the account sees, ended and paused ones included, with the clock-ins of the span. */
  'GET /remind/getRemindClockList': { query: { clockBeginDate: string; clockEndDate: string }; data: Remind[] }
  /** The same with one day's clock-ins. Without `clockDate` it brings all there ever were: megabytes after some years. */
  'GET /remind/getRemindList1': { query: { clockDate?: string; isOneself?: 1 }; data: Remind[] }
  /** Every reminder of the account, as above. */
  'POST /remind/getAllRemindList': { data: Remind[] }
  'GET /remind/findRemind': { query: { remindId: Id }; data: Remind | null }
  /** The medicine is not in a chest yet: the backend puts it there. */
  'POST /remind/addRemind': { body: RemindBody | CourseBody; data: Remind }
  /** For a medicine of the chest, `medicineId`. */
  'POST /remind/addRemindMedicine': { body: RemindBody; data: Remind }
  'POST /remind/updateRemind': { body: RemindUpdateBody; data: null }
  'POST /remind/deleteRemind': { body: { id: Id; isDelete?: 1 }; data: null }
  /** All or none. */
  'POST /remind/batchDeleteRemind': { body: { id: Id }[]; data: null }
  /** Native ids and remind ways; fields that are not sent stay. */
  'POST /remind/updateRemindWay': {
    body: { id: Id; remindWay?: string; calendarId?: string; localhostId?: string }[]
    data: null
  }
  /** Pauses a running reminder, resumes a paused one. */
  'POST /remind/pauseToggle': { body: { id: Id }; data: null }
  /** Acknowledges reminders that another account made for this one. */
  'POST /remind/writeBack': { body: { id: Id; isCreateStatus: '1' }[]; data: null }
  'POST /remind/medicineThumbnailChange': { body: { id: Id; thumbnail: string }[]; data: null }

  /** `createTime` is given for a new reminder only: the start of its first day. */
  'POST /remind/recordChangeClockTime': {
    body: { remindId: Id; beforeClockTime: string; endClockTime: string; createTime?: string }
    data: null
  }
  /** Adds an entry to the take-time history. */
  'POST /remind/updateRemindTakeTime': { body: { id: Id; takeTime: string; dose?: string | number }; data: null }

  /** Reads a picture at a public address. One result, or several to choose from; neither: nothing was found. */
  'GET /remind/recognize': { query: { url: string }; data: RecognitionResult | RecognitionResult[] | null }
}

export interface RemindClockEndpoints {
  /** `count`: doses of that day that are still open afterwards. */
  'POST /remind/clockIn': { query: { count?: number }; body: DoseTakenBody; data: { medicineCount: number | null } }
  'POST /remind/clockInBatch': { query: { count?: number }; body: DoseTakenBody[]; data: null }
  'POST /remind/cancelClockIn': { body: DoseBody; data: null }
  'POST /remind/cancelClockInBatch': { body: DoseBody[]; data: null }
  /** Corrects the instant at which a dose was taken. */
  'POST /remind/updateClock': { body: { id: Id; createTime: string }; data: null }
}
