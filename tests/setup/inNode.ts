import { vi } from 'vitest'
import type * as Transport from '../../src/shell/backend/transport.ts'
import { createBackend } from '../../sandbox/backend/server.ts'

/**
 * The application's requests, in Node, to a backend of the test's own, with a clock that the test moves on:
 *
 *     vi.mock('@/shell/backend/transport.ts', async (actual) => (await import('…/inNode.ts')).transportInNode(await actual()))
 */

let backend = createBackend()
const requests = { underWay: 0 }

/** Which answers are lost from now on: before the backend has done its work, or after. */
export const network = { loses: (): '' | 'before' | 'after' => '' }

/** Nothing is left of earlier tests. */
export const renewBackend = () => void (backend = createBackend())

export async function request(path: string, init: RequestInit = {}): Promise<Response> {
  requests.underWay++
  try {
    const response = await backend.request(path, init)
    // Whoever waits for the backend waits for the whole answer.
    return new Response(await response.text(), response)
  } finally {
    requests.underWay--
  }
}

export function transportInNode(transport: typeof Transport): typeof Transport {
  const send: typeof transport.send = async ({ method, url, query = {}, headers, body }) => {
    const lost = network.loses()
    if (lost === 'before') throw new transport.HttpError('silence', url)
    const search = new URLSearchParams(Object.entries(query).map(([name, value]) => [name, String(value)]))
    const init = { method, headers, body: body === undefined ? undefined : JSON.stringify(body) }
    const response = await request(`${url}?${search}`, init)
    if (lost) throw new transport.HttpError('silence', url)
    return { status: response.status, headers: Object.fromEntries(response.headers), data: await response.json() }
  }
  return { ...transport, send }
}

const { setImmediate } = globalThis

/** Lets time pass, and the backend finish whatever it is at. Needs `vi.useFakeTimers`. */
export async function pass(minutes: number): Promise<void> {
  const end = Date.now() + minutes * 60_000
  while (Date.now() < end) {
    do await new Promise((resolve) => setImmediate(resolve))
    while (requests.underWay)
    if (vi.getTimerCount()) await vi.advanceTimersToNextTimerAsync()
    else vi.setSystemTime(end)
  }
}
