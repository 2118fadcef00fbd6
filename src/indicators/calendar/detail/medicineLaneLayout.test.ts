/*
 * Checks how reminders become bars for March 2027. The helper follows the order the code needs:
 * statuses of the whole month first, then the lanes of each week, then the bars, with the 10th as
 * today and no limit on lanes.
 */
import { expect, it } from 'vitest'
import type { Remind } from '@/contract/remind.ts'
import { monthDays, remindStatuses } from '@/domain/monthStatus.ts'
import { barsOf, medicineLaneLayout, monthWeeks } from './medicineLaneLayout.ts'

// March 2027 begins on a Monday and has 31 days.
const month = '2027-03'
const remind = (id: number, medicineName: string, fields: Partial<Remind> = {}) =>
  ({
    id,
    medicineName,
    takeTime: '08:00',
    dose: '1',
    remindTime: '2027-01-01',
    createTime: '2027-01-01 07:00:00',
    takeUser: 5,
    ...fields,
  }) as Remind
function layout(reminds: Remind[]) {
  const statuses = reminds.map((each) => remindStatuses(each, monthDays(month)))
  return monthWeeks(month).map((each) => {
    const week = medicineLaneLayout(each, reminds, statuses)
    return { ...week, bars: barsOf(week, Infinity, reminds, statuses, '2027-03-10', 7) }
  })
}

it('a daily reminder has one bar a week, which runs on between the weeks of the month', () => {
  const weeks = layout([remind(1, '钙片')])
  // The reminder began in January, yet its first bar has no run before it, because the statuses
  // cover March alone.
  expect(weeks.map(({ bars: [bar] }) => [bar!.start, bar!.end, bar!.contPrev, bar!.contNext])).toEqual([
    [0, 6, false, true],
    [0, 6, true, true],
    [0, 6, true, true],
    [0, 6, true, true],
    [0, 2, true, false],
  ])
  expect(weeks[4]!.days).toEqual(['2027-03-29', '2027-03-30', '2027-03-31', undefined, undefined, undefined, undefined])
  // Monday the 8th is past and was missed; Thursday the 11th is after today.
  const [monday, , , thursday] = weeks[1]!.bars[0]!.statusDays
  expect([monday!.label, thursday!.label]).toEqual(['未打卡', '待服用'])
  expect(weeks[4]!.bars[0]!.description).toBe('钙片，2027-03-29 待服用，2027-03-30 待服用，2027-03-31 待服用')
})

it('each run of days is a bar of its own, in the uppermost lane that is free', () => {
  // Two days on and one off from Monday the 1st fill columns 0 to 1, 3 to 4 and 6. 乙 fits the gap
  // at 2, so one lane is enough.
  const cycle = remind(1, '甲', { executeFrequency: 2, repeatFrequency: 1, remindTime: '2027-03-01' })
  const wednesday = remind(2, '乙', { repeatWeekFrequency: '["三"]' })
  const [week] = layout([cycle, wednesday])
  expect(week!.bars.map(({ name, start, end, lane }) => [name, start, end, lane])).toEqual([
    ['甲', 0, 1, 0],
    ['乙', 2, 2, 0],
    ['甲', 3, 4, 0],
    ['甲', 6, 6, 0],
  ])
})

it('what lies below the third lane is counted by reminder, and persons tell the same medicine apart', () => {
  const onMonday = { remindTime: '2027-03-01', remindTimeEnd: '2027-03-01' }
  const [first, second] = layout([
    remind(1, '钙片', { ...onMonday, nickName: '妈妈' }),
    remind(2, '钙片', { ...onMonday, nickName: '本人', isShare: '1' }),
    remind(3, '', onMonday),
    remind(4, '丁', onMonday),
  ])
  // Four bars share Monday and take lanes 0 to 3. Lane 3 is below the folded three, hence one
  // hidden reminder. A shared reminder says 他人, whatever its nickname.
  expect(first!.bars.map(({ name }) => name)).toEqual(['钙片 · 妈妈', '钙片 · 他人', '用药', '丁'])
  expect([first!.laneCount, first!.hiddenCount, second!.laneCount]).toEqual([4, 1, 0])
})
