import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { Consultation, ConsultationForm } from '@/contract/consultation.ts'
import { $get, $post, BizError } from '@/shell/http.ts'

/**
 * The re-visits of cases, read and changed in one way by every screen. Each function resolves on success only and
 * shows nothing: a failure has been told centrally by then. An ordinary refusal has not; it rejects as well, with the
 * backend's words as the error's `message` and `bizCode` 401.
 */
async function dataOf<Data>(request: Promise<Reply<Data>>): Promise<Data> {
  const reply = await request
  if (!isSuccess(reply)) throw new BizError(reply?.msg || '操作失败，请重试', reply ?? {}, reply)
  return reply.data
}

const listOf = async (request: Promise<Reply<Consultation[]>>): Promise<Consultation[]> => (await dataOf(request)) ?? []

const done = async (request: Promise<{ data: Reply<unknown> }>): Promise<void> => {
  await dataOf(request.then(({ data }) => data))
}

export const consultationApi = {
  getAllConsultationList: (caseId: Id) => listOf($get('/consultation/getAllConsultationList', { caseId })),
  /** The re-visits of a case. */
  getShareConsultationList: (caseId: Id) => listOf($get('/consultation/getShareConsultationList', { caseId })),
  getConsultationList: () => listOf($get('/consultation/getConsultationList')),
  /** The user's re-visits on a day, "YYYY-MM-DD". */
  getConsultationListByDate: (date: string) => listOf($get('/consultation/getConsultationListByDate', { date })),
  findByConsultationId: (consultationId: Id) => dataOf($get('/consultation/findByConsultationId', { consultationId })),
  addConsultation: (visit: ConsultationForm) => done($post('/consultation/addConsultation', visit)),
  updateConsultation: (visit: Partial<Consultation> & { id: Id }) => done($post('/consultation/updateConsultation', visit)),
  /** Take its entries out of the phone only after this. */
  deleteConsultation: ({ id }: { id: Id }) => done($post('/consultation/deleteConsultation', { id })),
}
