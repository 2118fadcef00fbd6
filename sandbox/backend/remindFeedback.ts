import type { RemindFeedbackEndpoints } from '../../src/contract/remindFeedback.ts'
import { serverTime } from './dates.ts'
import { handlers } from './define.ts'
import { feedbacks, remindFor, sharersOf, toRemind } from './remindStore.ts'

export default handlers<RemindFeedbackEndpoints>({
  'POST /remindFeedback/addRemindFeedback': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.remindId)
    const { remindTimeEnd: _, ...values } = body
    if (body.recordStatus !== '1') {
      remind.isCutOff = body.recordStatus === '0' ? 1 : 0
      remind.updateTime = serverTime()
    }
    return db.insert(feedbacks, { ...values, remindId: remind.id, createTime: serverTime() })
  },
  'POST /remindFeedback/getRemindDetails': ({ body, db, user }) => {
    const row = remindFor(db, user, body.remindId, 'see')
    const remind = toRemind(db, user, row)
    return {
      remind,
      remindShare: sharersOf(db, row),
      clockList: remind.clockList ?? [],
      remindTakeTimeList: remind.remindTakeTimeList ?? [],
      remindFeedbackList: remind.remindFeedbackList ?? [],
    }
  },
})
