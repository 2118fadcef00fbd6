/*
 * Plants a year of readings for three indicators: blood pressure, blood sugar and a custom
 * template of girths. For each one a function tells what was measured at a given age in days, and
 * `measure` walks from the oldest day to today and stores the results. The values come from a slow
 * trend plus sines of the day, without chance, so the same age gives the same value in every seed.
 */
import { presetIndicators } from '../catalogue/indicators.ts'
import type { Account } from '../accounts.ts'
import { addDays, serverDay, serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { addFlag, addValues, templates, toGoals } from '../flagStore.ts'
import type { FlagRow } from '../flagStore.ts'

const days = 365

/** Swings about a level that falls or rises in the course of the year, the same in every seed. */
const swing = (day: number, size: number) =>
  Math.round((Math.sin(day * 1.7) + Math.sin(day * 0.61) * 0.8) * size * 10) / 10
const tenth = (value: number) => Math.round(value * 10) / 10

/**
 * What was measured at one moment: `values` follow the order of the fields, and `time` is the hour
 * and minute.
 */
interface Measured {
  time: string
  values: number[]
  tagId?: number
  remark?: string
}

/** A year of the account holder's readings: blood pressure twice a day, blood sugar in its situations, and his girths. */
export function seedIndicators(db: Db, account: Account): void {
  const today = serverDay()
  // Read once, so that all three indicators stop at the same moment.
  const now = serverTime()
  /** `readings`: what was measured on a day, so many days ago */
  function measure(flag: FlagRow, fields: { id: number }[], readings: (age: number) => Measured[]): void {
    // Age 0 is included, which makes 366 days, stored from old to new.
    for (let age = days; age >= 0; age--) {
      const day = addDays(today, -age)
      for (const { time, values, tagId, remark } of readings(age)) {
        const valCreateTime = `${day} ${time}:00`
        // Goals differ by situation; a reading without a tag takes those under tag 0.
        const goals = flag.goals.filter((goal) => goal.tagId === (tagId ?? 0))
        // The goal is spread first, so that the reading's own id, value and tag win over it. A
        // field without a goal adds nothing.
        const rows = fields.map(({ id }, place) => ({
          ...goals.find(({ fieldId }) => fieldId === id),
          id,
          fieldVal: values[place],
          valCreateTime,
          tagId,
          remark,
        }))
        // Leaves out what lies ahead: at noon, today's 21:30 reading is not stored yet.
        if (valCreateTime < now) addValues(db, flag, rows, valCreateTime)
      }
    }
    flag.createTime = `${addDays(today, -days)} 07:00:00`
  }
  const preset = (id: number) => presetIndicators.find((template) => template.id === id)!

  const pressure = preset(1)
  measure(
    addFlag(db, account, pressure, { name: '我的血压', reachTime: 450, reachReward: '带全家去海边住两天' }),
    pressure.fieldList,
    (age) => {
      // Falls towards today: 126 + 365 / 20 is about 144 a year ago, and 126 now.
      const level = 126 + age / 20
      return [
        ['07:10', 0],
        ['21:30', 5],
      ].map(([time, later]) => {
        const high = Math.round(level + Number(later) + swing(age + Number(later), 5))
        return { time: String(time), values: [high, Math.round(high * 0.62)], remark: high > 150 ? '昨晚没睡好' : '' }
      })
    },
  )

  const glucose = preset(4)
  const [fasting, afterMeal] = glucose.tagList
  // The first field gets a goal for each of the two situations, beside the general ones.
  const goals = toGoals([
    ...glucose.fieldList,
    ...[fasting!, afterMeal!].map((tag) => ({ ...tag, id: glucose.fieldList[0]!.id, tagId: tag.id })),
  ])
  measure(addFlag(db, account, glucose, { goals }), glucose.fieldList, (age) => {
    const level = 5.2 + age / 500
    // At first twice a week, every day in the last two months.
    if (age > 60 && age % 4) return []
    // The untagged afternoon reading comes every twelfth day only.
    return [
      { time: '06:50', values: [tenth(level + swing(age, 0.3))], tagId: Number(fasting!.id) },
      { time: '14:10', values: [tenth(level + 1.9 + swing(age + 3, 0.5))], tagId: Number(afterMeal!.id) },
      ...(age % 12 ? [] : [{ time: '17:30', values: [tenth(level + 0.4)] }]),
    ]
  })

  // Inserted without fields at first, because the field ids are made from the template's own id: 7
  // would give 70 and 71.
  const girths = db.insert(templates, {
    name: '身体围度',
    type: 'custom',
    createBy: account.id,
    qualitativeType: 2,
    fieldList: [],
    tagList: [],
  })
  girths.fieldList = [
    ['腰围', 78, 6],
    ['臀围', 94, 6],
  ].map(([name, target, fluctuation], place) => ({
    id: girths.id * 10 + place,
    fieldName: String(name),
    unit: 'cm',
    target: Number(target),
    fluctuation: Number(fluctuation),
  }))
  // Every fourteenth day, today included.
  measure(addFlag(db, account, girths, { reachTime: 4018 }), girths.fieldList, (age) =>
    age % 14 ? [] : [{ time: '08:00', values: [tenth(82 + age / 60 + swing(age, 0.4)), tenth(97 + age / 90)] }],
  )
}
