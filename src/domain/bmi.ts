export interface BmiResult {
  /** rounded down, as shown */
  BMI: number
  result: '偏瘦' | '正常' | '超重'
  /** the weights between which the verdict is "正常", in whole kilograms */
  mixWeight: number
  maxWeight: number
}

/**
 * Body-mass index of an adult; undefined while a measure is missing. The verdict is taken on the exact value:
 * 18.52 shows as 18 and is normal all the same.
 */
export function bmiOf(weightKg: number | string, heightCm: number | string): BmiResult | undefined {
  const weight = Number(weightKg)
  const area = Number(heightCm) ** 2 / 10_000
  if (!(weight > 0 && area > 0)) return undefined
  const bmi = weight / area
  return {
    BMI: Math.floor(bmi),
    result: bmi > 24 ? '超重' : bmi < 18.5 ? '偏瘦' : '正常',
    mixWeight: Math.floor(18.5 * area),
    maxWeight: Math.floor(24 * area),
  }
}
