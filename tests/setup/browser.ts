import { beforeEach, expect, vi } from 'vitest'
import { config } from 'vitest-browser-vue'
import { installDirectives } from '@/shell/directives/index.ts'
import { dropLooks } from '@/shell/backend/findLate.ts'
import '@/shell/looks/base.css'
import { keepMessages } from './messages.ts'

config.global.plugins.push(installDirectives)

const clearMessages = keepMessages()

/** Requests whose answer is not read to its end yet. */
const running = new Set<Promise<unknown>>()
const { fetch } = window
window.fetch = (...request) => {
  const answer = fetch(...request)
  const read = answer
    .then((response) => response.clone().text())
    .catch(() => {})
    .finally(() => running.delete(read))
  running.add(read)
  return answer
}

// The tests of a file share one page, and files the browser's storage: nothing that one leaves behind reaches the next,
// and no late answer to a screen that is gone writes into the storage of another account.
beforeEach(async () => {
  dropLooks()
  await vi.waitFor(() => expect(running.size).toBe(0))
  clearMessages()
  // A question that nobody has answered would lie over every later test, and each of its taps wait for a minute.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  localStorage.clear()
  sessionStorage.clear()
})
