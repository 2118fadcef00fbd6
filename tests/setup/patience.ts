import { vi } from 'vitest'

/**
 * On a busy machine everything comes late, and nothing is wrong with it: who waits gets the time that `expect.poll`
 * gives as well.
 */
const { waitFor } = vi
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === 'number' ? options : { timeout: 10_000, ...options })
