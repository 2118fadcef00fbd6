/*
 * Manages the people an account plans medicines for and their links to accounts of their own. A
 * member starts as a plain row; it is linked when the other person accepts an invitation or binds
 * himself, and both ways end in link, which sets userId. Deleting a member undoes the sharing
 * between the two accounts before the link is cleared. The permissions for being cared for are
 * kept on the account itself, not on the member.
 */
import type { Id } from '../../src/contract/core.ts'
import type { RemindAllow, TakeUser, TakeUserEndpoints } from '../../src/contract/takeUser.ts'
import { accountOf, accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import { caseMembers, cases } from './caseStore.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { endMembership } from './medicineChest.ts'
import { chests } from './medicineStore.ts'
import { inviteLink } from './members.ts'
import { answerInvitation, invite } from './pushMessage.ts'
import { qrCode } from './qrCode.ts'
import { reminds, shares } from './remindStore.ts'
import { membersOf, oneself, takeUsers } from './takeUserStore.ts'
import type { TakeUserRow } from './takeUserStore.ts'

/** Everybody may be cared for by both kinds of people until he says otherwise. */
const allowAll: RemindAllow[] = [
  { userCategory: 1, allow: true },
  { userCategory: 2, allow: true },
]

/**
 * Account details are added at reading time, so a changed name or picture shows at once. Without a
 * linked account those fields are absent and userId is an empty string.
 */
export function toTakeUser(db: Db, row: TakeUserRow): TakeUser {
  const linked = db.find(accounts, row.userId)
  return {
    ...row,
    userId: row.userId ?? '',
    ...(linked && {
      userName: linked.userName,
      userNickName: linked.userName,
      userAvatar: linked.userSculpture,
      userNumId: linked.numberId,
      phone: linked.phone,
      remindAllowList: linked.remindAllowList ?? allowAll,
    }),
  }
}

/**
 * Searches only the caller's own members, so an id belonging to someone else is treated like one
 * that doesn't exist.
 */
function ownMember(db: Db, account: Account, id: Id): TakeUserRow {
  return known(membersOf(db, account).find((row) => row.id === Number(id)))
}

function registered(db: Db, invitee: { phone?: string; id?: string }): Account {
  const account = accountOf(db, invitee)
  if (!account) throw new Refusal(401, '该用户未注册')
  return account
}

/** An account is linked to one of the owner's members at most, the owner's own to himself. */
function refuseLinked(db: Db, owner: number, account: Account): void {
  // Deleting a member clears its userId, so the same account can be linked again later through
  // another member.
  const isLinked = db.rows(takeUsers).some(({ createBy, userId }) => createBy === owner && userId === account.id)
  if (isLinked || owner === account.id) throw new Refusal(401, '该成员已存在')
}

/**
 * The state is checked at the moment of linking, because the member may have been linked or
 * deleted since the invitation went out.
 */
function link(db: Db, member: TakeUserRow, account: Account): void {
  refuseLinked(db, member.createBy, account)
  if (member.userId || member.isDeleted) throw new Refusal(401, '邀请已失效')
  member.userId = account.id
}

/** What the two shared ends, reminders, chests and cases; what each of them made stays. */
function stopSharing(db: Db, one: number, other: number): void {
  // Sharing can run both ways, so each account is once the owner and once the guest.
  for (const [owner, guest] of [
    [one, other],
    [other, one],
  ] as const) {
    for (const chest of db.rows(chests)) if (chest.createBy === owner) endMembership(db, chest, guest)
    db.remove(caseMembers, ({ caseId, userId }) => userId === guest && db.find(cases, caseId)?.createBy === owner)
  }
  db.remove(shares, ({ remindId, userId }) => {
    // A share names only the reminder and the guest, so the owner comes from the reminder. If that
    // no longer exists, owner is undefined and the share stays.
    const owner = db.find(reminds, remindId)?.createBy
    return (owner === one && userId === other) || (owner === other && userId === one)
  })
}

export default handlers<TakeUserEndpoints>({
  'GET /remind/takeUserList': ({ db, user }) => membersOf(db, user).map((row) => toTakeUser(db, row)),
  'POST /remind/addTakeUser': ({ body, db, user }) => {
    const { nickName, avatar = 'default', userCategory, birthday, remark } = body
    if (!nickName?.trim()) throw new Refusal(401, '姓名不能为空')
    // The account holder comes first, the newest member last.
    oneself(db, user)
    const row = { nickName, avatar, userCategory, birthday, remark, createBy: user.id, isOneself: '0' as const }
    return toTakeUser(db, db.insert(takeUsers, row))
  },
  'POST /remind/updateTakeUser': ({ body, db, user }) => {
    const member = ownMember(db, user, body.id)
    // Fields left out of the request keep their present value.
    const { nickName = member.nickName, avatar = member.avatar, remark = member.remark } = body
    // The member sheet leaves out an unknown age; who changes the remark knows nothing of ages.
    const birthday = body.birthday ?? (remark === member.remark ? undefined : member.birthday)
    // A request with just a new nickName clears the birthday, since the remark is unchanged; one
    // with a new remark and no birthday keeps it.
    Object.assign(member, { nickName, avatar, remark, birthday })
    return null
  },
  'POST /remind/deleteTakeUser': ({ body, db, user }) => {
    const member = ownMember(db, user, body.id)
    if (member.isOneself === '1') throw new Refusal(401, '不能删除本人')
    // Must come before the next step, which clears the userId needed here. The row itself stays,
    // marked as deleted.
    if (member.userId) stopSharing(db, user.id, member.userId)
    Object.assign(member, { isDeleted: true, userId: undefined })
    return null
  },
  'GET /remind/checkUser': ({ query, db, user }) => {
    // An unregistered person is refused first, then one already linked or the caller himself; null
    // means that the invitation can go ahead.
    refuseLinked(db, user.id, registered(db, query))
    return null
  },
  'POST /remind/inviteFamilyUser': ({ query, db, user }) => {
    const member = ownMember(db, user, query.takeUser)
    invite(db, user, registered(db, query), member.id, `${user.userName}邀请你成为TA的家庭成员`)
    return null
  },
  'POST /remind/processInvitation': ({ query, body, db, user }) => {
    const accepted = answerInvitation(db, user, body, query.type)
    // The caller is the invited person, so the member belongs to someone else and ownMember would
    // not find it. updateBy carries the member's id here.
    if (accepted) link(db, known(db.find(takeUsers, body.updateBy)), user)
    return null
  },
  'POST /remind/bindUser': ({ body, db, user }) => {
    link(db, known(db.find(takeUsers, body.id)), user)
    return null
  },
  'POST /remind/copyInvite': ({ query, db, user }) => {
    const member = ownMember(db, user, query.takeUserId)
    // A link is only given out for a member without an account, as link would refuse it later
    // anyway.
    if (member.userId) throw new Refusal(401, '该成员已关联账号')
    return inviteLink('member', member.id)
  },
  'POST /remind/sharetakeuser/add': async ({ body: { userCategory, expireTime }, user }) => {
    // The expiry time is encoded because characters such as a space or "+" would change their
    // meaning in a query.
    const { png } = await qrCode(
      `https://invite.example/family/${user.numberId}?kind=${userCategory}&until=${encodeURIComponent(expireTime)}`,
    )
    return Buffer.from(png).toString('base64')
  },
  'GET /remind/listAllow': ({ user }) => user.remindAllowList ?? allowAll,
  'POST /remind/updateAllow': ({ body, user }) => {
    // Built from allowAll, so both categories are stored whatever the request holds. A list with
    // only category 1 allowed gives true for 1 and false for 2, whereas an account that never
    // saved anything allows both.
    user.remindAllowList = allowAll.map(({ userCategory }) => {
      const asked = body.remindAllowList.find((each) => Number(each.userCategory) === userCategory)
      return { userCategory, allow: Boolean(asked?.allow) }
    })
    return null
  },
})
