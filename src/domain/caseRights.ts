import type { CaseDetail, CaseRecord } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'

/**
 * What an account may do in a case. Without an entry among its members nobody has a part in it, but everybody may read. An
 * old case has no members before its owner opens the list of cases: it is his.
 */
export function caseRights(
  {
    userList,
    isCaseUser,
    createBy,
  }: Pick<CaseDetail, 'userList' | 'isCaseUser'> & Partial<Pick<CaseDetail, 'createBy'>>,
  accountId: Id | null,
) {
  const mine = userList.find(({ userId }) => sameId(userId, accountId))
  const isOwner = userList.length ? Number(mine?.userRuler) === 1 : sameId(createBy, accountId)
  return {
    isOwner,
    hasMenu: Number(mine?.userRuler) !== 3,
    /** bind and unbind indicators, record values and doses */
    canEditMetric: isOwner || Boolean(isCaseUser),
    /** the record as `shownRecords` has prepared it */
    canChangeRecord: (record: Pick<CaseRecord, 'createBy'>) =>
      isOwner || (mine !== undefined && sameId(record.createBy, accountId)),
  }
}
export type CaseRights = ReturnType<typeof caseRights>
