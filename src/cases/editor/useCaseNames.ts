import { shallowRef } from 'vue'
import type { Case } from '@/contract/case.ts'
import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { checkCaseName } from './caseForm.ts'

/** The names that are taken: of the user's own cases and of those that others share with him. */
export function useCaseNames() {
  const cases = shallowRef<readonly Case[]>([])

  async function getCaseList() {
    const lists = await Promise.all(([1, 2] as const).map((type) => $read('/case/caseList', { type })))
    cases.value = lists.flatMap((list) => list ?? [])
  }
  void getCaseList()

  /** Tells what is wrong with a name; true: nothing. */
  function isFree(name: string, subject: Pick<Case, 'caseUser' | 'nickName'>, id?: Id): boolean {
    const isTaken = checkCaseName(name, subject, cases.value, id)
    if (isTaken) ToastError('名称有重复，请修改名称！')
    return !isTaken
  }

  return { isFree }
}
