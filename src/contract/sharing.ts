import type { Id } from './core.ts'

/** A member of a shared chest or case. The creator comes first in every list. */
export interface ShareMember {
  /** of the entry; cases do without */
  id?: Id
  /** account id */
  userId: Id
  userName: string
  /** the name the member gave himself */
  userNickName: string
  /** the name under which the viewer keeps that account as a take user */
  nickName?: string
  /** avatar address, empty without one */
  userAvatar: string
  /** account number: 8 hex characters, never an account id */
  userNumId: string
  /** cases only: 1 owner, 2 member who joined, 3 member without the case's menu */
  userRuler?: 1 | 2 | 3
}

/** An account found by its phone or account number. */
export interface FoundUser {
  /** account id */
  id: Id
  userName: string
  nickName?: string
  phone?: string
  userSculpture?: string
  avatar?: string
}

/** What the JSON text `operatorType` of an activity holds; keys that a writer does not fill are absent. */
export interface ActivityText {
  /** chests 1 to 8, cases 1 to 13 */
  type: number
  /** name of what was changed */
  text?: string
  /** name shown when the actor cannot be found */
  pushBy?: string
  /** account number of the member concerned */
  userNumerId?: string
  /** chest, type 8: where the medicines went */
  categoryName?: string
  /** case, type 1: whose case it is */
  caseUser?: string
}

/** Whom to invite: an account's phone number, or its account number as `id`. */
export type Invitee = { phone: string; id?: undefined } | { id: string; phone?: undefined }

/** Answer to an invitation notice: 1 accepts, 2 refuses. */
export type InvitationAnswer = 1 | 2
