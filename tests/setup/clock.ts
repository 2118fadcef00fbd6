import { onTestFinished, vi } from 'vitest'
import { dayOfDate } from '@/domain/days.ts'
import { isNight } from '@/domain/doseWindow.ts'
import { moveClockOn } from '@/shell/time/now.ts'

/** Sets the time of the device for the running test. It stands still there: call this again to let time pass. */
export function setClock(time: Date | string): void {
  if (!vi.isFakeTimers()) {
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => {
      vi.useRealTimers()
      moveClockOn()
    })
  }
  vi.setSystemTime(time)
  moveClockOn()
}

/** For tests that tick off the doses of a morning and are about something else: after midnight a tap first asks which it means. */
export function passNight(): void {
  if (isNight(new Date())) setClock(`${dayOfDate(new Date())}T10:20`)
}

/**
 * The same for any dose of the day until 23:30: at this hour none is so far ahead that yesterday's could be meant. In a run
 * after midnight it is not yet so late that the phone counts as a day off, which moves the cards.
 */
export const passQuestions = (): void => setClock(`${dayOfDate(new Date())}T20:35`)
