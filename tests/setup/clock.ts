import { onTestFinished, vi } from 'vitest'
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
