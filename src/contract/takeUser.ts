import type { Id, YesNo } from './core.ts'
import type { PushMessage } from './pushMessage.ts'
import type { InvitationAnswer, Invitee } from './sharing.ts'

/** Whether linked members of a kind may add reminders for this account. */
export interface RemindAllow {
  /** 1 family, 2 medical staff */
  userCategory: 1 | 2
  allow: YesNo
}

/** A person whose medication the account looks after. Exactly one is the account holder, "本人". */
export interface TakeUser {
  id: number
  nickName: string
  /** preset file ("nainai.png"), "default", picture key (holds "/"), public address (holds "community") or empty */
  avatar: string
  isOneself: YesNo
  /** 1 family, 2 medical staff; fixed once created */
  userCategory: 1 | 2
  /** YYYY-MM-DD; an age is kept as 1 January of its year */
  birthday?: string
  remark?: string
  createBy: Id
  /** linked account; empty, "0" and "undefined" stand for none */
  userId?: Id
  /** of the linked account: its own name, picture, number and phone */
  userNickName?: string
  userName?: string
  userAvatar?: string
  userNumId?: string
  phone?: string
  /** other places where older records keep a phone number */
  mobile?: string
  userPhone?: string
  linkPhone?: string
  /** of the linked account: may reminders be added for it? */
  remindAllowList?: RemindAllow[]
}

export interface TakeUserBody {
  nickName: string
  avatar?: string
  userCategory: 1 | 2
  birthday?: string
  remark?: string
}

export interface TakeUserEndpoints {
  /** A new member comes last. */
  'GET /remind/takeUserList': { data: TakeUser[] }
  /** `id` is empty. */
  'POST /remind/addTakeUser': { body: TakeUserBody & { id?: '' }; data: TakeUser }
  /** A birthday that is left out is forgotten, unless the remark changes. */
  'POST /remind/updateTakeUser': { body: Partial<TakeUserBody> & { id: Id }; data: null }
  'POST /remind/deleteTakeUser': { body: { id: Id }; data: null }
  /** Is there a registered account with this phone or account number that may be linked? */
  'GET /remind/checkUser': { query: Invitee; data: null }
  /** Asks that account to be linked to the member `takeUser`. */
  'POST /remind/inviteFamilyUser': { query: Invitee & { takeUser: Id }; data: null }
  /** Answers such a request. */
  'POST /remind/processInvitation': { query: { type: InvitationAnswer }; body: PushMessage; data: null }
  /** Accepts a member link: joins the account `userId` to the inviter's member `id`. */
  'POST /remind/bindUser': { body: { id: Id; userId: Id }; data: null }
  /** Link by which somebody joins his account to the member `takeUserId`, who has none yet. */
  'POST /remind/copyInvite': { query: { takeUserId: Id }; data: string }
  /** Invites whoever scans the code until `expireTime`. The reply is a PNG in Base64. */
  'POST /remind/sharetakeuser/add': { body: { type: 0; userCategory: 1 | 2; expireTime: string }; data: string }
  /** Who may add reminders for this account. */
  'GET /remind/listAllow': { data: RemindAllow[] }
  /** The whole list. */
  'POST /remind/updateAllow': { body: { remindAllowList: RemindAllow[] }; data: null }
}
