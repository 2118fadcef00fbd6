import { defineAsyncComponent, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { whenQuiet } from '@/widgets/doses/quietHand.ts'

const loadBanner = () => import('./NoticeBanner.vue')
export const NoticeBanner = defineAsyncComponent(loadBanner)

/** A text for a banner, once that is there to show it. It pushes the cards down, and waits for it, unless it `isUrgent`. */
export function useBannerText(wanted: Readonly<Ref<string>>, isUrgent = false): Readonly<Ref<string>> {
  const text = ref('')
  watch(
    wanted,
    async (next) => {
      if (next) await loadBanner().catch(() => {})
      text.value = wanted.value
    },
    { immediate: true },
  )
  return isUrgent ? text : whenQuiet(() => text.value)
}
