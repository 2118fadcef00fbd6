const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/** A text as mark-up that shows exactly this text. Also safe inside a quoted attribute. */
export function escapeHtml(text: string | number | null | undefined): string {
  return String(text ?? '').replace(/[&<>"']/g, (character) => references[character] ?? character)
}

/**
 * The signs of a text as the eye counts them: a flag is two characters, and what joins, colours or accents one is part of it.
 * Chromium 83 has no `Intl.Segmenter`.
 */
export const signsOf = (text: string): string[] =>
  text.match(/[\u{1F1E6}-\u{1F1FF}]{2}|.(?:[\p{Mark}\p{Emoji_Modifier}]|\u200D.)*/gsu) ?? []

/** So many signs from the beginning: `slice` would leave half an emoji. */
export const firstOf = (text: string, count: number): string => signsOf(text).slice(0, count).join('')
