import type { Id } from './core.ts'

/** 1 or "1" means off, anything else on. */
export type PushSwitch = 0 | 1 | '0' | '1'

/** The account's notification switches. */
export interface PushSwitchInfo {
  id?: Id
  /** medication reminders by the app */
  remindOneSwitch: PushSwitch
  remindTwoSwitch: PushSwitch
  /** medicines that run out */
  medicineCountSwitch: PushSwitch
  /** medicines that expire */
  medicineExpirationSwitch: PushSwitch
  wxMessageSwitch?: PushSwitch
}

export interface PushEndpoints {
  /** null for a new account */
  'GET /push/getSwitchInfo': { data: PushSwitchInfo | null }
  /** Creates the account's record. */
  'POST /push/initSwitch': { body: Omit<PushSwitchInfo, 'id'>; data: null }
  /** Notices through the official account. */
  'POST /push/changeWxSwitch': { body: { id?: Id; wxMessageSwitch: PushSwitch }; data: null }
  'POST /push/changeSwitch': { body: PushSwitchInfo; data: null }
}
