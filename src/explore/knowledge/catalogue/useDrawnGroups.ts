import { computed, ref, watch } from 'vue'
import type { Group } from './groups.ts'

/** More entries than this don't fit the view, and a slow phone draws as many within a frame. */
const atOnce = 12

/** A long list shows at once: its first groups fill the view, and the others follow frame by frame. */
export function useDrawnGroups(groups: () => readonly Group[]) {
  const count = ref(atOnce)
  const drawn = computed(() => {
    let before = 0
    return groups().filter(({ dataList }) => (before += dataList.length) - dataList.length < count.value)
  })

  watch(
    [drawn, () => groups().length],
    ([{ length }, all], _before, onCleanup) => {
      if (length >= all) return
      const frame = requestAnimationFrame(() => (count.value += atOnce))
      onCleanup(() => cancelAnimationFrame(frame))
    },
    { flush: 'post' },
  )
  return { drawn, drawAll: () => void (count.value = Infinity) }
}
