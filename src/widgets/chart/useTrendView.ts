import { computed, reactive, ref, shallowReactive, watch } from 'vue'
import { now } from '@/shell/time/now.ts'
import { timesOf } from './trend.ts'
import type { Span, Trend } from './trend.ts'
import {
  dragWindow,
  fullSpan,
  lastMoment,
  levelFor,
  levelWindow,
  nextZoom,
  recordDayMarks,
  windowCaption,
  zoomTip,
  zoomWindow,
} from './trendWindow.ts'
import type { Level, Zoom } from './trendWindow.ts'

const day = 86_400_000
const tipTime = 1000

/**
 * What the charts of an indicator show: a window for each, which a level, the date sheet and two fingers set for all, and
 * one finger for its own. New values bring back the windows of the level chosen; until there is one, the narrowest that
 * reaches back to the newest value.
 */
export function useTrendView(trends: () => readonly Trend[]) {
  const zoom = ref<Zoom>({ level: '7', hours: 24 })
  const isChosen = ref(false)
  /** the days that the user has chosen himself */
  const ownDays = ref<Span>()
  const windows = shallowReactive(new Map<string, Span>())
  const tip = ref('')

  const times = computed(() => (trends()[0] ? timesOf(trends()[0]!) : []))
  const full = () => fullSpan(times.value, now().getTime())
  const newestOf = ({ series }: Trend) => Math.max(...series.map((points) => points.at(-1)?.time ?? -Infinity))

  function showAll(windowOf: (trend: Trend) => Span) {
    for (const trend of trends()) windows.set(trend.id, windowOf(trend))
  }

  function showLevel(level: Level) {
    const present = now().getTime()
    zoom.value = { level, hours: 24 }
    showAll((trend) => {
      const newest = newestOf(trend)
      return levelWindow(level, Number.isFinite(newest) ? newest : full().right, present)
    })
  }

  watch(
    trends,
    () => {
      windows.clear()
      const { level } = zoom.value
      const newest = times.value.at(-1)
      if (level === 'custom') showAll(() => ownDays.value!)
      else showLevel(isChosen.value || newest === undefined ? level : levelFor(newest, now().getTime()))
    },
    { immediate: true },
  )

  function setLevel(level: Level) {
    isChosen.value = true
    showLevel(level)
  }

  function setDays({ start, end, preset }: { start: Date; end: Date; preset: Level | '' }) {
    isChosen.value = true
    ownDays.value = { left: start.getTime(), right: end.getTime() + day }
    zoom.value = { level: preset || 'custom', hours: 24 }
    showAll(() => ownDays.value!)
  }

  let tipEnd = 0
  function pinch(id: string, isCloser: boolean, place: number) {
    const next = nextZoom(zoom.value, isCloser)
    if (!next) return
    const touched = windows.get(id)!
    const time = touched.left + place * (touched.right - touched.left)
    showAll((trend) =>
      zoomWindow(zoom.value, next, windows.get(trend.id)!, time, nearestTime(trend, time), now().getTime()),
    )
    zoom.value = next
    isChosen.value = true
    tip.value = zoomTip(next)
    vibrate()
    window.clearTimeout(tipEnd)
    tipEnd = window.setTimeout(() => (tip.value = ''), tipTime)
  }

  return reactive({
    zoom,
    windows,
    tip,
    times,
    setLevel,
    setDays,
    pinch,
    drag: (id: string, from: Span, share: number) => windows.set(id, dragWindow(from, share, full())),
    caption: computed(() => windowCaption(windows.get(trends()[0]!.id)!, times.value)),
    /** what the date sheet opens with */
    days: () => {
      const { left, right } = windows.get(trends()[0]!.id)!
      return {
        start: left,
        end: lastMoment({ left, right }),
        anchor: times.value.at(-1) ?? right,
        marks: recordDayMarks(times.value),
      }
    },
  })
}

function nearestTime({ series }: Trend, time: number): number {
  const times = series.flat().map((point) => point.time)
  return times.reduce((best, one) => (Math.abs(one - time) < Math.abs(best - time) ? one : best), times[0] ?? time)
}

export function vibrate(): void {
  try {
    navigator.vibrate?.(15)
  } catch {
    // A phone that refuses to vibrate shows the same.
  }
}
