import { computed, readonly, shallowRef } from 'vue'
import { dayOfDate } from '@/domain/days.ts'

/**
 * The one clock of the application.
 *
 * - `now()` is exact: for what is recorded, sent or compared at a tap.
 * - `minute` and `today` are for what is shown. They move on by themselves, at each minute and at midnight, also when
 *   the phone has slept or the user has travelled: a computed that reads them needs no timer and no `onActivated`.
 *
 *     const isLate = computed(() => dose.time < minuteOfDate(minute.value))
 *
 * Rules in `domain/` take the time as an argument. Tests set it with `setClock` (`tests/setup/clock.ts`).
 */

export const now = (): Date => new Date()

const moment = shallowRef(now())

/** The present time in whole minutes: it changes no more often than that. */
export const minute = readonly(moment)

/** The device's calendar day, "YYYY-MM-DD". */
export const today = computed(() => dayOfDate(moment.value))

const minuteLength = 60_000

/** Text, since a time that is kept as `Date` follows the device into another zone. */
const markOf = (time: Date) => `${Math.floor(time.getTime() / minuteLength)} ${time.getTimezoneOffset()}`
let mark = markOf(moment.value)

/** Brings `minute` and `today` up to date at once. Only tests need it. */
export function moveClockOn(): void {
  const present = now()
  if (markOf(present) === mark) return
  mark = markOf(present)
  moment.value = present
}

/** Timers stand still while the phone sleeps: short steps, so that it is not a whole minute behind when it wakes up. */
const longestStep = 10_000

function tick(): void {
  moveClockOn()
  window.setTimeout(tick, Math.min(longestStep, minuteLength - (now().getTime() % minuteLength)))
}

if (typeof window !== 'undefined') {
  tick()
  document.addEventListener('visibilitychange', moveClockOn)
  for (const event of ['pageshow', 'focus'] as const) window.addEventListener(event, moveClockOn)
}
