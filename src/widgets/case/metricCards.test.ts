/*
 * Checks how the indicators of a case become sorted cards, and where the pin order comes from.
 * Small builders make records that hold little more than the code reads, cast to the full types.
 * The first group hands pins and time straight to `buildMetricCards`; the second goes through
 * local storage, which is emptied before its tests.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { buildMetricCards } from './metricCards.ts'
import { readPinnedIds, savePinnedIds } from './pinnedOrderStore.ts'

/**
 * Months count from 0, so this is 1 June 2025. The cards use it only to decide whether a date
 * needs its year.
 */
const now = new Date(2025, 5, 1)
const value = (valCreateTime: string, fieldVal: string, tagId: FlagRecord['tagId'] = '') =>
  ({ valCreateTime, fieldVal, tagId }) as FlagRecord
const field = (unit: string, ...fieldValList: FlagRecord[]) =>
  ({ unit, target: '', fluctuation: '', fieldValList }) as unknown as QualitativeField
const flag = (id: number, target: string, ...fieldList: QualitativeField[]) =>
  ({ id, name: '', target, qualitative: { name: `指标${id}`, fieldList } }) as unknown as Flag
const card = (given: Flag) => buildMetricCards([given], [], now)[0]

describe('a metric card', () => {
  it('joins the latest values and judges them together', () => {
    // 150 lies above 90-140 and 55 below 60-90, hence 'mixed' and no single arrow. The card takes
    // the later of the two times, 08:07. The units differ only by a blank and are shown once.
    const pressure = flag(
      1,
      '90-140/60-90',
      field('mmHg ', value('2025-03-05 08:07:00', '150')),
      field('mmHg', value('2025-3-5 8:06', ' 55 ')),
    )
    expect(card(pressure)).toMatchObject({
      name: '指标1',
      valueText: '150/55',
      unit: 'mmHg',
      dateText: '3月5日 08:07',
      statusKey: 'mixed',
      arrow: '',
      abnormal: true,
    })
  })

  // A blank `tagId` marks an overall value. It decides only between equally new ones: in the third
  // row the tagged 6 from 10:00 beats the untagged 5 from 09:00. A blank newest value is not
  // replaced by an older one, so the card stays empty.
  it.each([
    ['the year, when it is another one', [value('2024-03-05 08:07:00', '5')], '5', '2024年3月5日 08:07'],
    [
      'the overall value of two that are equally new',
      [value('2025-03-05 08:07:00', '7', 3), value('2025-03-05 08:07:00', '5', ' ')],
      '5',
      '3月5日 08:07',
    ],
    [
      'the newest value, wherever it stands',
      [value('2025-03-05 10:00:00', '6', 3), value('2025-03-05 09:00:00', '5')],
      '6',
      '3月5日 10:00',
    ],
    ['a value without a time', [value('', '5')], '5', ''],
    [
      'nothing, when the newest is blank',
      [value('2025-03-04 08:00:00', '5'), value('2025-03-05 08:00:00', ' ')],
      '',
      '',
    ],
  ])('shows %s', (_, values, valueText, dateText) => {
    expect(card(flag(1, '3.9-6.1', field('单位', ...values)))).toMatchObject({
      valueText,
      dateText,
      unit: '',
      hasValue: valueText !== '',
    })
  })

  it('names the situation in which the newest value was measured', () => {
    const values = [value('2025-03-05 07:00:00', '5.6', 3), value('2025-03-05 10:00:00', '7.6', 4)]
    const glucose = flag(1, '3.9-6.1', field('mmol/L', ...values))
    glucose.qualitative.selectTagList = [
      { id: 3, tagName: '空腹' },
      { id: 4, tagName: '餐后2小时' },
    ]
    expect(card(glucose)).toMatchObject({ valueText: '7.6', scene: '餐后2小时' })
  })

  it('passes over what it cannot judge and bears records without fields', () => {
    // The target has no range before the slash, so 5 is left unjudged, and 70 within 60-90 alone
    // makes the card normal.
    expect(card(flag(1, '/60-90', field('', value('', '5')), field('', value('', '70'))))).toMatchObject({
      statusKey: 'normal',
    })
    // With no fields the list of latest values is empty, and the 0 inside `Math.max` keeps `ts`
    // from becoming -Infinity.
    expect(card({ id: 7 } as Flag)).toMatchObject({ name: '指标', statusKey: 'empty', statusText: '', ts: 0 })
  })

  it('comes by pin, then abnormal, then newest', () => {
    const of = (id: number, time: string, fieldVal: string) => flag(id, '1-9', field('', value(time, fieldVal)))
    const indicators = [
      null,
      flag(1, ''),
      of(2, '2025-03-01 08:00:00', '5'),
      of(3, '2025-03-05 08:00:00', '5'),
      of(4, '', '12'),
      of(5, '2025-03-01 08:00:00', '5'),
      of(6, '2020-01-01 08:00:00', '5'),
      of(3, '', '99'),
      {} as Flag,
    ]
    // Pins 6 and 5 lead, in pin order. Then comes 4, abnormal with 12 although it has no time,
    // then 3 before 2 by date, and 1 last for want of a value. The null, the record without an id
    // and the second 3 get no card.
    const cards = buildMetricCards(indicators, ['99', '6', 5], now)
    expect(cards.map(({ id }) => id)).toEqual([6, 5, 4, 3, 2, 1])
    // The pin '99' fits no indicator but keeps place 0, so 6 has `pinIndex` 1. `originIndex`
    // counts the null as well.
    expect(cards[0]).toMatchObject({ pinned: true, pinIndex: 1, originIndex: 6 })
  })
})

describe('the pin order of a case', () => {
  beforeEach(() => localStorage.clear())
  const marked = [
    { id: 1, isTop: 1, pinSort: 2 },
    { id: 2, pinned: true },
    { id: 3, topFlag: 1, topSort: 1 },
    { id: 4, isTop: '1', pinSort: 0 },
    null,
  ] as unknown as Flag[]

  it('comes from the marks of the indicators until the user chooses one', () => {
    // By sort number 3 has 1 and 1 has 2; 2 has none and goes last with 9999. The text '1' is no
    // mark, so 4 is left out.
    expect(readPinnedIds(5, marked)).toEqual(['3', '1', '2'])
    savePinnedIds(5, [])
    // A saved empty list is a choice too: the marks must not bring back what the user has
    // unpinned.
    expect(readPinnedIds('5', marked)).toEqual([])
    savePinnedIds(5, [2, '1'])
    expect(readPinnedIds(5, marked)).toEqual(['2', '1'])
    expect(readPinnedIds(6, marked)).toHaveLength(3)
  })

  // A missing case id adds nothing to the key, so the bare prefix is filled here. Something is
  // stored, so the marks no longer count, even if it is no list.
  it.each(['{', '{"a":1}', 'null'])('is empty when %s is stored', (text) => {
    localStorage.setItem('dsv_case_metric_pins_v1_', text)
    expect(readPinnedIds(undefined, marked)).toEqual([])
  })
})
