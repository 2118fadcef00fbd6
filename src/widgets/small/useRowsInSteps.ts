import { computed, ref, watch } from 'vue'
import { breathe } from '@/shell/screen/breathe.ts'

/**
 * For hundreds of rows that something else follows on the screen: the first of them are drawn at once, and the others right
 * after them, some at a time. Drawn together, they would keep a slow phone from taking a touch.
 */
export function useRowsInSteps<Row>(rows: () => readonly Row[], step = 24) {
  const count = ref(step)
  watch(
    [count, () => rows().length],
    async ([drawn, length]) => {
      if (drawn >= length) return
      await breathe()
      count.value = drawn + step
    },
    { immediate: true, flush: 'post' },
  )
  return computed(() => rows().slice(0, count.value))
}
