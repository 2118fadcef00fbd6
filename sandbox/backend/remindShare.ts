/*
 * Gives other accounts access to reminders, directly, by a link code or by an accepted invitation.
 * All three ways end in share, which keeps one member row per reminder and account. What a member
 * may then do is decided by sharersOf and remindFor, which read those rows. Changing or removing
 * other members needs the 'own' right, while leaving concerns only the account's own row.
 */
import { randomBytes } from 'node:crypto'
import { sameId } from '../../src/contract/core.ts'
import type { RemindShareEndpoints, RemindShareUser } from '../../src/contract/remindShare.ts'
import { accounts } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { settleInvitation } from './pushMessage.ts'
import { remindFor, reminds, sharersOf, shares } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

/**
 * What a link stands for: the reminders and the edit right chosen when it was made. Binding does
 * not use the code up, so several accounts can join with it.
 */
interface ShareCode extends Row {
  code: string
  remindIds: number[]
  isEdit: boolean
}

const shareCodes = table<ShareCode>('remindShareCodes')

/** Shares the reminder with an account, and tells whether it needed that: who takes or made it sees it anyway. */
function share(db: Db, remind: RemindRow, userId: number, rights: { isEdit: boolean; isPush: boolean }): boolean {
  // Share types 0 and 1 are the creator and the taker; a member, type 2, goes on and gets the new
  // rights.
  if (sharersOf(db, remind).some(({ id, shareType }) => id === userId && shareType !== 2)) return false
  const member = db.rows(shares).find((row) => row.remindId === remind.id && row.userId === userId)
  if (member) Object.assign(member, rights)
  else db.insert(shares, { remindId: remind.id, userId, ...rights })
  return true
}

/** Everybody who sees the reminder, with his account's name and picture. */
export function shareUsersOf(db: Db, remind: RemindRow): RemindShareUser[] {
  return sharersOf(db, remind).map((sharer) => {
    const { userName = '未知', userSculpture = '' } = db.find(accounts, sharer.id) ?? {}
    return { ...sharer, userId: sharer.id, userName, userNickName: userName, userSculpture, userAvatar: userSculpture }
  })
}

export default handlers<RemindShareEndpoints>({
  'POST /remind/share/add': ({ body, db, user }) => {
    // Checked for every reminder before either branch, so one refusal means that nothing is
    // shared.
    const shared = body.remindIdList.map((id) => remindFor(db, user, id))
    const { isEdit } = body
    if (body.type === 1) {
      const code = randomBytes(8).toString('hex')
      db.insert(shareCodes, { code, remindIds: shared.map(({ id }) => id), isEdit })
      return code
    }
    const result = { successUserIds: [] as number[], skippedUserIds: [] as number[] }
    // Going through the accounts drops unknown ids from both result lists and counts a repeated id
    // once.
    for (const { id } of db.rows(accounts).filter((row) => body.userIdList?.some((userId) => sameId(userId, row.id)))) {
      const isPush = body.userItems?.some((item) => sameId(item.userId, id) && item.isPush) ?? false
      // The filter also does the sharing. If an account made one of two reminders, only the other
      // is needed, and the account still counts as a success.
      const needed = shared.filter((remind) => share(db, remind, id, { isEdit, isPush }))
      result[needed.length ? 'successUserIds' : 'skippedUserIds'].push(id)
    }
    return result
  },
  'GET /remind/share/bind': ({ query, db, user }) => {
    if (query.messageId !== undefined) {
      const { about, isAccepted } = settleInvitation(db, user, query.messageId, String(query.accept) === 'true')
      if (isAccepted) share(db, known(db.find(reminds, about)), user.id, { isEdit: false, isPush: false })
      return null
    }
    const link = db.rows(shareCodes).find(({ code }) => code === query.code)
    const shared = db.rows(reminds).filter(({ id }) => link?.remindIds.includes(id))
    // Deleted reminders drop out of a link: with one of three gone the other two are bound, and
    // only with none left is it refused.
    if (!link || !shared.length) throw new Refusal(401, '分享已失效')
    for (const remind of shared) share(db, remind, user.id, { isEdit: link.isEdit, isPush: false })
    return null
  },
  'GET /remind/share/user/get': ({ query, db, user }) => shareUsersOf(db, remindFor(db, user, query.remindId, 'see')),
  'POST /remind/share/user/edit': ({ body, db, user }) => {
    const { id: remindId } = remindFor(db, user, body.remindId, 'own')
    const member = known(db.rows(shares).find((row) => row.remindId === remindId && sameId(row.userId, body.userId)))
    Object.assign(member, { isEdit: body.isEdit, isPush: body.isPush })
    return null
  },
  'POST /remind/share/user/delete': ({ body, db, user }) => {
    const { id: remindId } = remindFor(db, user, body.remindId, 'own')
    db.remove(shares, (row) => row.remindId === remindId && sameId(row.userId, body.userId))
    return null
  },
  'POST /remind/share/user/exit': ({ body, db, user }) => {
    // No remindFor here, so leaving also works while the reminder is in the recycle bin.
    db.remove(shares, ({ remindId, userId }) => sameId(remindId, body.remindId) && userId === user.id)
    return null
  },
})
