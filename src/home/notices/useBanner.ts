import { defineAsyncComponent, ref, watch } from 'vue'
import type { Ref } from 'vue'

export const loadBanner = () => import('./NoticeBanner.vue')
export const NoticeBanner = defineAsyncComponent(loadBanner)

/** A text for a banner, as soon as that is there to show it: the cards move once, at a known moment. */
export function useBannerText(wanted: Readonly<Ref<string>>): Readonly<Ref<string>> {
  const text = ref('')
  watch(
    wanted,
    async (next) => {
      if (next) await loadBanner().catch(() => {})
      text.value = wanted.value
    },
    { immediate: true },
  )
  return text
}
