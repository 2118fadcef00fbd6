import { Node } from '@tiptap/core'
import { Bold } from '@tiptap/extension-bold'
import { Document } from '@tiptap/extension-document'
import { HardBreak } from '@tiptap/extension-hard-break'
import { Italic } from '@tiptap/extension-italic'
import { BulletList, ListItem, ListKeymap, OrderedList } from '@tiptap/extension-list'
import { Paragraph } from '@tiptap/extension-paragraph'
import { Strike } from '@tiptap/extension-strike'
import { Text } from '@tiptap/extension-text'
import { Underline } from '@tiptap/extension-underline'
import { UndoRedo } from '@tiptap/extensions'
import { DOMParser as DocumentParser } from '@tiptap/pm/model'
import type { Node as NoteNode, Schema } from '@tiptap/pm/model'
import { mentionMarkup } from '@/domain/mentions.ts'
import type { Mention } from '@/domain/mentions.ts'
import { escapeHtml } from '@/domain/text.ts'
import { purify } from '@/shell/safeHtml/purifier.ts'

/** A mention is one unit in the text: one position, deleted as a whole. */
const MentionNode = Node.create({
  name: 'mention',
  group: 'inline',
  inline: true,
  atom: true,
  selectable: false,
  addAttributes: () => ({ id: { default: '' }, name: { default: '' }, denotationChar: { default: '@' } }),
  parseHTML: () => [
    {
      tag: 'span.mention',
      getAttrs(element) {
        const { id, value, denotationChar } = element.dataset
        const name = value ?? element.textContent?.slice(1)
        return (denotationChar === '@' || denotationChar === '#') && { id, name, denotationChar }
      },
    },
  ],
  renderHTML({ node: { attrs } }) {
    const { id, name, denotationChar } = attrs as Mention
    const data = { 'data-id': id, 'data-value': name, 'data-denotation-char': denotationChar }
    return ['span', { class: 'mention', ...data }, denotationChar + name]
  },
  renderText: ({ node: { attrs } }) => `${attrs.denotationChar}${attrs.name}`,
})

/** A row of a table as a line: its cells stay apart, so that "138" and "86" never become "13886". */
function lineOfRow(row: globalThis.Node): HTMLElement {
  const line = document.createElement('p')
  const { cells } = row.cloneNode(true) as HTMLTableRowElement
  for (const cell of Array.from(cells)) {
    for (const part of cell.querySelectorAll('p, div, li, br')) {
      part.replaceWith(...part.childNodes, part.nextElementSibling ? ' ' : '')
    }
    line.append(line.firstChild ? ' ' : '', ...cell.childNodes)
  }
  return line
}

const isBlock = (element: Element | null) => /^(P|LI|DIV|BODY|H\d)$/.test(element?.tagName ?? '')

/** The toolbar's formats, and a few more that pasted text may bring along. Everything else becomes plain text. */
export const noteFormats = [
  Document,
  Paragraph.extend({ parseHTML: () => [{ tag: 'p' }, { tag: 'tr', contentElement: lineOfRow }] }),
  Text,
  MentionNode,
  Bold,
  Italic,
  Underline,
  Strike,
  BulletList,
  OrderedList,
  ListItem,
  ListKeymap,
  HardBreak.extend({
    // The last one in a line only holds the line open.
    parseHTML: () => [
      { tag: 'br', ignore: true, getAttrs: (br) => (br.nextSibling || !isBlock(br.parentElement) ? false : null) },
      { tag: 'br' },
    ],
  }),
  // Every change is a step of its own.
  UndoRedo.configure({ newGroupDelay: -1 }),
]

/** Words that were typed into a mention, beside its name, stand beside it from now on. */
function freeWords(mention: Element) {
  const parts = Array.from(mention.childNodes)
  const name = parts.findIndex((part) => part instanceof HTMLElement && part.hasAttribute('contenteditable'))
  if (name < 0) return
  mention.before(...parts.slice(0, name))
  mention.after(...parts.slice(name + 1))
}

export function readNote(html: string, schema: Schema): NoteNode {
  // Marks without a width, as editors put them around what can't be edited.
  const markup = html.replaceAll('\uFEFF', '')
  const { body } = new DOMParser().parseFromString(markup && purify(markup), 'text/html')
  for (const mention of body.querySelectorAll('span.mention')) freeWords(mention)
  return DocumentParser.fromSchema(schema).parse(body, { preserveWhitespace: true })
}

const blocks: Record<string, string> = { paragraph: 'p', bulletList: 'ul', orderedList: 'ol', listItem: 'li' }
const marks: Record<string, string> = { bold: 'strong', italic: 'em', underline: 'u', strike: 's' }

function write(node: NoteNode): string {
  const name = node.type.name
  if (node.isInline) {
    // Mark-up shows several blanks as one.
    const text = escapeHtml(node.text).replace(/ (?= )/g, '\u00A0')
    const inner = name === 'mention' ? mentionMarkup(node.attrs as Mention) : name === 'hardBreak' ? '<br>' : text
    return node.marks.reduceRight((html, { type }) => `<${marks[type.name]}>${html}</${marks[type.name]}>`, inner)
  }
  // The first line of a list item needs no paragraph of its own.
  const children = node.children.flatMap((child, at) => (name === 'listItem' && at === 0 ? child.children : [child]))
  const inner = children.map(write).join('')
  const tag = blocks[name]
  if (!tag) return inner
  const start = name === 'orderedList' && node.attrs.start !== 1 ? ` start="${Number(node.attrs.start)}"` : ''
  // An empty line keeps its height where the note is read.
  return `<${tag}${start}>${inner || '<br>'}</${tag}>`
}

/** The note as records keep it; empty when there is neither a word nor a mention in it. */
export const writeNote = (doc: NoteNode): string => (hasText(doc) ? write(doc) : '')

export function hasText(doc: NoteNode): boolean {
  let found = false
  doc.descendants((node) => {
    found ||= node.type.name === 'mention' || /\S/.test(node.text ?? '')
    return !found
  })
  return found
}

export interface PlacedMention extends Mention {
  position: number
}

export function mentionsOf(doc: NoteNode): PlacedMention[] {
  const mentions: PlacedMention[] = []
  doc.descendants((node, position) => {
    if (node.type.name === 'mention') mentions.push({ ...(node.attrs as Mention), position })
  })
  return mentions
}
