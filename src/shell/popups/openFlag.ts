import { ref, watch } from 'vue'
import type { Ref } from 'vue'

/**
 * The protocol of all pop-ups: the screen owns the open flag, the pop-up follows each change of it, and may close
 * by itself before the screen has answered its event by turning the flag off.
 */
export function useOpenFlag(flag: () => boolean | undefined): Ref<boolean> {
  const isOpen = ref(Boolean(flag()))
  watch(flag, (open) => (isOpen.value = Boolean(open)))
  return isOpen
}
