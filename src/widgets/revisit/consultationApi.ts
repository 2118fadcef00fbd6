import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { ConsultationForm } from '@/contract/consultation.ts'
import { secondNumber } from '@/domain/days.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $get, $post, $read, BizError, postInDoubt } from '@/shell/backend/http.ts'
import type { GetOptions } from '@/shell/backend/http.ts'

/**
 * The re-visits of cases, read and changed in one way by every screen. What reads or adds resolves on success only and
 * shows nothing: a failure has been told centrally by then. An ordinary refusal has not; it rejects as well, with the
 * backend's words as the error's `message` and `bizCode` 401.
 */
async function dataOf<Data>(request: Promise<Reply<Data> | undefined>): Promise<Data> {
  const reply = await request
  if (!isSuccess(reply)) throw new BizError(reply?.msg || '操作失败，请重试', reply ?? {}, reply)
  return reply.data
}

/** The backend writes a time with leading zeros and seconds. */
const isSameTime = (a: string, b: string) => secondNumber(a) === secondNumber(b)

export const consultationApi = {
  getAllConsultationList: (caseId: Id) => dataOf($get('/consultation/getAllConsultationList', { caseId })),
  /** The re-visits of a case. */
  getShareConsultationList: (caseId: Id) => dataOf($get('/consultation/getShareConsultationList', { caseId })),
  getConsultationList: () => dataOf($get('/consultation/getConsultationList')),
  /** The user's re-visits on a day, "YYYY-MM-DD". */
  getConsultationListByDate: (date: string) => dataOf($get('/consultation/getConsultationListByDate', { date })),
  findByConsultationId: (consultationId: Id, options?: GetOptions) =>
    dataOf($get('/consultation/findByConsultationId', { consultationId }, options)),
  /** Once, also when the answer is lost: see `$create`. */
  addConsultation: (visit: ConsultationForm) =>
    dataOf(
      $create('/consultation/addConsultation', visit, async () =>
        (await $read('/consultation/getAllConsultationList', { caseId: visit.caseId }))?.filter(
          ({ content, consultationTime }) =>
            content === visit.content && isSameTime(consultationTime, visit.consultationTime),
        ),
      ),
    ),
  /** The request alone: `savedBy` tells what has become of it. */
  updateConsultation: (visit: Partial<ConsultationForm> & { id: Id }) =>
    $post('/consultation/updateConsultation', visit),
  /** The same for `isCarriedOut`. Take its entries out of the phone only after this. */
  deleteConsultation: ({ id }: { id: Id }) => postInDoubt('/consultation/deleteConsultation', { id }),
}
