import type { Id } from './core.ts'

/** One account that sees a reminder. */
export interface RemindShareUser {
  /** account id */
  id: Id
  userId?: Id
  /** 0 creator, 1 taker, 2 member */
  shareType: 0 | 1 | 2
  /** may change the reminder and clock in */
  isEdit?: boolean
  /** is told at each take time */
  isPush?: boolean
  userName: string
  userNickName?: string
  /** the viewer's own name for that person */
  nickName?: string
  userSculpture: string
  userAvatar?: string
}

export interface RemindShareBody {
  /** 0: with the users listed; 1: by a code that a link carries */
  type: 0 | 1
  isEdit: boolean
  userCategory: 1 | 2
  remindIdList: Id[]
  userIdList?: Id[]
  userItems?: { userId: Id; isPush: boolean; name: string }[]
}

/** Users who see their own medication anyway are skipped. */
export interface RemindShareResult {
  successUserIds: Id[]
  skippedUserIds: Id[]
}

export interface RemindShareEndpoints {
  /** The code as text or in a record for type 1, the result for type 0. */
  'POST /remind/share/add': { body: RemindShareBody; data: string | { shareCode: string } | RemindShareResult }
  /** Joins this account to the reminders of a share code, or answers the invitation of a notice. */
  'GET /remind/share/bind': {
    query:
      { code: string; messageId?: undefined; accept?: undefined } | { messageId: Id; accept: boolean; code?: undefined }
    data: null
  }
  /** Creator, taker and members; one entry where creator and taker are the same. */
  'GET /remind/share/user/get': { query: { remindId: Id }; data: RemindShareUser[] }
  /** Both are for creator and taker only, and concern members. */
  'POST /remind/share/user/edit': {
    query: { remind: Id }
    body: { remindId: Id; userId: Id; isEdit: boolean; isPush: boolean }
    data: null
  }
  'POST /remind/share/user/delete': { body: { remindId: Id; userId: Id }; data: null }
  /** Leaves a reminder that another account shares. */
  'POST /remind/share/user/exit': { body: { remindId: Id }; data: null }
}
