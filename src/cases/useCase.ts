import { computed, reactive } from 'vue'
import type { CaseDetail, CaseForm } from '@/contract/case.ts'
import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import { $find, $get, noRecord, postInDoubt } from '@/shell/backend/http.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { caseTemplateOf } from '@/widgets/case/caseTemplates.ts'
import { readCaseModel } from '@/widgets/case/caseViewPrefs.ts'
import { caseRights } from '@/domain/caseRights.ts'

/**
 * One case with all that belongs to it, for a screen that shows it:
 *
 *     const record = useCase(caseId)
 *     await record.read()                          // false: it has failed, `hasFailed`, and `data` is what it was
 *     await record.change((stored) => ({ casePhoto: ... }))   // see `changeCase`; the screen shows it at once
 *     record.show((shown) => ({ ...shown, medicineList: ... })) // after a change by another request
 */
export function useCase(caseId: Id) {
  const reading = useReading(
    () => readCase(caseId, { saysGone: true }),
    ({ msg }) => ToastError(msg),
  )
  const modelId = computed(() => readCaseModel(caseId, reading.data?.modelId))

  async function change(by: (stored: CaseDetail) => CaseChanges): Promise<CaseDetail | undefined> {
    const changed = await changeCase(caseId, by)
    if (changed) reading.change(() => changed)
    return changed
  }

  return reactive({
    data: computed(() => reading.data),
    hasFailed: computed(() => reading.hasFailed),
    read: reading.read,
    show: reading.change,
    change,
    rights: computed(() => caseRights(reading.data ?? { userList: [], isCaseUser: false }, accountId())),
    modelId,
    template: computed(() => caseTemplateOf(modelId.value)),
  })
}
export type ShownCase = ReturnType<typeof useCase>

async function readCase(id: Id, options?: GetOptions): Promise<Reply<CaseDetail>> {
  const reply = await $get('/case/caseDetail', { id }, options)
  return isSuccess(reply) ? { ...reply, data: reply.data ?? noRecord('这个诊籍已经不在了', options) } : reply
}

type CaseChanges = Omit<CaseForm, 'addMedicineList' | 'caseRecordList' | 'userList'>

let latestChange: Promise<unknown> = Promise.resolve()

/**
 * Changes a case as it is stored by now, since another member may have changed it while it was shown here. Changes follow
 * one another. Resolves to the case with its changes, or to undefined when the user has been told why not.
 */
export function changeCase(id: Id, by: (stored: CaseDetail) => CaseChanges): Promise<CaseDetail | undefined> {
  const turn = latestChange.then(async () => {
    const read = await readCase(id)
    if (!isSuccess(read)) return void ToastError(read.msg)
    const { caseUser, caseName, caseTime } = read.data
    const changes = by(read.data)
    const request = postInDoubt('/case/updateCase', { id, caseUser, caseName, caseTime, ...changes })
    // Whoever tried again after a lost answer would have his photos twice.
    const isStored = async () => {
      const now = await $find('/case/caseDetail', { id }, { isUnseen: true })
      return Boolean(now) && JSON.stringify({ ...now, ...changes }) === JSON.stringify(now)
    }
    if (!(await isCarriedOut(request, isStored))) return undefined
    tellScreens('cases')
    return { ...read.data, ...changes }
  })
  const told = turn.catch(() => undefined)
  latestChange = told
  return told
}
