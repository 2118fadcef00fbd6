import { ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useRoute } from 'vue-router'
import { $routReplace } from '@/shell/navigation/router.ts'

/**
 * The case that the address of this screen names. A link may name another one while the screen is open, and some NFC tags
 * that were written for a case name none: these lead to the list.
 */
export function useRouteCase(): Readonly<Ref<string>> {
  const route = useRoute()
  const { path } = route
  const id = ref('')
  watch(
    () => route.fullPath,
    () => {
      // On the way to another screen the address is no longer about this one.
      if (route.path !== path) return
      id.value = String(route.query.id || route.query.caseId || '')
      if (!id.value) void $routReplace('/medicalRecord').catch(() => {})
    },
    { immediate: true },
  )
  return id
}
