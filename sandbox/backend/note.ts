/*
 * Answers the requests for notes, for the records of a case and for the lists made from them.
 * Adding or changing a note writes its row first and then calls fileNote, which brings the copies
 * in cases and reminders into line with it. Records can also be written and changed directly, and
 * each such change touches the case. noteFor and recordFor decide who may change an existing row
 * before anything is written.
 */
import type { Id } from '../../src/contract/core.ts'
import type { NoteEndpoints } from '../../src/contract/case.ts'
import { mentionsRecord } from '../../src/domain/mentions.ts'
import type { Account } from './accounts.ts'
import { accounts } from './accounts.ts'
import { caseFor, caseRecords, casesOf, ofCase, touch } from './caseStore.ts'
import type { CaseRecordRow } from './caseStore.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { deleteCaseRecord, fileNote, notes, unfileNotes } from './noteFiling.ts'
import type { NoteRow } from './noteFiling.ts'
import { polish } from './polish.ts'

/**
 * Goes by the author alone: a note that a case owner may change through noteFor still does not
 * appear in his own notebook.
 */
const notesOf = (db: Db, user: Account) => db.rows(notes).filter(({ createBy }) => createBy === user.id)
const textOf = (html: string) => html.replace(/<[^>]*>/g, '')
/**
 * Compares days as text, both ends included, so '2026-03-05 09:07:03' lies within a range ending
 * on '2026-03-05'. Times need leading zeros, and bounds should be plain days: a start with a time
 * of day would shut out its own day.
 */
const isBetween = (time: string, from = '', to = '') => time.slice(0, 10) >= from && (!to || time.slice(0, 10) <= to)

/** A filed note may also be changed by the owner of its case. */
function noteFor(db: Db, user: Account, id: Id): NoteRow {
  const note = known(db.find(notes, id))
  // The list of cases is narrowed to those the user created, so merely having access to a case
  // gives no right to change the notes filed in it.
  const ownCases = new Set(casesOf(db, user).flatMap((row) => (row.createBy === user.id ? [row.id] : [])))
  const isInOwnCase = db.rows(caseRecords).some(({ noteId, caseId }) => noteId === note.id && ownCases.has(caseId))
  if (note.createBy !== user.id && !isInOwnCase) throw new Refusal(1002, '没有操作权限')
  return note
}

/** A record may be changed by its author and by the owner of the case. */
function recordFor(db: Db, user: Account, id: Id): CaseRecordRow {
  const record = known(db.find(caseRecords, id))
  const { createBy } = caseFor(db, user, record.caseId)
  if (record.createBy !== user.id && createBy !== user.id) throw new Refusal(1002, '没有操作权限')
  return record
}

export default handlers<NoteEndpoints>({
  'POST /case/polishNote': ({ body }) => polish(body.note, serverTime().slice(11, 16)),
  'POST /case/addNote': ({ body, db, user }) => {
    const { note, photo, recordTime } = body
    // Taken once, so that a note without a record time gets exactly its creation time.
    const createTime = serverTime()
    const row = db.insert(notes, {
      note,
      photo: photo ?? '',
      recordTime: recordTime || createTime,
      createTime,
      createBy: user.id,
    })
    // Filing needs the id that the insertion gave the row, because the copies refer to it.
    fileNote(db, user, row)
    return row
  },
  'POST /case/updateNote': ({ body, db, user }) => {
    const row = noteFor(db, user, body.id)
    // A missing photo clears the old one, while a missing record time keeps the old time.
    Object.assign(row, { note: body.note, photo: body.photo ?? '', recordTime: body.recordTime || row.recordTime })
    // Files on behalf of the note's author, not of whoever saves. Otherwise a case owner's change
    // would look for mentions among his own cases and reminders.
    fileNote(db, known(db.find(accounts, row.createBy)), row)
    return null
  },
  'POST /case/deleteNote': ({ body, db, user }) => {
    const ids = new Set(body.map(({ id }) => Number(id)))
    // Ids of other people's notes are passed over without an error. Only the notes really removed
    // go on to unfileNotes, so the copies of the others stay.
    const gone = db.remove(notes, ({ id, createBy }) => ids.has(id) && createBy === user.id)
    unfileNotes(
      db,
      gone.map(({ id }) => id),
    )
    return null
  },
  'GET /case/noteList': ({ db, user }) => notesOf(db, user),
  'GET /case/noteFilterList': ({ query, db, user }) =>
    notesOf(db, user).filter(({ note, createTime }) => {
      const isOfCase = !query.caseId || mentionsRecord(note, '#', query.caseId)
      const hasText = textOf(note).includes(query.keyword ?? '')
      // The range applies to the creation time here, whereas the record list goes by the record
      // time.
      return isOfCase && hasText && isBetween(createTime, query.startTime, query.endTime)
    }),
  'GET /case/noteFilterOptions': ({ db, user }) => ({
    caseOptions: casesOf(db, user).map(({ id, caseName }) => ({ value: id, label: caseName })),
  }),

  'POST /case/addCaseRecord': ({ body, db, user }) => {
    const owner = caseFor(db, user, body.caseId)
    const { caseContent, recordPhoto, recordTime } = body
    touch(owner)
    return db.insert(caseRecords, {
      caseId: owner.id,
      caseContent,
      recordPhoto,
      recordTime,
      createBy: user.id,
      noteId: '',
      createTime: serverTime(),
    })
  },
  'POST /case/updateCaseRecord': ({ body, db, user }) => {
    const record = recordFor(db, user, body.id)
    const { caseContent, recordPhoto, recordTime } = body
    // Changes only the copy in the case. If it was filed from a note, the next change of that note
    // overwrites it.
    Object.assign(record, { caseContent, recordPhoto, recordTime })
    touch(caseFor(db, user, record.caseId))
    return null
  },
  'POST /case/deleteCaseRe': ({ query, db, user }) => {
    const record = recordFor(db, user, query.id)
    // Must go through deleteCaseRecord, which remembers the deletion; a bare removal would let the
    // note's next change file the record again.
    deleteCaseRecord(db, record)
    touch(caseFor(db, user, record.caseId))
    return null
  },
  'GET /case/record/list': ({ query, db, user }) => {
    const { keyWord = '', startTime, endTime } = query
    const timeOf = (record: CaseRecordRow) => record.recordTime || record.createTime
    // Newest first, and the larger id first where times are equal, so that pages keep a fixed
    // order.
    const found = db
      .rows(caseRecords)
      .filter(ofCase(caseFor(db, user, query.id)))
      .filter((row) => textOf(row.caseContent).includes(keyWord) && isBetween(timeOf(row), startTime, endTime))
      .sort((a, b) => timeOf(b).localeCompare(timeOf(a)) || b.id - a.id)
    const size = Number(query.pageSize) || 10
    // Pages count from 1: page 3 with 10 to a page starts at index 20, and 21 records make 3
    // pages.
    const first = (Math.max(Number(query.pageNum), 1) - 1) * size
    return { data: found.slice(first, first + size), pages: Math.ceil(found.length / size), total: found.length }
  },
})
