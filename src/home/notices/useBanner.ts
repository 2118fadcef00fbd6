import { defineAsyncComponent, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useCalmText } from './useCalmText.ts'

export const loadBanner = () => import('./NoticeBanner.vue')
export const NoticeBanner = defineAsyncComponent(loadBanner)

/** A text for a banner, once that is there to show it, and in nobody's way: see `useCalmText`. */
export function useBannerText(wanted: Readonly<Ref<string>>, comesAtOnce: () => boolean): Readonly<Ref<string>> {
  const text = ref('')
  watch(
    wanted,
    async (next) => {
      if (next) await loadBanner().catch(() => {})
      text.value = wanted.value
    },
    { immediate: true },
  )
  return useCalmText(text, comesAtOnce)
}
