import { computed, readonly, ref } from 'vue'
import { dayOfDate } from '@/domain/days.ts'
import { minute, now } from './now.ts'

/** What the server's answers tell of this phone's clock, which its user or an empty battery may have set wrong. */

const lead = ref<number>()

/** Minutes by which the phone's clock is ahead of the server's. Undefined: no answer has told yet. */
export const minutesAhead = readonly(lead)

/**
 * Every answer of the backend comes by here. What counts is when it was asked for: the phone may have slept before it
 * looked at the answer. One that a cache has kept tells nothing, and not every server lets its time be read.
 */
export function noteServerTime(askedAt: Date, { date, age }: Record<string, string | undefined>): void {
  const time = Date.parse(date ?? '')
  if (!Number.isNaN(time) && !(Number(age) > 0)) lead.value = Math.round((askedAt.getTime() - time) / 60_000)
}

/** The present time by the server's clock, as far as it is known. */
export const serverNow = (): Date => new Date(now().getTime() - (lead.value ?? 0) * 60_000)

/** In minutes. Whoever is off by less may have set the clock by hand for a journey. */
const wrongDay = 20 * 60

/** The day that it really is, while the phone's date is wrong: the doses that show as today's are not. */
export const realDay = computed(() =>
  minute.value && Math.abs(lead.value ?? 0) >= wrongDay ? dayOfDate(serverNow()) : undefined,
)

/** Today; where the phone's date is ahead, the real day: nobody may fall silent there because his plan counts as over. */
export function sureToday(): string {
  const shown = dayOfDate(now())
  return realDay.value && realDay.value < shown ? realDay.value : shown
}
