import type { Id } from './core.ts'

/** A re-visit: a planned appointment that belongs to one case. */
export interface Consultation {
  id: number
  caseId: Id
  /** what the visit is for */
  content: string
  hospitalName: string
  /** read only */
  department?: string
  /** "YYYY-MM-DD hh:mm:ss" */
  consultationTime: string
  /** "2": an entry in the phone's calendar; empty: no reminder */
  remindWay: string
  /** never later than the visit */
  remindTime: string
  /** native ids joined by "," */
  calendarId: string
  localhostId: string
  remark: string
  createBy: Id
  /** its case, joined by the backend */
  cases: { id: Id; caseName: string; nickName: string } | null
}

export type ConsultationForm = Partial<Omit<Consultation, 'id' | 'createBy'>> &
  Pick<Consultation, 'caseId' | 'content' | 'consultationTime'>

export interface ConsultationEndpoints {
  'POST /consultation/addConsultation': { body: ConsultationForm; data: Consultation }
  /** A field that is absent stays as it is. */
  'POST /consultation/updateConsultation': { body: Omit<Partial<Consultation>, 'id'> & { id: Id }; data: null }
  'POST /consultation/deleteConsultation': { body: { id: Id }; data: null }
  'GET /consultation/findByConsultationId': { query: { consultationId: Id }; data: Consultation | null }
  /** Both list the re-visits of a case, whoever made them. */
  'GET /consultation/getAllConsultationList': { query: { caseId: Id }; data: Consultation[] }
  'GET /consultation/getShareConsultationList': { query: { caseId: Id }; data: Consultation[] }
  /** Every re-visit that the user can see. */
  'GET /consultation/getConsultationList': { data: Consultation[] }
  /** Those of one day, "YYYY-MM-DD". */
  'GET /consultation/getConsultationListByDate': { query: { date: string }; data: Consultation[] }
  /** Both days included; they may come without leading zeros. */
  'GET /consultation/getConsultationListByTime': { query: { beginTime: string; endTime: string }; data: Consultation[] }
}
