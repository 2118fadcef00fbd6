import type { Id } from './core.ts'

/** A sound that reminders may ring with. */
export interface RingTone {
  id: number
  name: string
  /** address of the sound */
  keyValue: string
  /** above 1000 in ms, else in seconds */
  duration: number
  /** "admin": offered to everybody */
  createBy: string
  /** the tone that the account chose last; the same in each entry */
  checkAudioId?: Id
}

export interface SystemEndpoints {
  'GET /system/getAudioList': { data: RingTone[] }
  'POST /system/checkAudio': { body: { id: Id }; data: null }
}
