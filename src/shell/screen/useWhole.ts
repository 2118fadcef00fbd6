import { onMounted, readonly, ref } from 'vue'
import type { Ref } from 'vue'
import { framePainted } from './framePainted.ts'

/**
 * False until a screen is drawn for the first time: what lies outside the view by then, or only stands ready, must not hold
 * up what its user waits for.
 *
 *     const isWhole = useWhole()
 *     <FilterSheet v-if="isWhole" :visible="isOpen" ... />
 */
export function useWhole(): Readonly<Ref<boolean>> {
  const isWhole = ref(false)
  onMounted(() => framePainted().then(() => (isWhole.value = true)))
  return readonly(isWhole)
}
