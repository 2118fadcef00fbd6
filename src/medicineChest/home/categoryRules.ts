import { sameId } from '@/contract/core.ts'
import type { AdviceEntry, Medicine } from '@/contract/medicine.ts'
import { firstOf } from '@/domain/text.ts'
import { uncategorised } from '../list/categories.ts'
import type { Category, Groups } from '../list/categories.ts'

/** A category of earlier days, which no list offers any more. */
export const retired = '防疫相关'

/** One category in the grid. */
export interface Tile<Listed = Medicine> extends Category {
  /** 2: medicines without a category; 1: what every household should keep */
  isMust: 0 | 1 | 2
  medicines: readonly Listed[]
}

/** The grid's columns, left and right: the fullest first. */
export function gridColumns<Listed>(
  categories: readonly Category[],
  groups: Groups<Listed>,
  advice: readonly AdviceEntry[],
): [Tile<Listed>[], Tile<Listed>[]] {
  const musts = new Set([
    '6',
    ...advice.filter(({ categoryName }) => categoryName !== retired).map(({ categoryId }) => String(categoryId)),
  ])
  const mustOf = (value: string) => (value === uncategorised.value ? 2 : musts.has(value) ? 1 : 0)
  const tiles = categories
    .map((category): Tile<Listed> => ({
      ...category,
      isMust: mustOf(category.value),
      medicines: groups.get(category.value) ?? [],
    }))
    .sort((a, b) => b.medicines.length - a.medicines.length || b.isMust - a.isMust)
  return [tiles.filter((_, at) => at % 2 === 0), tiles.filter((_, at) => at % 2 === 1)]
}

export const tileName = ({ label }: Category): string => (label.length > 4 ? `${firstOf(label, 3)}...` : label)

/** The grid without what the user has hidden, or only that. */
export function gridCategories(
  categories: readonly Category[],
  hidden: readonly string[],
  showsHidden: boolean,
): Category[] {
  if (!hidden.length || !showsHidden) return categories.filter(({ value }) => !hidden.includes(value))
  return hidden.flatMap((id) => categories.find(({ value }) => value === id) ?? [])
}

/** The categories beside the list: those shown, and those that the advice names. Each name once. */
export function sideCategories(
  categories: readonly Category[],
  hidden: readonly string[],
  advice: readonly AdviceEntry[],
): Category[] {
  const isHidden = ({ value }: Category) => hidden.includes(value)
  const hiddenNames = categories.filter(isHidden).map(({ label }) => label.trim())
  const advised = advice
    .filter(({ categoryName }) => categoryName && !hiddenNames.includes(categoryName.trim()))
    .map(({ categoryId, categoryName }): Category => ({
      label: categoryName,
      value: String(categoryId),
      createBy: 'admin',
    }))
  const shown = [...categories.filter((category) => !isHidden(category)), ...advised].filter(
    ({ label }) => label !== retired,
  )
  const names = shown.map(({ label }) => label.trim())
  return shown.filter((_, at) => names.indexOf(names[at]!) === at)
}

type Counted = Category & { number: number }

/** By the user's order, then the fullest first. */
export function inOrder<Row extends Counted>(rows: readonly Row[], order: readonly string[]): Row[] {
  const places = new Map(order.map((id, place) => [id, place]))
  const placeOf = ({ value }: Row) => places.get(value) ?? order.length
  return [...rows].sort((a, b) => placeOf(a) - placeOf(b) || b.number - a.number)
}

/** The rows take the places that they had among others, in their new order; new ones come last. */
export function mergeOrder(known: readonly string[], rows: readonly string[]): string[] {
  const left = [...rows]
  const merged = known.map((id) => (rows.includes(id) ? left.shift()! : id))
  return [...merged, ...left]
}

export interface Advised extends AdviceEntry {
  names: string[]
}

/** What is suggested for a category. */
export const adviceFor = (category: Category, advice: readonly AdviceEntry[]): Advised[] =>
  advice.filter(({ categoryId }) => sameId(categoryId, category.value)).map(withNames)

function withNames(entry: AdviceEntry): Advised {
  const { adviseMedicine, remark, categoryName } = entry
  if (!adviseMedicine.includes('/')) return { ...entry, names: [adviseMedicine] }
  const [stem = '', rest] = adviseMedicine.split('（')
  if (rest === undefined) return { ...entry, names: adviseMedicine.split('/'), remark: remark || categoryName }
  const [forms = ''] = rest.split('）')
  return { ...entry, names: forms.split('/').map((form) => stem + form) }
}
