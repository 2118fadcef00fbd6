import { computed, ref, shallowRef } from 'vue'
import type { Case } from '@/contract/case.ts'
import { $read } from '@/shell/http.ts'
import type { RemindForm } from '../form/remindForm.ts'

/** The case that the reminder belongs to. */
export function useCases(form: RemindForm) {
  const caseList = shallowRef<Case[]>([])
  const caseName = ref('')
  /** the cases of the person who takes the medicine */
  const offeredCases = computed(() => caseList.value.filter(({ nickName }) => nickName === form.takeUserName))

  const getCaseList = async () => (caseList.value = (await $read('/case/caseList', { type: 1 })) ?? caseList.value)

  function chooseCase({ id, caseName: name }: Pick<Case, 'id' | 'caseName'>) {
    form.reminderData.caseId = id
    caseName.value = name
  }

  function clearCase(label = '') {
    form.reminderData.caseId = ''
    caseName.value = label
  }

  return { caseList, caseName, offeredCases, getCaseList, chooseCase, clearCase }
}
export type CasesEditor = ReturnType<typeof useCases>
