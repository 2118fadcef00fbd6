import type { Id } from '@/contract/core.ts'
import { escapeHtml } from './text.ts'

/** "@" mentions a reminder or a medicine, "#" a case. */
export interface Mention {
  id: string
  name: string
  denotationChar: '@' | '#'
}

const named: Record<string, string> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&', nbsp: '\u00A0' }

const unescapeHtml = (text: string) =>
  text.replace(/&(?:#(x[\da-f]+|\d+)|(\w+));/gi, (reference, code: string | undefined, name: string) => {
    if (!code) return named[name] ?? reference
    const point = Number(code.replace(/^x/i, '0x'))
    // A number that stands for no character stays as it is.
    return point <= 0x10ffff ? String.fromCodePoint(point) : reference
  })

/** The mark-up of a mention. The backend and every reader of notes know it by class and data attributes. */
export function mentionMarkup({
  id,
  name,
  denotationChar,
}: {
  id: Id
  name: string
  denotationChar: '@' | '#'
}): string {
  const text = escapeHtml(name)
  return (
    `<span class="mention" data-id="${escapeHtml(String(id))}" data-value="${text}" data-denotation-char="${denotationChar}">` +
    `<span contenteditable="false"><span class="mention-denotation-char">${denotationChar}</span>${text}</span></span>`
  )
}

export const medicineMention = (id: Id, name: string): string => mentionMarkup({ id, name, denotationChar: '@' })
export const caseMention = (id: Id, name: string): string => mentionMarkup({ id, name, denotationChar: '#' })

const TAG = /<span((?:\s+[\w:-]+(?:\s*=\s*(?:"[^"]*"|'[^']*'))?)*)\s*>/gi
const ATTRIBUTE = /([\w:-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g

/** The mentions of a note, in their order. */
export function mentionsIn(html: string | null | undefined): Mention[] {
  const mentions: Mention[] = []
  for (const [, attributes = ''] of (html ?? '').matchAll(TAG)) {
    const values = new Map(
      [...attributes.matchAll(ATTRIBUTE)].map(([, name = '', double, single]) => [
        name.toLowerCase(),
        unescapeHtml(double ?? single ?? ''),
      ]),
    )
    const char = values.get('data-denotation-char')
    if (!values.get('class')?.split(/\s+/).includes('mention') || (char !== '@' && char !== '#')) continue
    mentions.push({ id: values.get('data-id') ?? '', name: values.get('data-value') ?? '', denotationChar: char })
  }
  return mentions
}

/** Whether a note still mentions exactly this record. */
export const mentionsRecord = (html: string | null | undefined, denotationChar: '@' | '#', id: Id): boolean =>
  mentionsIn(html).some((mention) => mention.denotationChar === denotationChar && mention.id === String(id))
