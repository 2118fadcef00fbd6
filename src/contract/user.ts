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
}

/** A published build and its notes. */
export interface AppVersion {
  /** 1 HarmonyOS app, 3 Android app, 4 iOS app, 5 this web bundle */
  type: number
  version: string
  description: string
}

export interface UserEndpoints {
  /** The new token travels in the reply's header `token`. `accountSource` 3 with empty fields makes a visitor account. */
  'POST /user/login': { body: { phone: string; password: string; accountSource?: number }; data: User }
  'GET /user/getVersionList': { data: AppVersion[] }
  /** Sends an SMS code. */
  'POST /user/getBindCode': { query: { phone: string }; data: null }
  /** Turns the visitor account `id` into a registered one. */
  'POST /user/bindPhone': { query: { code: string }; body: { id: Id; phone: string }; data: User | null }
  /** Counts one use of a feature. */
  'POST /user/addRecord': { body: { recordType: 3; recordName: string }; data: null }
  'GET /remind/getCurrentUserT': { data: User }
  /** Counts one use of a home-screen card. */
  'POST /remind/recordUser': { query: { token: string; cardType: string }; data: null }
  'POST /record/uploadErrorLog': { body: { errorLog: string }; data: null }
}
