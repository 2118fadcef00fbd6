export interface BmiResult {
  /** rounded down, as shown */
  BMI: number
  result: '偏瘦' | '正常' | '超重'
  /** the weights between which the verdict is "正常", in whole kilograms */
  mixWeight: number
  maxWeight: number
}

/** No adult is outside of these: a height in metres, or both measures in each other's place. */
const possible = { low: 5, high: 200 }

/**
 * Body-mass index of an adult; undefined while a measure is missing or makes no sense. The verdict is taken on the
 * exact value: 18.52 shows as 18 and is normal all the same.
 */
export function bmiOf(weightKg: number | string, heightCm: number | string): BmiResult | undefined {
  const square = Number(heightCm) ** 2
  const area = square / 10_000
  // Not by `area`: 64.8 / 3.24 is 19.999999999999996 to a computer.
  const bmi = (Number(weightKg) * 10_000) / square
  if (!(bmi >= possible.low && bmi <= possible.high)) return undefined
  return {
    BMI: Math.floor(bmi),
    result: bmi > 24 ? '超重' : bmi < 18.5 ? '偏瘦' : '正常',
    mixWeight: Math.floor(18.5 * area),
    maxWeight: Math.floor(24 * area),
  }
}
