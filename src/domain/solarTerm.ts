/** The 24 solar terms, by the Sun's apparent longitude (low-accuracy method of Meeus), dated in UTC+8. */

const TERMS = [
  '立春', '雨水', '惊蛰', '春分', '清明', '谷雨', '立夏', '小满', '芒种', '夏至', '小暑', '大暑',
  '立秋', '处暑', '白露', '秋分', '寒露', '霜降', '立冬', '小雪', '大雪', '冬至', '小寒', '大寒',
] // prettier-ignore

const DAY_MS = 86_400_000
const UNIX_EPOCH = 2_440_587.5
const CHINA_MS = 8 * 3_600_000

const turn = (degrees: number) => ((degrees % 360) + 360) % 360
const sin = (degrees: number) => Math.sin((degrees * Math.PI) / 180)

/** Apparent longitude of the Sun in degrees at a Julian day. */
function sunLongitude(julianDay: number): number {
  const t = (julianDay - 2_451_545) / 36_525
  const anomaly = 357.52911 + 35_999.05029 * t - 0.0001537 * t * t
  const node = 125.04 - 1_934.136 * t
  return turn(
    280.46646 +
      36_000.76983 * t +
      0.0003032 * t * t +
      (1.914602 - 0.004817 * t - 0.000014 * t * t) * sin(anomaly) +
      (0.019993 - 0.000101 * t) * sin(2 * anomaly) +
      0.000289 * sin(3 * anomaly) -
      0.00569 -
      0.00478 * sin(node),
  )
}

const years = new Map<number, Map<string, string>>()

/** The terms of a year by their day, "2-3" for 3 February. */
export function yearSolarTerms(year: number): Map<string, string> {
  const cached = years.get(year)
  if (cached) return cached
  const terms = new Map<string, string>()
  const start = Date.UTC(year, 0, 1) / DAY_MS + UNIX_EPOCH - 8 / 24
  let previous = sunLongitude(start - 1)
  for (let i = 0; i < 370; i++) {
    const day = start + i
    const longitude = sunLongitude(day)
    const arc = turn(longitude - previous)
    TERMS.forEach((name, k) => {
      const target = turn(315 + 15 * k - previous)
      if (!(target > 0 && target <= arc)) return
      let low = day - 1
      let high = day
      for (let step = 0; step < 24; step++) {
        const middle = (low + high) / 2
        if (turn(sunLongitude(middle) - previous) < target) low = middle
        else high = middle
      }
      const date = new Date(((low + high) / 2 - UNIX_EPOCH) * DAY_MS + CHINA_MS)
      // The last days looked at belong to the next year.
      if (date.getUTCFullYear() === year) terms.set(`${date.getUTCMonth() + 1}-${date.getUTCDate()}`, name)
    })
    previous = longitude
  }
  years.set(year, terms)
  return terms
}

/** The solar term that falls on the day, as the device's calendar shows it, or the empty text. */
export function getSolarTerm(date: Date | null | undefined): string {
  if (!date || Number.isNaN(date.getTime())) return ''
  return yearSolarTerms(date.getFullYear()).get(`${date.getMonth() + 1}-${date.getDate()}`) ?? ''
}
