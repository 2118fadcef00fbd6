import type { RemindFeedbackEndpoints } from '../../src/contract/remindFeedback.ts'
import { isYes } from '../../src/contract/core.ts'
import { accounts } from './accounts.ts'
import { serverTime } from './dates.ts'
import { handlers, known } from './define.ts'
import { settleAutoDoses } from './remindDose.ts'
import { feedbacks, remindFor, sharersOf, toRemind } from './remindStore.ts'

export default handlers<RemindFeedbackEndpoints>({
  'POST /remindFeedback/addRemindFeedback': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.remindId)
    settleAutoDoses(db, [remind])
    const { remindTimeEnd: _remindTimeEnd, ...values } = body
    const recordStatus = String(body.recordStatus) as typeof body.recordStatus
    // Some callers end a reminder again at every look.
    const latest = db.rows(feedbacks).filter((row) => row.remindId === remind.id && row.recordStatus === '0').pop()
    if (recordStatus === '0' && isYes(remind.isCutOff) && latest) return latest
    if (recordStatus !== '1') {
      remind.isCutOff = recordStatus === '0' ? 1 : 0
      remind.updateTime = serverTime()
    }
    return db.insert(feedbacks, { ...values, recordStatus, remindId: remind.id, createTime: serverTime() })
  },
  'POST /remindFeedback/updateRemindFeedback': ({ body: { id, effectDesc, recordPhoto, takeDetailTime }, db, user }) => {
    const row = known(db.find(feedbacks, id))
    remindFor(db, user, row.remindId)
    Object.assign(row, { effectDesc, recordPhoto, takeDetailTime })
    return null
  },
  'POST /remindFeedback/getRemindDetails': ({ body, db, user }) => {
    const row = remindFor(db, user, body.remindId, 'see')
    settleAutoDoses(db, [row])
    const remind = toRemind(db, user, row)
    const remindShare = sharersOf(db, row).map((sharer) => {
      const { userName = '未知', userSculpture = '' } = db.find(accounts, sharer.id) ?? {}
      return { ...sharer, userId: sharer.id, userName, userNickName: userName, userSculpture, userAvatar: userSculpture }
    })
    return {
      remind,
      remindShare,
      clockList: remind.clockList ?? [],
      remindTakeTimeList: remind.remindTakeTimeList ?? [],
      remindFeedbackList: remind.remindFeedbackList ?? [],
    }
  },
})
