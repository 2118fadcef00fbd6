import type { Id } from './core.ts'
import type { Remind, RemindClock, RemindFeedback, RemindTakeTime } from './remind.ts'
import type { RemindShareUser } from './remindShare.ts'

export type { RemindFeedback } from './remind.ts'

/** One reminder with everything that belongs to it. */
export interface RemindDetails {
  /** as stored: its take times are not trimmed to a day */
  remind: Remind
  /** always holds the signed-in account's own entry */
  remindShare: RemindShareUser[]
  /** a list that is missing was not told: it is not empty */
  clockList?: RemindClock[]
  remindTakeTimeList?: RemindTakeTime[]
  remindFeedbackList?: RemindFeedback[]
}

export interface RemindFeedbackEndpoints {
  /** `recordStatus` "0" ends the reminder, "2" restarts it. Instants may come without leading zeros. */
  'POST /remindFeedback/addRemindFeedback': {
    body: Omit<RemindFeedback, 'id' | 'remindId' | 'createTime'> & { remindId: Id; remindTimeEnd?: string }
    data: RemindFeedback
  }
  /** Changes a process record that was filed from no note. */
  'POST /remindFeedback/updateRemindFeedback': {
    body: { id: Id } & Pick<RemindFeedback, 'effectDesc' | 'recordPhoto' | 'takeDetailTime'>
    data: null
  }
  'POST /remindFeedback/deleteRemindFeedback': { body: { id: Id }; data: null }
  'POST /remindFeedback/getRemindDetails': { body: { remindId: Id }; data: RemindDetails }
}
