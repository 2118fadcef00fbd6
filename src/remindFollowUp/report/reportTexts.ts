/*
 * Words the figures of the report in short sentences. Rates, stock and indicator counts arrive
 * finished, and each function walks through its cases from the top and returns the first that
 * fits, so the order of the checks is part of the rules. Undefined means that there is nothing to
 * say.
 */
import type { IndicatorOverview } from './indicators.ts'
import type { Figures, LowStock } from './medication.ts'
import { rateOf } from './medication.ts'

/** What the report says about its figures. */

export interface Difference {
  text: string
  direction: 'up' | 'down' | 'flat'
}

export function differenceOf(now: number, before: number, unit = ''): Difference {
  // Rounded before it is judged: 80.04 against 80 leaves 0, so it reads as flat and not as "+0".
  const difference = Number((now - before).toFixed(1))
  if (!difference) return { text: unit ? '较上周 持平' : '与上周持平', direction: 'flat' }
  return { text: `较上周 ${difference > 0 ? '+' : ''}${difference}${unit}`, direction: difference > 0 ? 'up' : 'down' }
}

/** Undefined without a plan. `last`: of the same days a week before. */
export function encouragement(week: Figures, last?: Figures): string | undefined {
  if (!week.planned) return undefined
  const [compliance, punctuality] = [rateOf(week.taken, week.planned), rateOf(week.punctual, week.planned)]
  // A week without a plan rates 0, so any dose taken now beats it.
  const isCompleter = last && compliance > rateOf(last.taken, last.planned)
  const isPunctual = last && punctuality > rateOf(last.punctual, last.planned)
  if (compliance >= 90) return '这周几乎没漏，坚持得特别棒'
  if (compliance >= 80) return '按时服药做得很稳，继续保持'
  if (punctuality >= 80) return '服药时间卡得很准，节奏感真好'
  if (isCompleter) return '比上周更规律了，进步看得见'
  if (isPunctual) return '准时率比上周提升了，节奏越来越好'
  // Reached only with both rates below 80 and neither above last week's.
  if (last && week.taken < last.taken && week.taken <= 10) return '这周打卡比上周少些，坚持记，身体有数'
  return week.taken ? '每一次记录都是对自己的照顾，慢慢来' : '新的一周，从今天的第一笔记录开始吧'
}

export function stockHint(medicines: readonly LowStock[]): string | undefined {
  const [first, second] = medicines
  if (!first) return undefined
  // Shown only for a single medicine; 0 days become "已用完".
  const days = Math.min(...medicines.map(({ remainingDays }) => remainingDays))
  const what = second
    ? `「${first.name}、${second.name}」等 ${medicines.length} 个药余量不足`
    : `「${first.name}」${days ? `余量约剩 ${days} 天` : '已用完'}`
  return `${what}，记得及时补充`
}

export function indicatorSummary({ judged, abnormal, normal, weekCount, weekDelta }: IndicatorOverview): string {
  // Three records or more never count as fewer: weekCount 3 with weekDelta -2 keeps the plain
  // praise.
  const isFewer = weekDelta !== undefined && weekDelta < 0 && weekCount <= 2
  if (!judged) return weekCount ? `记录 ${weekCount} 次，设个目标范围更直观` : '记录一次，就能看到它落在哪个区间'
  if (!abnormal) return `${normal} 项指标${isFewer ? '全部达标；记录多些，趋势更稳' : '全部达标，状态很稳'}`
  if (normal) return `${normal} 项指标达标${isFewer ? '；记录比上周少，坚持记' : '，保持得不错'}`
  return '每一笔记录都在帮你了解身体'
}
