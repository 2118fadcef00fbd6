import type { InteractionPair } from '@/contract/remote.ts'

/** The form in which medicine names are compared and asked about: people type blanks into them. */
export const withoutBlanks = (name: string | null | undefined): string => (name ?? '').replace(/\s/g, '')

/** A leading dash, and a leading number with its full stop: not the "0." of "0.5毫克". */
const LEAD = /^\s*(?:[-–—]\s*)?(?:\d+\.(?!\d)\s*)?/
const NUMBERED = /^\s*(?:[-–—]\s*)?\d+\.(?!\d)/

/**
 * The lines that explain how a medicine works, from the text of the backend. Its heading, its introduction before
 * the first numbered line and its closing line go; the last line of the result is our own tip.
 */
export function principleLines(result: string | null | undefined, medicineName: string): string[] {
  if (result == null) return []
  if (result === '无' || ['识别失败', '**无**', '不存在'].some((mark) => result.includes(mark))) {
    return [
      `无法找到名为“${medicineName}”的特定药物及其作用原理。这可能是因为该药物在市场上并不普遍，或者它是一个虚构的示例`,
    ]
  }
  const lines = result
    .replaceAll('*', '')
    .split(/\r?\n/)
    .filter((line) => line.trim() && !line.includes('作用原理'))
  const first = Math.max(
    lines.findIndex((line) => NUMBERED.test(line)),
    0,
  )
  return [
    ...lines.slice(first, -1).map((line) => line.replace(LEAD, '').trim()),
    `温馨提示：不同品牌或地区的${medicineName}可能会有不同的配方和适应症，使用前应仔细阅读说明书，并遵循医嘱或药师指导。`,
  ]
}

/** The list to ask the interactions of: the medicine first, then those of the other running reminders. */
export function interactionQuery(
  medicineName: string,
  reminds: readonly { medicineName?: string; isCutOff?: unknown }[],
): { medicineName: string }[] {
  const name = withoutBlanks(medicineName)
  const others = reminds
    .filter((remind) => String(remind.isCutOff) !== '1' && remind.isCutOff !== true)
    .map((remind) => withoutBlanks(remind.medicineName))
    .filter((other) => other && other !== name)
  return [name, ...others].map((medicineName) => ({ medicineName }))
}

export interface InteractionGroup {
  /** as received, or "未知" */
  level: string
  type: 1 | 2 | 3 | 4
  label: '严重' | '中度' | '轻度' | '未知'
  /** empty for the unknown ones */
  advice: string
  /** the partners, in the order met */
  medicineList: string[]
}

const levels = [
  { type: 1, label: '严重', advice: '可能会危及生命，建议在医生指导下调整用药。' },
  { type: 2, label: '中度', advice: '可能潜在加重患者病情，或需要更改治疗。' },
  { type: 3, label: '轻度', advice: '将限制临床效果，但一般不需要做出改变。' },
  { type: 4, label: '未知', advice: '' },
] as const

/** The partners of a medicine by level, the gravest first. A level that is not marked as right counts as unknown. */
export function groupInteractions(pairs: readonly InteractionPair[], medicineName: string): InteractionGroup[] {
  const name = withoutBlanks(medicineName)
  const groups = new Map<string, InteractionGroup>()
  for (const { medicineName1, medicineName2, level: given, accuracy } of pairs) {
    const partner = withoutBlanks(medicineName2) === name ? medicineName1 : medicineName2
    if (!partner) continue
    const level = accuracy === '正确' ? given : '未知'
    let group = groups.get(level)
    if (!group) {
      group = { level, medicineList: [], ...(levels.find(({ label }) => label === level) ?? levels[3]) }
      groups.set(level, group)
    }
    group.medicineList.push(partner)
  }
  return [...groups.values()].sort((a, b) => a.type - b.type)
}
