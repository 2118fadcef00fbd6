/*
 * Builds the preset indicators from compact tuples, one call of preset for each. A normal range is
 * written as low and high, and centred turns it into target and fluctuation: [90, 140] for 收缩压
 * becomes 115 and 25. Field ids and tag ids each run on across all presets, so a new one must not
 * reuse a number.
 */
import type { Qualitative, QualitativeType } from '../../../src/contract/qualitative.ts'

type Range = [low: number, high: number]

/**
 * Three decimals remove binary noise: 6.1 - 3.9 gives 2.1999999999999997, and half of it must come
 * out as 1.1.
 */
const round = (value: number) => Math.round(value * 1000) / 1000
/** Ranges travel as centre and half-width. */
const centred = ([low, high]: Range) => ({ target: round((low + high) / 2), fluctuation: round((high - low) / 2) })

function preset(
  id: number,
  name: string,
  type: QualitativeType,
  unit: string,
  fields: [id: number, fieldName: string, range: Range][],
  tags: [id: number, tagName: string, range?: Range][] = [],
): Qualitative {
  // The unit is shared by all fields. A tag without a range spreads undefined, which adds nothing,
  // so it has no target or fluctuation key.
  return {
    id,
    name,
    type,
    createBy: 'admin',
    qualitativeType: 2,
    fieldList: fields.map(([fieldId, fieldName, range]) => ({
      id: fieldId,
      createBy: 'admin',
      fieldName,
      unit,
      ...centred(range),
    })),
    tagList: tags.map(([tagId, tagName, range]) => ({ id: tagId, tagName, ...(range && centred(range)) })),
  }
}

/** What every user may track. Screens know the templates 1 to 4 and the fields 1, 2 and 6 by their ids. */
export const presetIndicators: Qualitative[] = [
  preset(
    1,
    '血压',
    'pressure',
    'mmHg',
    [
      [2, '收缩压', [90, 140]],
      [1, '舒张压', [60, 90]],
    ],
    [
      [1, '早晨'],
      [2, '睡前'],
    ],
  ),
  preset(2, '血脂', 'Bloodlipids', 'mmol/L', [
    [3, '总胆固醇', [2.8, 5.2]],
    [4, '甘油三酯', [0.56, 1.7]],
    [5, '高密度脂蛋白', [1, 2]],
    [7, '低密度脂蛋白', [1, 3.4]],
  ]),
  preset(3, '体重', 'weight', 'kg', [[6, '体重', [50, 70]]]),
  preset(
    4,
    '血糖',
    'glucose',
    'mmol/L',
    [[8, '血糖', [3.9, 6.1]]],
    [
      [3, '空腹', [3.9, 6.1]],
      [4, '餐后2小时', [4.4, 7.8]],
      [5, '睡前', [4.4, 7]],
    ],
  ),
  preset(
    5,
    '心率',
    'heartRate',
    '次/分',
    [[9, '心率', [60, 100]]],
    [
      [6, '静息'],
      [7, '运动后', [90, 150]],
    ],
  ),
  preset(6, '体温', 'bodyTemper', '℃', [[10, '体温', [36.1, 37.2]]]),
]
