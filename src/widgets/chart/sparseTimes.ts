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
  for (let slot = 1; slot < count - 1; slot++) taken.add(bestPlace(points, taken, start + stretch * slot, stretch / 2))
  return new Set([...taken].map((place) => points[place]!.time))
}

function bestPlace(points: readonly Point[], taken: ReadonlySet<number>, centre: number, reach: number): number {
  let [best, highest] = [-1, -Infinity]
  points.forEach(({ time }, place) => {
    if (taken.has(place)) return
    const distance = Math.abs(time - centre)
    // Outside of the stretch only nearness counts, and only if nothing lies inside.
    const score = distance <= reach ? peakHeight(points, place) * 1e6 + 1 / (1 + distance) : -distance
    if (score > highest) [best, highest] = [place, score]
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
