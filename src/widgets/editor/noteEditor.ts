import type { Mention } from '@/domain/mentions.ts'

/** What screens read and write of an open note editor, through a reference to it. */
export interface NoteEditor {
  /** the text as mark-up, empty when nothing was written; set to empty it clears the editor */
  content: string
  imgList: NotePhoto[]
  /** the record time, "2024-3-5 9:07:00" */
  selectTime: string
  /** fills the whole height of the screen */
  isScreen: boolean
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
