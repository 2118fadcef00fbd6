import { setTimeout as sleep } from 'node:timers/promises'
import type { Context } from 'hono'
import { getCookie } from 'hono/cookie'
import type { Account } from './accounts.ts'

/** Another answer than the backend's own, as a test or a curious hand asks for it. It strikes one client only. */
export interface Fault {
  /** path of the endpoint, without "/api"; every endpoint when left out */
  path?: string
  /** number of requests that it strikes: 1 when left out */
  times?: number
  /** waits so many ms before it answers */
  delay?: number
  /** waits with its answer until the client's requests are released */
  held?: boolean
  /** answers with this business code, or with the code of an expired login beside it */
  code?: number | string
  errCode?: number | string
  msg?: string
  /** answers with success and this content */
  data?: unknown
  /** answers with this HTTP status */
  status?: number
  /** breaks the connection off without an answer */
  lost?: boolean
  /** the backend does what was asked and only the answer fails */
  done?: boolean
}

export const clientCookie = 'sandboxClient'

/** Whom a request comes from: an account, and the browser once it was given a cookie. */
export const clientsOf = (context: Context, account?: Account): string[] =>
  [account?.id, getCookie(context, clientCookie)].filter((client) => client !== undefined).map(String)

export class Faults {
  private waiting: { client: string; fault: Fault; left: number }[] = []
  private held: { clients: string[]; answer: () => void }[] = []

  add(client: string, fault: Fault): void {
    this.waiting.push({ client, fault, left: fault.times ?? 1 })
  }

  /** The fault that strikes this request, if any. */
  take(clients: string[], path: string): Fault | undefined {
    const entry = this.waiting.find(({ client, fault }) => clients.includes(client) && (fault.path ?? path) === path)
    if (entry && --entry.left <= 0) this.waiting = this.waiting.filter((other) => other !== entry)
    return entry?.fault
  }

  /** Resolves when a request that was struck may be answered. */
  async wait(clients: string[], { held, delay }: Fault): Promise<void> {
    if (held) await new Promise<void>((answer) => this.held.push({ clients, answer }))
    if (delay) await sleep(delay)
  }

  /** Answers what is held, and holds nothing that has yet to come. */
  release(clients: string[]): void {
    const isTheirs = (client: string) => clients.includes(client)
    for (const { client, fault } of this.waiting) if (isTheirs(client)) fault.held = false
    for (const entry of this.held) if (entry.clients.some(isTheirs)) entry.answer()
    this.held = this.held.filter((entry) => !entry.clients.some(isTheirs))
  }

  clear(clients?: string[]): void {
    this.waiting = this.waiting.filter(({ client }) => clients && !clients.includes(client))
  }
}
