import type { Id } from '@/contract/core.ts'
import type { LocalReminderPayload } from '@/contract/native.ts'

/** What a phone notes of the entries that it holds for a record: the words in which its calendar and reminders are spoken of. */

/** The two places of a phone that hold entries. */
export type Place = 'calendar' | 'local'

/** The native ids of a record's entries, joined by ",": the form in which records keep them. */
export interface NativeIds {
  calendarId: string
  localhostId: string
}

/** A record whose entries are in the phone. */
export interface Holder {
  kind: 'remind' | 'drink' | 'consultation'
  /** missing: not stored yet */
  id?: Id
  /** fields by which a new record is found, should the answer to its request be lost */
  marks?: Record<string, unknown>
  /** native ids as the record keeps them */
  calendarId?: string
  localhostId?: string
  /** its entries belong in another person's phone: this one makes and removes none */
  isElsewhere?: boolean
}

/** The entries of one record. It stays, without any, while the record is paused or ended and may be restarted. */
export interface HeldEntries extends NativeIds, Pick<Holder, 'kind' | 'id' | 'marks'> {
  account: Id | null
  /** for which times, days and doses */
  madeFor: string
  /** what the phone has refused last, and on which day: it is not asked for it again before the next */
  triedFor?: string
  /** what the local reminders were made from, to make them again */
  local?: LocalReminderPayload
  /** "never": the user wants none in this phone's calendar; "asCopy": only if he wants what other phones enter, see `copies.ts` */
  entersCalendar?: 'never' | 'asCopy'
  /** what the record named in their place when this phone last had its say: another one's entries, or that nobody has any */
  othersId?: string
  /** the day on which the record was first missing from the list */
  missedOn?: string
}

/** New entries of which nobody knows yet whether the backend has stored them. Written down before it is asked. */
export interface OpenChange {
  key: string
  /** when the request left that is to store them */
  since: number
  /** it has not left yet: should the application end now, nothing was stored */
  isUnsent?: boolean
  old: HeldEntries
  next: HeldEntries
  /** no more than the ids was to be stored: that may be sent again */
  isOfIdsOnly: boolean
}
