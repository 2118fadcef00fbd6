import { expect, inject } from 'vitest'

/** Asks the backend of the flows directly, as the account behind the token. */
export async function api<Data>(token: string, path: string, body?: object): Promise<Data> {
  const response = await fetch(`${inject('appUrl')}/api${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { 'Content-Type': 'application/json', Token: token },
    body: JSON.stringify(body),
  })
  const reply = await response.json()
  expect(String(reply.code), path).toBe('200')
  return reply.data
}
