/*
 * Pins down small rules that turn stored or typed values into what is shown: body-mass index,
 * treatment stages, medicine texts, mentions and amounts. The groups share no state; they hand
 * literal values to functions and compare the results, without opening a screen. Where a rule
 * depends on the present day, that day is passed in, so the results don't move with the clock.
 */
import { describe, expect, it } from 'vitest'
import { amountSoFar, cleanAmount, isZeroAmount, typedOver } from './amountText.ts'
import { bmiOf } from './bmi.ts'
import { groupInteractions, interactionQuery, principleLines } from './medicinePrinciple.ts'
import { caseMention, medicineMention, mentionsIn, mentionsRecord } from './mentions.ts'
import { monthDayLabel } from './days.ts'
import { stageDay, toStageRow } from './treatmentStage.ts'
import type { StageFields } from './treatmentStage.ts'

describe('body-mass index', () => {
  // The index is shown rounded down but classed by its exact value: 59 kg gives 18.2 and 60 kg
  // gives 18.5, both shown as 18, yet only the second is normal. 64.8 kg is exactly 20 on paper,
  // so an error in the division must not show as 19. The weight bounds follow from the height,
  // hence the same pair in each row.
  it.each([
    [59, 180, 18, '偏瘦'],
    [60, 180, 18, '正常'],
    [77, 180, 23, '正常'],
    [80, 180, 24, '超重'],
    [64.8, 180, 20, '正常'],
  ])('%d kg at %i cm shows %i and is %s', (weight, height, BMI, result) => {
    expect(bmiOf(weight, height)).toEqual({ BMI, result, mixWeight: 59, maxWeight: 77 })
  })

  // Numbers can be implausible as well as missing: 1.8 looks like a height in metres, and 180 kg
  // at 60 cm would be an index of 500.
  it.each([
    ['', 180],
    [60, 0],
    ['sixty', 180],
    [60, 1.8],
    [180, 60],
  ])('has no result for %s kg at %s cm', (weight, height) => expect(bmiOf(weight, height)).toBeUndefined())
})

describe('rows of a treatment course', () => {
  const today = '2025-03-05'
  it('lists a draft', () => {
    // The empty middle entry stands in both lists, so dropping it must keep times and doses
    // paired: 20:00 belongs to 2, not to the gap.
    const stage = {
      _localId: 's_1_2',
      remindTime: '2025-02-27',
      remindTimeEnd: '2025/03/01 23:59:59',
      takeTime: '08:00;;20:00',
      dose: '1;;2',
      unit: '片',
    }
    // Both ends count: 27 and 28 February and 1 March make 3 days. The index 1 becomes stage
    // number 2.
    expect(toStageRow(stage, 1, today)).toMatchObject({
      id: 's_1_2',
      remindId: null,
      isServer: false,
      stageNo: 2,
      startDate: '2025-02-27',
      endDate: '2025-03-01',
      days: 3,
      timesPerDay: 2,
      doses: '08:00 1片、20:00 2片',
    })
  })
  it('fills in what a stage lacks', () => {
    // A dose of 0 is a value and is shown, unlike the missing dose below, which becomes "--".
    expect(toStageRow({ id: 7, dose: 0 }, 0, today)).toMatchObject({
      id: 'server_7',
      isServer: true,
      startDate: today,
      endDate: today,
      createTime: today,
      days: 1,
      timesPerDay: 1,
      doses: '每次0',
    })
    // An end before the start still counts as 1 day. Without any id the row takes its index as
    // one.
    expect(toStageRow({ remindTime: '2025-03-05', remindTimeEnd: '2025-03-01' }, 0, today)).toMatchObject({
      id: 'stage_0',
      days: 1,
      doses: '每次--',
    })
  })
  it('says on which days a stage is taken', () => {
    // From the second stage on: a pause of 1 day without a run length, a run of 5 days with a
    // pause of 2, and weekdays kept as a JSON list in a string.
    const stages: StageFields[] = [
      {},
      { repeatFrequency: 1 },
      { executeFrequency: 5, repeatFrequency: 2 },
      { repeatWeekFrequency: '["一"]' },
    ]
    expect(stages.map((stage) => toStageRow(stage, 0, today).repeat)).toEqual(['', '每隔一天', '服5天停2天', '每周一'])
  })
  it('reads dates', () => {
    // Slashes become hyphens in the padded form, while "2025/3/5" comes back as it is.
    expect(['2025/03/05 08:00', '2025/3/5', ' ', undefined].map(stageDay)).toEqual(['2025-03-05', '2025/3/5', '', ''])
    expect([monthDayLabel('2025-03-05'), monthDayLabel('')]).toEqual(['3月5日', '--'])
    // The year is added once a day lies far enough ahead. Counted from 31 March 2025, 28 February
    // 2026 still goes without it and 1 March 2026 has it.
    const ahead = ['2025-02-28', '2026-02-28', '2026-03-01', '2027-03-05'].map((day) =>
      monthDayLabel(day, '2025-03-31'),
    )
    expect(ahead).toEqual(['2月28日', '2月28日', '2026年3月1日', '2027年3月5日'])
  })
})

describe('how a medicine works', () => {
  const name = '布洛芬'
  const tip =
    '温馨提示：不同品牌或地区的布洛芬可能会有不同的配方和适应症，使用前应仔细阅读说明书，并遵循医嘱或药师指导。'

  it('keeps amounts and hyphens inside a line', () => {
    // Reading starts at the first numbered line and leaves out the closing one. "0.5毫克" at the
    // start of a line must not pass for a list number, nor the hyphen in "2-3次" for a bullet.
    const result =
      '布洛芬的作用原理：\n以下是说明。\n1. **抑制**环氧化酶\n- 2. 每次0.5毫克，每日2-3次\n0.5毫克起效\n请遵医嘱。'
    expect(principleLines(result, name)).toEqual(['抑制环氧化酶', '每次0.5毫克，每日2-3次', '0.5毫克起效', tip])
  })
  it('starts at the first line when none is numbered', () => {
    expect(principleLines('- 退热\n0.3克一次\n结束', name)).toEqual(['退热', '0.3克一次', tip])
  })
  it('has only the tip after a single line, and says when nothing was found', () => {
    // The last line is dropped as a closing remark, so a text of one line leaves nothing but the
    // tip.
    expect(principleLines('1. 退热', name)).toEqual([tip])
    expect(principleLines('**无**', name)).toEqual([expect.stringContaining('无法找到名为“布洛芬”')])
  })

  it('asks about the other running medicines', () => {
    const reminds = [
      { medicineName: '布 洛芬' },
      { medicineName: '阿司 匹林' },
      { medicineName: '华法林', isCutOff: '1' },
    ]
    // Names are compared without blanks, the full-width one included. The medicine itself comes
    // first and isn't repeated from the reminders, and the one that is cut off stays out.
    expect(interactionQuery('布洛芬　', reminds)).toEqual([{ medicineName: '布洛芬' }, { medicineName: '阿司匹林' }])
  })
  it('groups partners by level, the gravest first', () => {
    const pair = (medicineName1: string, medicineName2: string, level: string, accuracy = '正确') => ({
      medicineName1,
      medicineName2,
      level,
      accuracy,
    })
    // The partner is whichever side isn't the medicine asked about. A pair whose accuracy isn't
    // "正确" goes to "未知" even if its level is grave, as 丙 does.
    const groups = groupInteractions(
      [pair(name, '甲', '轻度'), pair('乙', name, '严重'), pair(name, '丙', '严重', '存疑'), pair(name, '丁', '严重')],
      '布洛 芬',
    )
    expect(groups.map(({ label, medicineList }) => [label, medicineList])).toEqual([
      ['严重', ['乙', '丁']],
      ['轻度', ['甲']],
      ['未知', ['丙']],
    ])
  })
})

describe('mentions', () => {
  it('survive names with mark-up in them', () => {
    // The name holds quotes, an ampersand and tags, so it must be escaped on writing and restored
    // on reading. The ids go in as numbers and come back as strings.
    const html = `<p>吃了${medicineMention(12, '<b>"A&B"</b>')} 好些</p>${caseMention(7, '高血压')}`
    expect(html).not.toContain('<b>')
    expect(mentionsIn(html)).toEqual([
      { id: '12', name: '<b>"A&B"</b>', denotationChar: '@' },
      { id: '7', name: '高血压', denotationChar: '#' },
    ])
  })
  it('link a record by trigger and whole id', () => {
    const html = `<p>2012年 7 片 ${medicineMention(12, 'x')}</p>`
    expect(mentionsRecord(html, '@', 12)).toBe(true)
    // Id 1 is merely the beginning of 12, and 7 stands in the plain text, outside a mention.
    // Neither may count as a link.
    expect([
      mentionsRecord(html, '#', 12),
      mentionsRecord(html, '@', 1),
      mentionsRecord(html, '@', 7),
      mentionsRecord('', '@', 12),
    ]).toEqual([false, false, false, false])
  })
  it('are read whatever the order of their attributes, and whatever stands in them', () => {
    // Entities are decoded once: "&amp;lt;" becomes "&lt;" and not "<". The last one lies beyond
    // the range of Unicode and stays as text.
    const name = '&#x9499;&amp;lt;&#9999999999;'
    expect(mentionsIn(`<span class="mention" data-denotation-char="@" data-value="${name}">`)[0]?.name).toBe(
      '钙&lt;&#9999999999;',
    )
    expect(
      mentionsIn(`<span data-denotation-char='#' data-id="3" class="x mention" contenteditable>#a</span>`),
    ).toHaveLength(1)
  })
})

describe('typed amounts', () => {
  // A comma before exactly three digits groups thousands, as in "1,200", unless the number begins
  // with 0: "0,125" is a decimal, cut to 0.12. A blank parts a whole number from its fraction, so
  // "1 1/2" is 1.5 while "11/2" is 5.5. Ranges and texts with two amounts give nothing rather than
  // a guess.
  it.each([
    ['1.2.35', '1.23'],
    ['1a2', '12'],
    ['.5', '.5'],
    ['3.', '3.'],
    ['', ''],
    ['1,5', '1.5'],
    ['0，5', '0.5'],
    ['1。5', '1.5'],
    ['１２．５', '12.5'],
    ['1.2,35', '1.23'],
    ['1 000', '1000'],
    ['1/2片', '0.5'],
    ['３／４', '0.75'],
    ['1/0', ''],
    ['每次1片半', '1.5'],
    ['2½', '2.5'],
    ['1 1/2', '1.5'],
    ['2 3/4片', '2.75'],
    ['1 ½', '1.5'],
    ['11/2', '5.5'],
    ['1,200', '1200'],
    ['1,200.5', '1200.5'],
    ['12,500,000', '12500000'],
    ['0,125', '0.12'],
    ['1,2000', '1.20'],
    ['1-2', ''],
    ['每次1片，每日3次', ''],
  ])('"%s" becomes "%s"', (typed, clean) => expect(cleanAmount(typed, 2)).toBe(clean))
  // Undefined means that the text isn't a half-typed fraction or range: "1/2" is complete, whereas
  // "1/" counts as 1 until a denominator follows.
  it.each([
    ['1', undefined],
    ['1/', '1'],
    ['1/1', '1'],
    ['1/2', undefined],
    ['1-', '1'],
    ['1 ', '1'],
    ['2 8', '28'],
    ['1 1/', '1'],
    ['1 1/2', undefined],
    ['1 0', undefined],
  ])('"%s" may become another one: "%s" counts so far', (typed, amount) => expect(amountSoFar(typed)).toBe(amount))
  // A digit replaces the chosen amount, but a slash carries it on as the numerator: "1" and "/2"
  // give "1/2".
  it.each([
    ['1', '/', '1/'],
    ['1', '/2', '1/2'],
    ['3', '.', '0.'],
    ['3', '.5', '0.5'],
    ['3', '5', '5'],
    ['3', '', ''],
    ['', '.', '0.'],
    ['5.2', '-', '-'],
  ])('over a chosen "%s", "%s" gives "%s"', (chosen, typed, shown) => expect(typedOver(chosen, typed)).toBe(shown))
  it('tells zero from nothing', () => {
    // "0." isn't zero yet, since more digits may follow.
    expect(['0', '00', '0.00', '0.', '', '.', '0.01'].filter(isZeroAmount)).toEqual(['0', '00', '0.00'])
  })
})
