import { computed, ref, shallowRef } from 'vue'
import type { Case } from '@/contract/case.ts'
import { sameId } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'
import type { RemindForm } from '../form/remindForm.ts'

/** The case that the reminder belongs to. */
export function useCases(form: RemindForm) {
  const caseList = shallowRef<Case[]>([])
  const caseName = ref('')
  /** the cases of the person who takes the medicine */
  const offeredCases = computed(() => caseList.value.filter(({ nickName }) => nickName === form.takeUserName))

  async function getCaseList() {
    caseList.value = (await $read('/case/caseList', { type: 1 })) ?? caseList.value
    // The form may have come with a case of which only the id was known.
    caseName.value ||= caseList.value.find(({ id }) => sameId(id, form.reminderData.caseId))?.caseName ?? ''
  }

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
