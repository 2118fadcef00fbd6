import { sameId } from '@/contract/core.ts'
import type { KnowledgeItem, KnowledgeLists, KnowledgeType } from '@/contract/explore.ts'

/** What is known of an entry of the knowledge base, whatever its kind, and how lists of them are put together. */

export const kindNames: Record<KnowledgeType, string> = { 1: '中药', 2: '西药', 3: '方剂' }

export const kindOf = ({ type }: Pick<KnowledgeItem, 'type'>): KnowledgeType => Number(type) as KnowledgeType

export type EntryKey = Pick<KnowledgeItem, 'id' | 'type'>

/** Entries of different kinds may have the same id. */
export const isSameEntry = (a: EntryKey, b: EntryKey): boolean => kindOf(a) === kindOf(b) && sameId(a.id, b.id)

export const keyOf = (entry: EntryKey): string => `${kindOf(entry)}-${entry.id}`

export const isFavorite = ({ favoriteStatus }: KnowledgeItem): boolean => Number(favoriteStatus) === 1

export const pictureOf = ({ img, img1 }: KnowledgeItem): string | undefined => img || img1 || undefined

/** Every picture that an entry has, whatever the names of the fields. */
export const picturesOf = (entry: KnowledgeItem): string[] =>
  Object.entries(entry)
    .filter(([name, value]) => name.includes('img') && typeof value === 'string' && value)
    .map(([, value]) => value as string)

/** Fisher-Yates, in place. */
export function shuffleArray<Item>(list: Item[], random = Math.random): Item[] {
  for (let at = list.length - 1; at > 0; at--) {
    const other = Math.floor(random() * (at + 1))
    ;[list[at], list[other]] = [list[other]!, list[at]!]
  }
  return list
}

/** Formulas and the other kinds take turns, also in who comes first; what is left of the longer list follows. */
export function interleave({ exploreList, formulaList }: KnowledgeLists): KnowledgeItem[] {
  const pairs = Array.from({ length: Math.max(exploreList.length, formulaList.length) }, (_, at) => {
    const pair = [formulaList[at], exploreList[at]]
    return at % 2 ? pair.reverse() : pair
  })
  return pairs.flat().filter((entry) => entry !== undefined)
}

export interface Ingredient {
  name: string
  /** missing where the source names none */
  compose?: string
}

/** "桂枝:三两，芍药:三两" */
export const ingredientsOf = (compose = ''): Ingredient[] =>
  compose
    .split(/[,，]/)
    .filter((item) => item.trim())
    .map((item) => {
      const [name = '', amount] = item.split(':')
      return { name: name.trim(), compose: amount?.trim() }
    })

export interface Section {
  title: string
  text?: string
}

/** The texts about an entry under their headings, apart from a formula's composition. */
export function sectionsOf(entry: KnowledgeItem, kind = kindOf(entry)): Section[] {
  const { flavor, purpose, effect, manu, characteristic, remark, source, compose } = entry
  if (kind === 1) {
    return [
      { title: '「性味归经」', text: flavor },
      { title: '「功能主治」', text: purpose },
      { title: '「药理作用」', text: effect },
      { title: '「产地分布」', text: manu },
    ]
  }
  const withText = (sections: Section[]) => sections.filter(({ text }) => text)
  if (kind === 2) {
    return withText([
      { title: '适应症', text: purpose },
      { title: '成分', text: compose },
      { title: '药理作用', text: effect },
      { title: '注意事项', text: remark },
    ])
  }
  return [
    ...withText([
      { title: '「组方特点」', text: characteristic },
      { title: '「功效」', text: effect },
      { title: '「主治」', text: purpose },
      { title: '「使用注意」', text: remark },
    ]),
    ...(source === '未知' ? [] : [{ title: '「出自」', text: source }]),
  ]
}
