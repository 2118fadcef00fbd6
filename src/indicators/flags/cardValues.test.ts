/*
 * Checks the card of a single indicator and the summary of several, on flags built by hand without
 * a backend. The parts of a target text, split by "/", belong to the fields in their order. The
 * cards are compared by toMatchObject, so a case names just the properties that matter to it.
 */
import { expect, test } from 'vitest'
import type { Flag, FlagRecord, QualitativeField } from '@/contract/qualitative.ts'
import { flagCard, summaryOf } from './cardValues.ts'

/**
 * Values are given as day, number and an optional tag, and may be listed in any order, since the
 * card has to find the first and the latest by time.
 */
const field = (unit: string, ...values: [time: string, fieldVal: string, tagId?: number][]): QualitativeField => ({
  id: 1,
  fieldName: '值',
  unit,
  target: '',
  fluctuation: '',
  fieldValList: values.map(
    ([day, fieldVal, tagId = '']) => ({ fieldVal, tagId, valCreateTime: `2025-03-${day} 08:00:00` }) as FlagRecord,
  ),
})
const flag = (target: string, ...fieldList: QualitativeField[]) =>
  ({ name: '', target, qualitative: { name: '指标', fieldList } }) as unknown as Flag

// Progress is measured by the distance to the range. Against 50-60, 70 is 10 too high and 65 is 5
// too high, so the value came 5 nearer and is improving. From 12 to 3 against 3.9-6.1 it crosses
// the whole range, which counts as worse although 3 lies closer. In the last case 7.5 is compared
// with the 8 of the same tag and not with the earlier 5, which gives -0.5.
test.each([
  [
    'nothing yet',
    flag('90-140', field('mmHg')),
    { value: '', range: '', count: 0, standing: 'empty', change: undefined },
  ],
  [
    'two values in one unit',
    flag('90-140/60-90', field('mmHg', ['04', '120']), field('mmHg', ['04', '80'])),
    { value: '120 / 80', unit: 'mmHg', range: '90-140 / 60-90', standing: 'stable', change: undefined },
  ],
  [
    'units of its own',
    flag('50-70/60-80', field('kg', ['04', '62']), field('cm', ['04', '81'])),
    { value: '62kg / 81cm', unit: '', standing: 'off' },
  ],
  [
    'a value that comes nearer, listed in any order',
    flag('50-60', field('kg', ['04', '65'], ['02', '70'])),
    { standing: 'improving', count: 2, change: { text: '-5 kg', look: 'good' } },
  ],
  [
    'a value that moves away',
    flag('50-60', field('kg', ['02', '61'], ['04', '65.25'])),
    { standing: 'off', change: { text: '+4.25 kg', look: 'bad' } },
  ],
  [
    'a value that has fallen through its range',
    flag('3.9-6.1', field('mmol/L', ['02', '12'], ['04', '3'])),
    { standing: 'off', change: { text: '-9 mmol/L', look: 'bad' } },
  ],
  [
    'a pressure of which one number is better and one is worse',
    flag('90-140/60-90', field('mmHg', ['02', '160'], ['04', '145']), field('mmHg', ['02', '80'], ['04', '95'])),
    { standing: 'off' },
  ],
  [
    'a value that moves within its range',
    flag('50-60', field('', ['02', '55'], ['04', '58'])),
    { standing: 'stable', change: { text: '+3', look: 'flat' } },
  ],
  [
    'the same value again',
    flag('', field('', ['02', '55'], ['04', '55'])),
    { standing: 'unknown', range: '', change: { text: '持平', look: 'flat' } },
  ],
  [
    'the first value of the same situation',
    flag('3.9-6.1', field('', ['01', '5'], ['02', '8', 4], ['04', '7.5', 4])),
    { change: { text: '-0.5' } },
  ],
])('a card shows %s', (_, given, card) => expect(flagCard(given)).toMatchObject(card))

test('the summary counts each indicator once', () => {
  // The first number is the latest value; without a second one the value has not moved.
  const of = (fieldVal: string, first = fieldVal) => flagCard(flag('50-60', field('', ['02', first], ['04', fieldVal])))
  const none = flagCard(flag('', field('')))
  expect(summaryOf([of('55'), of('56')])).toEqual({ title: '全部都在目标范围内', text: '2项稳定' })
  // One without values is counted as still to be recorded and does not spoil the friendly title.
  expect(summaryOf([of('55'), of('65', '70'), none])).toEqual({
    title: '最近状态不错',
    text: '1项稳定，1项改善中，1项待记录',
  })
  // A single indicator that got worse outweighs the one that improved. Below, groups with a count
  // of zero are left out of the text.
  expect(summaryOf([of('65', '70'), of('70', '65')]).title).toBe('继续加油呀')
  expect(summaryOf([of('70', '65')])).toEqual({ title: '继续加油呀', text: '1项待改善' })
})
