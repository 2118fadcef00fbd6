import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'

/** What an account may do in a case. Without an entry among its members nobody has a part in it, but everybody may read. */
export function caseRights(
  { userList, isCaseUser }: Pick<CaseDetail, 'userList' | 'isCaseUser'>,
  accountId: Id | null,
) {
  const mine = userList.find(({ userId }) => sameId(userId, accountId))
  const isOwner = Number(mine?.userRuler) === 1
  return {
    isOwner,
    hasMenu: Number(mine?.userRuler) !== 3,
    /** bind and unbind indicators, record values and doses */
    canEditMetric: isOwner || Boolean(isCaseUser),
    /** the record as `shownRecords` has prepared it */
    canChangeRecord: ({ createBy }: Pick<CaseRecord, 'createBy'>) =>
      isOwner || (mine !== undefined && sameId(createBy, accountId)),
  }
}
export type CaseRights = ReturnType<typeof caseRights>
