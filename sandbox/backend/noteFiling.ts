import type { Note } from '../../src/contract/case.ts'
import type { RemindFeedback } from '../../src/contract/remindFeedback.ts'
import { mentionsRecord } from '../../src/domain/mentions.ts'
import type { Account } from './accounts.ts'
import { caseRecords, casesOf, touch } from './caseStore.ts'
import type { CaseRecordRow } from './caseStore.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { feedbacks, remindsOf } from './remindStore.ts'

export interface NoteRow extends Row, Note {
  createBy: number
}

export const notes = table<NoteRow>('notes')
/** cases and reminders from which a note's record was deleted: it does not come back with the next change of the note */
const unfiled = table<Row & { noteId: number; caseId?: number; remindId?: number }>('unfiledNotes')

/**
 * Files a note under each case and each reminder that it mentions. What was filed follows the note; once a mention
 * is gone, the filing ends. The note itself always stays in the notebook.
 */
export function fileNote(db: Db, author: Account, note: NoteRow): void {
  const isMentioned = (kind: '#' | '@', id: number) => mentionsRecord(note.note, kind, id)

  db.remove(
    unfiled,
    ({ noteId, caseId, remindId }) =>
      noteId === note.id && !(caseId ? isMentioned('#', caseId) : isMentioned('@', remindId!)),
  )
  const left = db.rows(unfiled).filter(({ noteId }) => noteId === note.id)

  const record = { caseContent: note.note, recordPhoto: note.photo, recordTime: note.recordTime }
  db.remove(caseRecords, ({ noteId, caseId }) => noteId === note.id && !isMentioned('#', caseId))
  for (const row of casesOf(db, author).filter(
    ({ id }) => isMentioned('#', id) && !left.some(({ caseId }) => caseId === id),
  )) {
    const filed = db.rows(caseRecords).find(({ noteId, caseId }) => noteId === note.id && caseId === row.id)
    if (filed) Object.assign(filed, record)
    else
      db.insert(caseRecords, {
        ...record,
        caseId: row.id,
        noteId: note.id,
        createBy: author.id,
        createTime: serverTime(),
      })
    touch(row)
  }

  const feedback = { effectDesc: note.note, recordPhoto: note.photo, takeDetailTime: note.recordTime }
  db.remove(feedbacks, ({ noteId, remindId }) => noteId === note.id && !isMentioned('@', remindId))
  for (const { id } of remindsOf(db, author).filter(
    ({ id }) => isMentioned('@', id) && !left.some(({ remindId }) => remindId === id),
  )) {
    const filed = db.rows(feedbacks).find((row) => row.noteId === note.id && row.remindId === id)
    if (filed) Object.assign(filed, feedback)
    else
      db.insert(feedbacks, { ...feedback, remindId: id, noteId: note.id, recordStatus: '1', createTime: serverTime() })
  }
}

/** Takes a record out of its case. Where it was filed from a note, that stays in the notebook. */
export function deleteCaseRecord(db: Db, record: CaseRecordRow): void {
  db.remove(caseRecords, (row) => row === record)
  if (record.noteId) db.insert(unfiled, { noteId: Number(record.noteId), caseId: record.caseId })
}

/** Takes a record out of its reminder, in the same way. */
export function deleteRemindRecord(db: Db, record: RemindFeedback): void {
  db.remove(feedbacks, (row) => row === record)
  if (record.noteId) db.insert(unfiled, { noteId: Number(record.noteId), remindId: record.remindId })
}

/** A deleted note leaves no copies behind. */
export function unfileNotes(db: Db, ids: number[]): void {
  const gone = new Set<unknown>(ids)
  db.remove(caseRecords, ({ noteId }) => gone.has(noteId))
  db.remove(feedbacks, ({ noteId }) => gone.has(noteId))
}
