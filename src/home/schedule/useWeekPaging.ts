import { computed, ref, shallowRef } from 'vue'
import { addDays } from '@/domain/days.ts'
import { buildWeekDates } from '@/domain/dayStatus.ts'
import type { StripDay } from '@/domain/dayStatus.ts'

type Direction = 'prev' | 'next'

/** Length of the last stretch after the finger was lifted; the styles of the strip know it too. */
const releaseTime = 210

/** A finger that has moved this far sideways drags the week. */
export const startsDrag = (dx: number, dy: number): boolean => Math.abs(dx) >= 12 && Math.abs(dx) > Math.abs(dy)

/** Whether a drag of `dx` px goes on to the other week: far enough, or let go in full swing `elapsed` ms after its last move. */
export const commitsDrag = (dx: number, elapsed: number): boolean =>
  Math.abs(dx) > 60 || Math.abs(dx) / Math.max(1, elapsed) > 0.4

/** Pages the strip by a finger: the week follows it, and the neighbour comes in beside. */
export function useWeekPaging(weekList: () => StripDay[], today: () => string, showWeek: (day: string) => void) {
  const start = { x: 0, y: 0 }
  let lastMove = 0
  let width = 375

  /** the week that comes in while a drag or its last stretch runs */
  const incoming = shallowRef<{ days: StripDay[]; direction: Direction }>()
  const dx = ref(0)
  /** "": the finger moves; else where the weeks go by themselves */
  const release = ref<'' | 'commit' | 'back'>('')

  function bringIn(direction: Direction): void {
    const first = weekList()[0]!.formatTime
    const days = buildWeekDates(addDays(first, direction === 'prev' ? -7 : 7), today())
    incoming.value = { days, direction }
    dx.value = 0
  }

  function finish(isCommitted: boolean): void {
    release.value = isCommitted ? 'commit' : 'back'
    window.setTimeout(() => {
      const days = incoming.value?.days
      incoming.value = undefined
      release.value = ''
      if (isCommitted && days) showWeek(days[3]!.formatTime)
    }, releaseTime)
  }

  function allTouchStart(event: TouchEvent): void {
    const touch = event.changedTouches[0]!
    Object.assign(start, { x: touch.pageX, y: touch.pageY })
    width = (event.currentTarget as HTMLElement).clientWidth || width
  }

  function allTouchMove(event: TouchEvent): void {
    if (release.value) return
    const touch = event.changedTouches[0]!
    const moved = touch.pageX - start.x
    if (!incoming.value) {
      if (!startsDrag(moved, touch.pageY - start.y)) return
      bringIn(moved > 0 ? 'prev' : 'next')
    }
    dx.value = Math.max(-width, Math.min(width, moved))
    lastMove = Date.now()
  }

  function allTouchEnd(event: TouchEvent): void {
    if (release.value) return
    if (incoming.value) {
      // A finger that turned back past its start has no week to go to.
      const isAhead = dx.value > 0 === (incoming.value.direction === 'prev')
      return finish(isAhead && commitsDrag(dx.value, Date.now() - lastMove))
    }
    // A flick can be over before the first move was heard of.
    const touch = event.changedTouches[0]!
    const moved = touch.pageX - start.x
    if (Math.abs(moved) <= 30 || Math.abs(touch.pageY - start.y) >= Math.abs(moved)) return
    bringIn(moved > 0 ? 'prev' : 'next')
    // The new week must be drawn at its side before it can move in.
    window.requestAnimationFrame(() => window.requestAnimationFrame(() => finish(true)))
  }

  /** Positions of the week that goes and of the one that comes, while both show. */
  const weekDragTransform = computed(() => {
    if (!incoming.value) return undefined
    const side = incoming.value.direction === 'prev' ? -100 : 100
    const place = (percent: number, px = 0) => ({ transform: `translateX(calc(${percent}% + ${px}px))` })
    if (release.value === 'commit') return { old: place(-side), new: place(0) }
    if (release.value === 'back') return { old: place(0), new: place(side) }
    return { old: place(0, dx.value), new: place(side, dx.value) }
  })

  return { incoming, release, weekDragTransform, allTouchStart, allTouchMove, allTouchEnd }
}
