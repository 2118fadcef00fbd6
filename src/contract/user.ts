import type { Id } from './core.ts'

/** The signed-in account. */
export interface User {
  id: Id
  userName?: string
  phone?: string
  /** 0 password, 1 Huawei account, 3 visitor */
  accountSource: number
  /** avatar address, empty without one */
  userSculpture?: string
  /** YYYY-MM-DD; an age is kept as 1 January of its year */
  birthday?: string | null
  createTime?: string
}

/** A published build and its notes. */
export interface AppVersion {
  /** 1 HarmonyOS app, 3 Android app, 4 iOS app, 5 this web bundle */
  type: number
  version: string
  description: string
}

/** `accountSource` 3 with empty fields makes a visitor account; 1 brings the Huawei account's `huaweiId`. */
export interface LoginBody {
  phone: string
  password: string
  accountSource?: number
  userName?: string
  userSculpture?: string
  huaweiId?: string
  authorizationCode?: string
  /** visitor account that a new account takes over */
  id?: Id | null
}

export interface UserEndpoints {
  /** The new token travels in the reply's header `token`, as for every login. */
  'POST /user/login': { body: LoginBody; data: User }
  /** `id`: visitor account that a new account takes over */
  'POST /user/getLoginCode': { query: { phone: string; id?: Id }; data: null }
  /** Signs in by SMS code. An unknown number gets an account. */
  'POST /user/verificationLogin': {
    query: { phone: string; code: string }
    body: { phone: string; code: string }
    data: User
  }
  'POST /user/getRegisterCode': { query: { phone: string }; data: null }
  /** Registers without signing in. */
  'POST /user/add': {
    query: { code: string }
    body: { phone: string; password: string; userName: string; id?: Id | null }
    data: null
  }
  'POST /user/getVerificationCode': { query: { phone: string }; data: null }
  /** Sets a new password. */
  'POST /user/retrievePassword': { query: { code: string }; body: { phone: string; password: string }; data: null }

  'GET /user/getVersionList': { data: AppVersion[] }
  /** Sends an SMS code. */
  'POST /user/getBindCode': { query: { phone: string }; data: null }
  /** Turns the visitor account `id` into a registered one. */
  'POST /user/bindPhone': { query: { code: string }; body: { id: Id; phone: string }; data: User | null }
  /** Counts one use of a feature. */
  'POST /user/addRecord': { body: { recordType: 3; recordName: string }; data: null }

  'GET /remind/getCurrentUserT': { data: User }
  /** The account number by which other people find the account. Refused with 401 once the login has expired. */
  'GET /remind/getCurrentUser': { data: string }
  /** A birthday that is left out stays as it was. */
  'POST /remind/modifyUserSculpture': {
    body: { id: Id; userName: string; userSculpture: string; birthday?: string }
    data: null
  }
  /** Sends an SMS code to the new number. */
  'POST /remind/getModifyPhoneCode': { query: { phone: string }; data: null }
  /** Refused with 80006 when the code is wrong. */
  'POST /remind/modifyPhone': { query: { phone: string; code: string }; data: null }
  /** Joins the account of a Huawei watch to this one. */
  'POST /remind/syncAccount': { query: { huaweiId: string }; data: null }
  /** Closes the account for good. */
  'POST /remind/logOff': { data: null }
  /** Counts one use of a home-screen card. */
  'POST /remind/recordUser': { query: { token: string; cardType: string }; data: null }
  'POST /record/uploadErrorLog': { body: { errorLog: string }; data: null }
}
