import { onTestFinished, vi } from 'vitest'

/** Ten seconds pass in which a save is not answered. */
export function waitLong(): void {
  const real = performance.now.bind(performance)
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => real() + 10_000)
  onTestFinished(() => void clock.mockRestore())
}
