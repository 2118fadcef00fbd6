import { computed, ref, shallowRef } from 'vue'
import type { Case } from '@/contract/case.ts'
import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { $get } from '@/shell/http.ts'
import type { RemindForm } from '../form/remindForm.ts'
import type { TakeUsersEditor } from './useTakeUsers.ts'

/** The case that the reminder belongs to. */
export function useCases(form: RemindForm, takeUsers: TakeUsersEditor) {
  const caseList = shallowRef<Case[]>([])
  const caseName = ref('')
  /** the cases of the person who takes the medicine */
  const offeredCases = computed(() => caseList.value.filter(({ nickName }) => nickName === form.takeUserName))

  async function getCaseList() {
    const reply = await $get('/case/caseList', { type: 1 }).catch(() => undefined)
    if (isSuccess(reply)) caseList.value = reply.data
  }

  function chooseCase({ id, caseName: name }: Pick<Case, 'id' | 'caseName'>) {
    form.reminderData.caseId = id
    caseName.value = name
  }

  function clearCase(label = '') {
    form.reminderData.caseId = ''
    caseName.value = label
  }

  /** Links the case, and chooses the person it is about where he is among the members. */
  async function linkCase(id: Id) {
    const reply = await $get('/case/caseDetail', { id }).catch(() => undefined)
    if (!isSuccess(reply) || !reply.data) return
    const { nickName } = reply.data
    const member = takeUsers.userListData.value.find((each) => each.nickName === nickName)
    if (member) takeUsers.setTakeUser(member)
    chooseCase(reply.data)
  }

  return { caseList, caseName, offeredCases, getCaseList, chooseCase, clearCase, linkCase }
}
export type CasesEditor = ReturnType<typeof useCases>
