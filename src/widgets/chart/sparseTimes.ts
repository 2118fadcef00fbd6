import { placeOf } from './trend.ts'

interface Point {
  time: number
  value: number
}

/**
 * The times of a few points that stand for all: they get a mark and their number. The first, the last, and between them
 * one for each equal stretch of time, peaks and troughs before all others. The points are in the order of time.
 */
export function pickSparseTimes(points: readonly Point[], count: number): Set<number> {
  const last = points.length - 1
  if (last < count) return new Set(points.map(({ time }) => time))
  const start = points[0]!.time
  const stretch = (points[last]!.time - start || 1) / (count - 1)
  const taken = new Set([0, last])
  for (let slot = 1; slot < count - 1; slot++) {
    const centre = start + stretch * slot
    taken.add(highestPeak(points, taken, centre, stretch / 2) ?? nearestFree(points, taken, centre))
  }
  return new Set([...taken].map((place) => points[place]!.time))
}

function highestPeak(
  points: readonly Point[],
  taken: ReadonlySet<number>,
  centre: number,
  reach: number,
): number | undefined {
  let [best, highest]: [number | undefined, number] = [undefined, -1]
  for (
    let place = placeOf(points, centre - reach);
    place < points.length && points[place]!.time <= centre + reach;
    place++
  ) {
    if (taken.has(place)) continue
    const score = peakHeight(points, place) * 1e6 + 1 / (1 + Math.abs(points[place]!.time - centre))
    if (score > highest) [best, highest] = [place, score]
  }
  return best
}

/** There are more points than marks: one is free. */
function nearestFree(points: readonly Point[], taken: ReadonlySet<number>, centre: number): number {
  let [best, least] = [0, Infinity]
  points.forEach(({ time }, place) => {
    const distance = Math.abs(time - centre)
    if (distance < least && !taken.has(place)) [best, least] = [place, distance]
  })
  return best
}

/** How far a point lies above or below both its neighbours; 0 on the way between them. */
function peakHeight(points: readonly Point[], place: number): number {
  const [before, { value }, after] = [points[place - 1]!.value, points[place]!, points[place + 1]!.value]
  return (value - before) * (after - value) <= 0 ? Math.abs(value - (before + after) / 2) : 0
}

/**
 * The times that are marked in a chart: those of the field whose values differ most. Undefined: all.
 */
export function markedTimes(series: readonly (readonly Point[])[], count: number): Set<number> | undefined {
  let widest: readonly Point[] | undefined
  let height = -1
  for (const points of series) {
    if (points.length < 2) continue
    let [low, high] = [Infinity, -Infinity]
    for (const { value } of points) {
      if (value < low) low = value
      if (value > high) high = value
    }
    if (high - low > height) [widest, height] = [points, high - low]
  }
  return widest && pickSparseTimes(widest, count)
}
