import type { Flag } from '@/contract/qualitative.ts'
import { dayDiff, dayOfDate } from '@/domain/days.ts'
import { indicatorName, unitsOf } from '@/domain/indicators.ts'
import { buildMetricCards } from '@/widgets/case/metricCards.ts'
import type { MetricCard } from '@/widgets/case/metricCards.ts'

/** The cards of the tracked indicators in the health calendar. */

/** One that nobody has set up: its card leads to the templates. */
export const isUnset = ({ name }: { name: string }): boolean => name === '自定义'

/** Two fields with units of their own have none in common. */
function commonUnit({ raw }: MetricCard): string {
  const units = new Set((raw.qualitative?.fieldList ?? []).map((field) => unitsOf([field])).filter(Boolean))
  return units.size === 1 ? [...units][0]! : ''
}

const two = (part: number) => String(part).padStart(2, '0')

/** "今天 08:05", "昨天", "3 天前", "3-05"; the year where it is another one. What lies ahead shows its date. */
export function formatRelativeDay(time: number, now: Date): string {
  const date = new Date(time)
  const days = dayDiff(dayOfDate(now), dayOfDate(date))
  if (days === 0) return `今天 ${two(date.getHours())}:${two(date.getMinutes())}`
  if (days === 1) return '昨天'
  if (days > 0 && days < 30) return `${days} 天前`
  const year = date.getFullYear() === now.getFullYear() ? '' : `${date.getFullYear()}-`
  return `${year}${date.getMonth() + 1}-${two(date.getDate())}`
}

/** In the user's order; those that it doesn't name follow. */
export function indicatorCards(flags: readonly Flag[], order: readonly string[], now: Date) {
  const placeOf = ({ id }: { id: unknown }) => (order.includes(String(id)) ? order.indexOf(String(id)) : order.length)
  return buildMetricCards(flags, [], now)
    .sort((a, b) => placeOf(a) - placeOf(b) || a.originIndex - b.originIndex)
    .map((card) => ({
      key: String(card.id),
      flag: card.raw,
      name: indicatorName(card.raw),
      valueText: card.valueText,
      unit: commonUnit(card),
      lastRecordText: card.ts ? `${formatRelativeDay(card.ts, now)} ${card.scene}`.trim() : '',
      // Without a range there is nothing to judge.
      statusText: card.statusKey === 'unknown' ? '' : card.statusText,
      isAbnormal: card.abnormal,
    }))
}
export type IndicatorCard = ReturnType<typeof indicatorCards>[number]
