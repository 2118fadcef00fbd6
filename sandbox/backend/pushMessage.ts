import type { Id } from '../../src/contract/core.ts'
import type { PushMessage, PushMessageEndpoints } from '../../src/contract/pushMessage.ts'
import type { InvitationAnswer } from '../../src/contract/sharing.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, Refusal } from './define.ts'

interface MessageRow extends Row, PushMessage {
  /** account that it is for */
  userId: number
}

const messages = table<MessageRow>('pushMessages')

/** A notice that asks for no answer. */
export function notify(
  db: Db,
  to: Account,
  notice: Pick<PushMessage, 'message' | 'createBy'> & Partial<PushMessage>,
): void {
  db.insert(messages, { userId: to.id, pushLevel: 0, createTime: serverTime(), updateBy: '', isRead: 0, ...notice })
}

/** Asks an account to join what `about` names; `message` also tells what kind of thing that is. */
export function invite(db: Db, from: Account, to: Account, about: number, message: string): void {
  const { id: createBy } = from
  db.insert(messages, {
    userId: to.id,
    message,
    pushLevel: 1,
    createTime: serverTime(),
    createBy,
    updateBy: about,
    isRead: 0,
  })
}

/** Settles an invitation that this account really got. `about`: the record that it is invited to. */
export function settleInvitation(
  db: Db,
  user: Account,
  id: Id,
  isAccepted: boolean,
): { about: Id; isAccepted: boolean } {
  const own = db.rows(messages).find((row) => row.userId === user.id && row.pushLevel === 1 && row.id === Number(id))
  if (!own) throw new Refusal(401, '邀请已失效')
  own.pushLevel = 0
  return { about: own.updateBy, isAccepted }
}

/** The same by the notice as a whole; tells whether it was accepted. */
export function answerInvitation(db: Db, user: Account, notice: PushMessage, answer: InvitationAnswer): boolean {
  const own = db.rows(messages).find((row) => row.userId === user.id && row.id === Number(notice.id))
  if (own?.updateBy !== Number(notice.updateBy)) throw new Refusal(401, '邀请已失效')
  return settleInvitation(db, user, notice.id, Number(answer) === 1).isAccepted
}

export default handlers<PushMessageEndpoints>({
  'GET /pushMessage/findMessage': ({ db, user }) =>
    db
      .rows(messages)
      .filter(({ userId }) => userId === user.id)
      .reverse(),
  'GET /pushMessage/queryIsRead': ({ db, user }) =>
    db.rows(messages).filter(({ userId, isRead }) => userId === user.id && !isRead).length,
  'POST /pushMessage/readMessage': ({ db, user }) => {
    for (const row of db.rows(messages)) if (row.userId === user.id) row.isRead = 1
    return null
  },
})
