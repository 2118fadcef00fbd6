import type { Case } from '@/contract/case.ts'
import type { Id, YesNo } from '@/contract/core.ts'
import type { Mention } from '@/domain/mentions.ts'
import { canEditRemind } from '@/domain/remindRights.ts'

export type Trigger = Mention['denotationChar']

/** What "@" offers: reminders, or the medicines of a case. */
export interface Mentionable {
  id: Id
  medicineName?: string
  /** take user, "本人" for the user himself */
  nickName?: string
  isShare?: YesNo
  isEdit?: YesNo
}
export type MentionableCase = Pick<Case, 'id' | 'caseName' | 'nickName'>

/** Stands for a mention or a line break in a line of text: one position, like in the document. */
export const embedded = '\uFFFC'

export interface OpenTrigger {
  char: Trigger
  /** its place in the text */
  at: number
  /** what was typed after it */
  search: string
}

/** The trigger that the end of this text belongs to: nothing but a word stands between them. */
export function triggerBefore(text: string, chars: readonly Trigger[]): OpenTrigger | undefined {
  const at = Math.max(...chars.map((char) => text.lastIndexOf(char)))
  if (at < 0) return undefined
  const search = text.slice(at + 1)
  return /\s|\uFFFC/.test(search) ? undefined : { char: text[at] as Trigger, at, search }
}

/** Only these make a search: while letters are typed, the entries found last stay on offer. */
export const isSearch = (text: string): boolean => /^[\u4E00-\u9FA5]*$/.test(text)

const entry = (denotationChar: Trigger, id: Id, name: string, nickName?: string): Mention => ({
  id: String(id),
  name: nickName && nickName !== '本人' ? `${name}(${nickName})` : name,
  denotationChar,
})

/** The medicines in their order. */
export const medicineEntries = (list: readonly Mentionable[], search: string): Mention[] =>
  list.flatMap(({ id, medicineName, nickName }) =>
    medicineName?.includes(search) ? [entry('@', id, medicineName, nickName)] : [],
  )

/** Reminders of others are offered to those who may change them. */
export const remindEntries = (list: readonly Mentionable[], search: string): Mention[] =>
  medicineEntries(list.filter(canEditRemind), search)

export const caseEntries = (list: readonly MentionableCase[], search: string): Mention[] =>
  list
    .filter(({ caseName, nickName }) => nickName && caseName?.includes(search))
    .map(({ id, caseName, nickName }) => entry('#', id, caseName, nickName))
