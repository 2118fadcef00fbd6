import { watch } from 'vue'
import type { LocationQuery } from 'vue-router'
import { $routReplace, router } from './router.ts'

/**
 * A touched NFC tag opens a screen with fields in its address, `nfc` among them. The screen gets them once for each
 * touch, and its address forgets them first: neither Back nor a new load counts a touch again.
 *
 *     useNfcTag(['tabval'], ({ nfc }) => nfc === 'clock' && clockIn())
 *
 * `fields` are the others that the tag alone needs. What the screen itself needs, the id of a record for one, stays.
 * A card of the home screen has a `mark` of its own in place of `nfc`.
 */
export function useNfcTag(fields: readonly string[], onTouch: (tag: LocationQuery) => void, mark = 'nfc'): void {
  const { name } = router.currentRoute.value
  watch(
    router.currentRoute,
    async (shown) => {
      if (shown.name !== name || !shown.query[mark]) return
      const kept = Object.entries(shown.query).filter(([field]) => field !== mark && !fields.includes(field))
      await $routReplace({ path: shown.path, query: Object.fromEntries(kept) })
      onTouch(shown.query)
    },
    { immediate: true },
  )
}
