import type { Id } from './core.ts'
import type { Consultation } from './consultation.ts'
import type { Medicine } from './medicine.ts'
import type { PushMessage } from './pushMessage.ts'
import type { Flag } from './qualitative.ts'
import type { InvitationAnswer, Invitee, ShareMember } from './sharing.ts'

/** A record book about one person or pet that the user looks after. */
export interface Case {
  id: number
  caseName: string
  /** record time that the user chose; read `createTime` where it is empty */
  caseTime: string
  createTime: string
  /** moves with every change */
  updateTime: string
  /** account id of the owner */
  createBy: Id
  /** take user the case is about */
  caseUser: Id
  /** that take user's name, "本人" for the user himself */
  nickName: string
  /** template: -1 standard, 1 to 6 */
  modelId: number
  /** picture keys and their names, each joined by ";" in the same order */
  casePhoto: string
  casePhotoName: string
  /** the owner first; may be missing in old cases */
  userList?: ShareMember[]
  /** case lists only: the latest re-visit */
  latestConsultation?: Pick<Consultation, 'id' | 'content' | 'consultationTime'>
}

/** One whole case, with all its lists. */
export interface CaseDetail extends Case {
  caseRecordList: CaseRecord[]
  /** the prescription */
  medicineList: Medicine[]
  /** bound indicators with their values */
  flagList: Flag[]
  userList: ShareMember[]
  shareCaseRecordList: CaseActivity[]
  /** the caller may do with the indicators what the owner may */
  isCaseUser: boolean
}

/** What a caller sends of a case; a field that is absent stays as it is. */
export type CaseForm = Partial<Omit<Case, 'id'>> & {
  /** template, and on creation the kinds of indicators to bind */
  flagModel?: { id: number; tagList?: { type: string }[] }
  addMedicineList?: []
  caseRecordList?: unknown[]
}

/** A dated entry of a case. */
export interface CaseRecord {
  id: number
  caseId: Id
  /** mark-up with mentions; "已停服,<reminder id>" marks a stopped reminder */
  caseContent: string
  /** picture keys, each followed by "," */
  recordPhoto: string
  /** read `createTime` where it is empty */
  recordTime: string
  createTime: string
  /** account id of the author; empty in old records */
  createBy: Id
  /** the note it was filed from; empty for a record written under the case itself */
  noteId: Id
}

/** An entry of the user's notebook. */
export interface Note {
  id: number
  /** mark-up; a "#" mention files it under that case, an "@" mention under that reminder */
  note: string
  /** picture keys, each followed by "," */
  photo: string
  recordTime: string
  createTime: string
}

/** What a note editor hands over; `recordTime` may come without leading zeros. */
export type NoteForm = Pick<Note, 'note' | 'photo' | 'recordTime'>

export interface CaseActivity {
  caseId: Id
  /** account id of the person it is attributed to */
  operatorName: Id
  /** JSON text of an `ActivityText` */
  operatorType: string
  /** set by the backend */
  createTime: string
}

/** Binds an indicator to a case. */
export interface CaseFlag {
  caseId: Id
  flagId: Id
}

export interface CaseEndpoints {
  /** 1: own cases, 2: cases that others share with the user. */
  'GET /case/caseList': { query: { type: 1 | 2; content?: string }; data: Case[] }
  'GET /case/caseDetail': { query: { id: Id }; data: CaseDetail | null }
  /** The kinds of indicators that each template starts with. */
  'GET /case/caseModelList': { data: { id: number; tagList: { type: string }[] }[] }
  'POST /case/addCase': { body: CaseForm & { caseName: string }; data: Case }
  'POST /case/updateCase': { body: CaseForm & { id: Id }; data: null }
  'POST /case/deleteCase': { body: { id: Id }; data: null }

  'POST /case/addCaseMe': { query: { caseId: Id; medicineId: Id }; data: null }
  'POST /case/deleteCaseMe': { query: { caseId: Id; medicineId: Id }; data: null }
  'POST /case/addFlag': { body: CaseFlag[]; data: null }
  'POST /case/deleteFlag': { body: CaseFlag[]; data: null }

  'POST /case/caseBindUser': { body: { caseId: Id; userId: Id; userRuler: 1 | 2 }; data: null }
  /** Removes a member, or lets the user himself leave. */
  'POST /case/deleteCaseUser': { body: { caseId: Id; userId: Id }; data: null }
  'POST /case/inviteCaseUser': { query: Invitee & { caseId: Id }; data: null }
  /** The reply is the invitation link. */
  'POST /case/copyInvite': { query: { caseId: Id }; data: string }
  'POST /case/processInvitation': { query: { type: InvitationAnswer }; body: PushMessage; data: null }
  /** Adds to the activity log; despite its name it writes no process record. */
  'POST /case/caseRecord': { body: Omit<CaseActivity, 'createTime'>; data: null }
}

export interface NoteEndpoints {
  /** The reply is the suggested text; empty when there is nothing to improve. */
  'POST /case/polishNote': { body: { note: string }; data: string }
  'POST /case/addNote': { body: NoteForm; data: Note }
  'POST /case/updateNote': { body: NoteForm & { id: Id }; data: null }
  'POST /case/deleteNote': { body: { id: Id }[]; data: null }
  /** Oldest first. */
  'GET /case/noteList': { data: Note[] }
  /** Days are "YYYY-MM-DD", both included. */
  'GET /case/noteFilterList': {
    query: { keyword: string; caseId?: Id; startTime?: string; endTime?: string }
    data: Note[]
  }
  'GET /case/noteFilterOptions': { data: { caseOptions: { value: Id; label: string }[] } }

  'POST /case/addCaseRecord': {
    body: Pick<CaseRecord, 'caseId' | 'caseContent' | 'recordTime' | 'recordPhoto'>
    data: CaseRecord
  }
  'POST /case/updateCaseRecord': {
    body: { id: Id } & Pick<CaseRecord, 'caseId' | 'caseContent' | 'recordTime' | 'recordPhoto'>
    data: null
  }
  'POST /case/deleteCaseRe': { query: { id: Id }; data: null }
  /** Newest first; pages count from 1. The search text's key has a capital W. */
  'GET /case/record/list': {
    query: { id: Id; pageNum: number; pageSize: number; keyWord?: string; startTime?: string; endTime?: string }
    data: { data: CaseRecord[]; pages: number; total: number }
  }
}
