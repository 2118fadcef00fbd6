/**
 * A legal text is a run of blocks from top to bottom. A bare string is a plain paragraph.
 * Inside any text, "**" opens and closes an emphasised run, "<address>" is a link, and a line break stays one.
 */
export type Block = string | MarkedBlock

export interface MarkedBlock {
  text: string
  /** section heading (h3), or a whole item set in bold (h4) */
  tag?: 'h3' | 'h4'
  /** `p_active` emphasises the whole paragraph; `p_bold` names a key passage, which reads like any other */
  mark?: 'p_active' | 'p_bold'
  /** stands close to the line above */
  joined?: boolean
  /** anchor of a section heading */
  id?: string
  /** contents entry: selector of the heading that a tap leads to */
  jump?: string
}

export interface Section {
  title: string
  blocks: Block[]
}

export const key = (text: string): Block => ({ text, mark: 'p_bold' })
export const active = (text: string): Block => ({ text, mark: 'p_active' })
/** A whole item in bold. */
export const statement = (text: string): Block => ({ text, tag: 'h4' })
/** Lines that stand together, each a paragraph. */
export const together = (...lines: string[]): Block[] =>
  lines.map((text, index) => ({ text, mark: 'p_bold', joined: index > 0 }))

/** Numbers the items of a list; "#" in the style stands for the number. */
export const listed = (style: string, items: string[]): string[] =>
  items.map((item, index) => style.replace('#', String(index + 1)) + item)

const numerals = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十', '十一', '十二', '十三', '十四', '十五']
const headingOf = ({ title }: Section, index: number) => `${numerals[index]}、${title}`
const anchorOf = (index: number) => `myPolicy-${index + 1}`

/** The contents list: one entry a section, worded like its heading. */
export function contents(sections: Section[], look: { jumps?: boolean; mark?: 'p_active' }): Block[] {
  return sections.map((section, index) => ({
    text: headingOf(section, index),
    mark: look.mark,
    jump: look.jumps ? `#${anchorOf(index)}` : undefined,
  }))
}

/** The sections under their numbered headings; contents entries that jump need the anchors. */
export function numbered(sections: Section[], { anchors = false } = {}): Block[] {
  return sections.flatMap((section, index): Block[] => [
    { text: headingOf(section, index), tag: 'h3', id: anchors ? anchorOf(index) : undefined },
    ...section.blocks,
  ])
}

/** The same text without any emphasis. */
export const plain = (blocks: Block[]): Block[] =>
  blocks.map((block) => {
    if (typeof block === 'string') return block.replaceAll('**', '')
    return { ...block, text: block.text.replaceAll('**', ''), mark: undefined }
  })

export interface Run {
  text: string
  kind?: 'strong' | 'link'
}

/** Cuts a text at its marks. */
export function runsOf(text: string): Run[] {
  return text
    .split(/(\*\*[^*]+\*\*|<[^<>\s]+>)/)
    .filter(Boolean)
    .map((part) => {
      if (part.startsWith('**')) return { text: part.slice(2, -2), kind: 'strong' }
      if (part.startsWith('<')) return { text: part.slice(1, -1), kind: 'link' }
      return { text: part }
    })
}
