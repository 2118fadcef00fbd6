const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** A text as mark-up that shows exactly this text. Also safe inside a quoted attribute. */
export function escapeHtml(text: string | number | null | undefined): string {
  return String(text ?? '').replace(/[&<>"']/g, (character) => references[character] ?? character)
}

/** So many characters from the beginning. An emoji takes two places of a string, and `slice` would leave half of it. */
export const firstOf = (text: string, count: number): string => Array.from(text).slice(0, count).join('')
