import type { Case } from '@/contract/case.ts'
import type { Id } from '@/contract/core.ts'
import type { Mention } from '@/domain/mentions.ts'
import type { Mentionable, MentionableCase } from './mentionSearch.ts'

/** What a note starts from. A record without photos, say, may come without that field, or with null in it. */
export interface NoteStart {
  /** mark-up */
  caseContent?: string | null
  recordTime?: string | null
  /** picture keys joined by "," */
  recordImg?: string | null
}

/** What a free note is about. */
export interface FreeNoteProps {
  /** the question that the empty note asks */
  placeholder: string
  /** what "@" and "#" offer */
  remindList?: readonly Mentionable[] | null
  caseList?: readonly MentionableCase[] | null
  /** the reminder that the note begins with */
  reminderId?: Id | null
}

/** What a record of a case, or one about a reminder, belongs to. */
export interface CaseNoteProps {
  /** what "@" offers: the medicines of the case, or the one reminder */
  remindList?: readonly Mentionable[] | null
  /** the reminder or the case that the editor was opened from */
  reminderId?: Id | null
  caseId?: Id | null
  caseDetail?: Pick<Case, 'id' | 'caseName'> | null
  /** the record that is edited; empty for a new one */
  caseRecordId?: Id | null
  reminderRecordId?: Id | null
  /** the note that the edited record was filed from */
  recordNoteId?: Id | null
  /** a record without any mention may be saved */
  isSelect?: boolean
  /** opens to be read; the first tap begins the writing */
  viewFirst?: boolean
}

/** What can be read of an open note editor, through a reference to it. */
export interface NoteEditor {
  /** the text as mark-up, empty when nothing was written */
  content: string
  imgList: NotePhoto[]
  /** the record time, "2024-3-5 9:07:00" */
  selectTime: string
  /** fills the whole height of the screen */
  isScreen: boolean
  /** the done button was tapped: photos are still on their way, or the note itself */
  isSaving: boolean
}

export interface NotePhoto {
  /** the picture as a data address; empty while it is fetched, or when that failed */
  imgUrl: string
  /** picture key */
  pictureID: string
}

/** What the case note editor hands over. */
export interface CaseNoteResult {
  /** the mentions that were written, in their order */
  ids: Pick<Mention, 'id' | 'denotationChar'>[]
  selectTime: string
  /** the text, with a mention of the case or reminder that a new record belongs to */
  content: string
  /** picture keys, each followed by "," */
  recordPhoto: string
}

/** Picture keys as records keep them: each followed by ",". */
export const photoKeys = (photos: readonly NotePhoto[]): string =>
  photos.map(({ pictureID }) => `${pictureID},`).join('')
