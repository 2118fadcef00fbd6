import { randomBytes } from 'node:crypto'
import type { RemindShareEndpoints } from '../../src/contract/remindShare.ts'
import type { Row } from './db.ts'
import { table } from './db.ts'
import { handlers, Refusal } from './define.ts'
import { remindFor, shares, sharersOf } from './remindStore.ts'

interface ShareCode extends Row {
  code: string
  remindIds: number[]
  isEdit: boolean
}

const shareCodes = table<ShareCode>('remindShareCodes')

export default handlers<RemindShareEndpoints>({
  'POST /remind/share/add': ({ body, db, user }) => {
    const reminds = body.remindIdList.map((id) => remindFor(db, user, id))
    if (body.type === 1) {
      const code = randomBytes(8).toString('hex')
      db.insert(shareCodes, { code, remindIds: reminds.map(({ id }) => id), isEdit: body.isEdit })
      return code
    }
    const result = { successUserIds: [] as number[], skippedUserIds: [] as number[] }
    for (const userId of new Set((body.userIdList ?? []).map(Number))) {
      const unaware = reminds.filter((remind) => !sharersOf(db, remind).some(({ id }) => id === userId))
      const isPush = body.userItems?.find((item) => Number(item.userId) === userId)?.isPush ?? false
      for (const { id } of unaware) db.insert(shares, { remindId: id, userId, isEdit: body.isEdit, isPush })
      ;(unaware.length ? result.successUserIds : result.skippedUserIds).push(userId)
    }
    return result
  },
  'GET /remind/share/bind': ({ query, db, user }) => {
    const share = db.rows(shareCodes).find(({ code }) => code === query.code)
    if (!share) throw new Refusal(401, '分享已失效')
    for (const remindId of share.remindIds) {
      const known = db.rows(shares).some((row) => row.remindId === remindId && row.userId === user.id)
      if (!known) db.insert(shares, { remindId, userId: user.id, isEdit: share.isEdit, isPush: false })
    }
    return null
  },
  'POST /remind/share/user/exit': ({ body, db, user }) => {
    db.remove(shares, ({ remindId, userId }) => remindId === Number(body.remindId) && userId === user.id)
    return null
  },
})
