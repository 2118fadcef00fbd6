import { computed, ref } from 'vue'
import type { ComputedRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $post } from '@/shell/http.ts'

/** Text without mark-up has lines instead of paragraphs. */
const asMarkup = (text: string): string =>
  /<\w/.test(text) ? text : text.split(/\n+/).map((line) => line && `<p>${escapeHtml(line)}</p>`).join('')

/** The suggestion how a note could read better. It changes nothing until the user takes it over. */
export function usePolish(content: ComputedRef<string>, isEmpty: ComputedRef<boolean>, clean: (html: string) => string) {
  const isPolishing = ref(false)
  /** the suggestion as a note; empty: the panel is closed */
  const polishResult = ref('')
  const canPolish = computed(() => !isEmpty.value && !isPolishing.value)

  async function handlePolish() {
    if (!canPolish.value) return
    isPolishing.value = true
    try {
      const { data: reply } = await $post('/case/polishNote', { note: content.value })
      if (isSuccess(reply)) polishResult.value = clean(asMarkup(reply.data ?? ''))
    } catch {
      // Told centrally; the note stays as it is.
    } finally {
      isPolishing.value = false
    }
  }

  return { isPolishing, polishResult, canPolish, handlePolish }
}
