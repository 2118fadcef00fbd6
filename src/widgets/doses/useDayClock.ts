import { computed, shallowRef, watch } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import { dayOfDate, minuteOfDate, minuteOfDay } from '@/domain/days.ts'
import { minute, now } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { isQuiet } from './quietHand.ts'

/** Minutes after midnight for which the evening's doses may stay. */
const longestEvening = 30

/**
 * The moment for which due and late are worked out. It follows the clock by whole minutes, so that a tap does not work
 * all of them out again. At midnight the day doesn't change under the finger of somebody who takes his evening doses:
 * he would take tomorrow's. Unless the new day begins with a dose: yesterday's has the same name, and is taken. `cardsOf`
 * tells what is due on a day.
 */
export function useDayClock(cardsOf: (day: string) => readonly DayCard[] = () => []) {
  const clock = shallowRef(readClock())
  const today = computed(() => dayOfDate(clock.value.now))

  const beginsWithDose = (day: string) =>
    cardsOf(day).some(({ takeTimeList }) => takeTimeList.some(({ newTime }) => minuteOfDay(newTime) < longestEvening))
  const isBusy = (present: Date) =>
    minuteOfDate(present) < longestEvening && !isQuiet.value && !beginsWithDose(dayOfDate(present))

  /** `isEntering`: the user comes to the screen, and finds the present day. */
  function refreshClock(isEntering = false): void {
    const present = readClock()
    if (present.mark === clock.value.mark) return
    if (!isEntering && dayOfDate(present.now) > today.value && isBusy(present.now)) return
    clock.value = present
  }
  watch([minute, isQuiet], () => refreshClock())

  return { clock, today, refreshClock }
}

function readClock() {
  const present = now()
  const tz = tzAdapterState.getState()
  return { now: present, tz, mark: `${Math.floor(present.getTime() / 60_000)} ${JSON.stringify(tz)}` }
}
