import { computed, ref, watch } from 'vue'
import type { Ref } from 'vue'

/** More rows than `atOnce` don't fit the view; `perStep` more follow as the end comes as near to it as `distance`. */
const usual = { atOnce: 8, perStep: 12, distance: '100%' }

/**
 * The part of a long list that is drawn: what can be seen, and a view more. `end` is an element after its last row; as it
 * comes near, more rows follow. Another `key` begins anew.
 */
export function useNearRows<Row>(
  rows: () => readonly Row[],
  key: () => unknown,
  end: Readonly<Ref<Element | null>>,
  { atOnce, perStep, distance } = usual,
) {
  const count = ref(atOnce)
  watch(key, () => (count.value = atOnce))

  watch(
    [end, count, () => rows().length],
    ([element, drawn, length], _before, onCleanup) => {
      if (!element || drawn >= length) return
      // A busy phone tells several at once: the last one holds, and none follows it while the end stays near.
      const observer = new IntersectionObserver(
        (entries) => entries.at(-1)?.isIntersecting && (count.value += perStep),
        {
          root: element.closest('.scrolls, .sheet-content, .screen'),
          rootMargin: distance,
        },
      )
      observer.observe(element)
      onCleanup(() => observer.disconnect())
    },
    { flush: 'post' },
  )
  return computed(() => rows().slice(0, count.value))
}
