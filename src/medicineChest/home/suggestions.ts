/*
 * Chooses the medicines to suggest for a category: a fixed table for two category names, and the
 * backend's advice, reshaped to the same form, for the others.
 */
import { settings } from '@/settings.ts'
import type { Advised } from './categoryRules.ts'

export interface Suggestion {
  labels: string[]
  medicines: { name: string; url: string }[]
}

const { ibuprofen, paracetamol, loratadine, cetirizine } = settings.ingredientPages

/** For these two categories the application knows better than the backend's advice. */
const ownTables: Record<string, Suggestion[]> = {
  退烧止疼: [
    {
      labels: ['大人用药', '药箱必备'],
      medicines: [
        { name: '布洛芬缓胶囊', url: ibuprofen },
        { name: '对乙酰氨基酚片', url: paracetamol },
      ],
    },
    {
      labels: ['小孩用药', '药箱必备'],
      medicines: [
        { name: '布洛芬混悬液', url: ibuprofen },
        { name: '对乙酰氨基酚混悬液', url: paracetamol },
      ],
    },
  ],
  抗过敏: [
    {
      labels: ['过敏性鼻炎和过敏性皮肤病'],
      medicines: [
        { name: '氯雷他定片', url: loratadine },
        { name: '氯雷他定糖浆', url: loratadine },
        { name: '盐酸西替利嗪片', url: cetirizine },
        { name: '盐酸西替利嗪糖浆', url: cetirizine },
      ],
    },
  ],
}

/**
 * Only the first entry's category name is looked up, and a match replaces the whole advice,
 * remarks included. Empty advice matches no table and gives an empty list.
 */
export const suggestionsFor = (advice: readonly Advised[]): Suggestion[] =>
  ownTables[advice[0]?.categoryName ?? ''] ??
  advice.map(({ remark, names, url }) => ({ labels: [remark], medicines: names.map((name) => ({ name, url })) }))
