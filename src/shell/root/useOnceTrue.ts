import { ref, watch } from 'vue'
import type { WatchSource } from 'vue'

/** Becomes true with its source and stays true. */
export function useOnceTrue(source: WatchSource<boolean>) {
  const once = ref(false)
  watch(source, (value) => (once.value ||= value), { immediate: true })
  return once
}
