/*
 * Turns the stored values of an indicator into what its charts draw. One list of points is built
 * for each field, sorted by time, and the overall trend takes these lists whole, while each
 * situation filters them by its tag. Series, ranges and the fields named below belong together by
 * position alone, so their order must stay that of fieldList.
 */
import type { Flag, FlagRecord } from '@/contract/qualitative.ts'
import { isBlank, measuredAt, unitsOf } from '@/domain/indicators.ts'
import { rangesOf } from '@/domain/metricRange.ts'
import type { Trend, TrendField, TrendPoint } from '@/widgets/chart/trend.ts'

/** What the charts of an indicator are drawn from: all values, and once more those of each situation chosen for it. */
export function trendsOf({ target, qualitative }: Pick<Flag, 'target' | 'qualitative'>): Trend[] {
  const rangeOf = rangesOf({ target, qualitative })
  const series = qualitative.fieldList.map(({ fieldValList }, place) =>
    (fieldValList ?? [])
      .flatMap((value) => {
        // A blank or unreadable value becomes NaN and is dropped below, as is one without a time;
        // a measured 0 stays.
        const [time, number] = [
          measuredAt(value),
          isBlank(value.fieldVal) ? Number.NaN : Number.parseFloat(value.fieldVal),
        ]
        return time && !Number.isNaN(number)
          ? { ...pointOf(value), time, value: number, range: rangeOf(place, value.tagId) }
          : []
      })
      .sort((a, b) => a.time - b.time),
  )
  const ranges = (tagId?: string) => series.map((_, place) => rangeOf(place, tagId))
  const scenes = qualitative.selectTagList ?? []
  return [
    { id: '0', name: '整体趋势', series, ranges: ranges() },
    ...scenes.map(({ id, tagName }, place) => {
      // One without an id has a chart of its own, and no values.
      const tagId = String(id || `none-${place}`)
      return {
        id: tagId,
        name: tagName,
        series: series.map((points) => points.filter((point) => point.tagId === tagId)),
        ranges: ranges(tagId),
      }
    }),
  ]
}

/**
 * Tags are made trimmed text here because the filter for a situation compares them strictly with
 * an id that was made text too.
 */
const pointOf = ({ tagId, tagName, remark }: FlagRecord): Pick<TrendPoint, 'scene' | 'note'> & { tagId: string } => ({
  tagId: String(tagId ?? '').trim(),
  scene: tagName,
  note: remark,
})

export const trendFields = ({ fieldList }: Pick<Flag['qualitative'], 'fieldList'>): TrendField[] =>
  fieldList.map((field) => ({ name: field.fieldName.trim(), unit: unitsOf([field]) }))
