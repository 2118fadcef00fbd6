import { computed, ref } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $post } from '@/shell/backend/http.ts'
import type { NoteText } from './useNoteText.ts'

/** Text without mark-up has lines instead of paragraphs. */
const asMarkup = (text: string): string =>
  /<\w/.test(text)
    ? text
    : text
        .split(/\n+/)
        .map((line) => line && `<p>${escapeHtml(line)}</p>`)
        .join('')

/** The suggestion how a note could read better. It changes nothing until the user takes it over. */
export function usePolish({ content, doc, isEmpty, clean, write }: NoteText) {
  const isPolishing = ref(false)
  /** the suggestion as a note; empty: the panel is closed */
  const polishResult = ref('')
  let polished = doc.value
  const canPolish = computed(() => !isEmpty.value && !isPolishing.value)

  async function handlePolish() {
    if (!canPolish.value) return
    isPolishing.value = true
    const asked = doc.value
    try {
      const { data: reply } = await $post('/case/polishNote', { note: content.value })
      if (!isSuccess(reply)) return
      polishResult.value = clean(asMarkup(reply.data ?? ''))
      polished = asked
    } catch {
      // Told centrally; the note stays as it is.
    } finally {
      isPolishing.value = false
    }
  }

  function take(where: 'below' | 'instead') {
    write(polishResult.value, where === 'instead' ? polished : undefined)
    polishResult.value = ''
  }

  return { isPolishing, polishResult, canPolish, handlePolish, take }
}
