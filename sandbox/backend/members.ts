import type { FoundUser, ShareMember } from '../../src/contract/sharing.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db } from './db.ts'
import { takeUsers } from './takeUserStore.ts'

/** A member of a shared chest or case, with the name under which the viewer keeps him. */
export function toShareMember(db: Db, viewer: Account, userId: number, userRuler?: 1 | 2): ShareMember {
  const account = db.find(accounts, userId)
  const kept = db.rows(takeUsers).find((row) => row.createBy === viewer.id && row.userId === userId)
  return {
    id: userId,
    userId,
    userName: account?.userName ?? '未知',
    userNickName: account?.userName ?? '未知',
    nickName: kept?.nickName ?? '',
    userAvatar: account?.userSculpture ?? '',
    userNumId: account?.numberId ?? '',
    ...(userRuler && { userRuler }),
  }
}

export const toFoundUser = ({ id, userName = '', phone, userSculpture }: Account): FoundUser => ({
  id,
  userName,
  phone,
  userSculpture,
})

/** Opened on a phone, the link leads into the app with the invitation. */
export const inviteLink = (kind: 'chest' | 'case' | 'member', id: number) =>
  `https://invite.example/#/invite/${kind}/i=${id}`
