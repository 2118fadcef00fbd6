import type { Id } from './core.ts'
import type { Remind } from './remind.ts'
import type { TakeUser } from './takeUser.ts'

type Planned =
  'takeTime' | 'dose' | 'unit' | 'remindTime' | 'remindTimeTime' | 'remindTimeEnd' | 'remindTimeEndTime' | 'remark'
type Frequency = 'repeatFrequency' | 'executeFrequency' | 'repeatWeekFrequency'

/** A medication plan as it was read from a sentence. An empty `remindTimeEnd` means long-term. */
export interface TextRemindPlan extends Pick<Remind, 'medicineName' | Planned | Frequency> {
  /** the chest's medicine of that name, with its stock and place; empty: none */
  medicineId: Id
  medicineCount?: number
  medicineChestId?: Id
  takeUserInfo: Pick<TakeUser, 'id' | 'nickName'>
}

export interface TextRemindEndpoints {
  /** Refused with 401 when the sentence doesn't say enough for a plan. */
  'POST /remind/addTextRemind': { body: { content: string }; data: TextRemindPlan }
}
