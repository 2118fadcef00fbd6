import { computed, ref } from 'vue'
import { askNotificationPermission } from '@/shell/phone/notificationPermission.ts'
import { useAppStore } from '@/shell/state/store.ts'
import type { RemindForm } from '../form/remindForm.ts'

/** Asks whether the phone lets the app notify, and says so when it does not. */
export function usePermissionTip(form: RemindForm) {
  const store = useAppStore()
  const tipVisible = ref(false)
  const tipKind = ref<'denied' | 'noCritical'>('denied')

  function getPermissionTip(kind: 'denied' | 'noCritical' = 'denied') {
    tipKind.value = kind
    tipVisible.value = true
  }

  /** "refused": the tip is open and the user has to do something first. */
  async function ask(): Promise<'refused' | 'allowed' | 'unanswered'> {
    const answer = await askNotificationPermission()
    if (answer === 'denied' || (answer === 'noCritical' && form.isCriticalReminder)) {
      getPermissionTip(answer)
      return 'refused'
    }
    return answer === 'unanswered' ? answer : 'allowed'
  }

  function closeTip() {
    tipVisible.value = false
    if (store.isIOS && form.kind !== 'stored') form.isCriticalReminder = false
  }

  const isCritical = computed(() => form.isCriticalReminder)
  return { tipVisible, tipKind, isCritical, getPermissionTip, ask, closeTip }
}
export type PermissionTip = ReturnType<typeof usePermissionTip>
