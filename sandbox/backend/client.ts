/*
 * Sends requests to the backend's request method and unwraps the reply, so that tests read the
 * data or catch an error. Both get and post go through call, which carries the token from one
 * reply to the next request; the calls of one client therefore depend on their order, starting
 * with a login as in newVisitor.
 */
import type { BodyOf, DataOf, GetPath, PostPath, QueryOf, Spec } from '../../src/contract/index.ts'
import type { Backend } from './server.ts'

/** Talks to a backend as one account does, for its tests: typed by path, and a refusal is thrown as its code. */
export class Client {
  token = ''
  private readonly backend: Backend
  constructor(backend: Backend) {
    this.backend = backend
  }

  get<Path extends GetPath>(path: Path, query?: QueryOf<Spec<'GET', Path>>): Promise<DataOf<Spec<'GET', Path>>> {
    return this.call('GET', path, undefined, query)
  }

  post<Path extends PostPath>(
    path: Path,
    body?: BodyOf<Spec<'POST', Path>>,
    query?: QueryOf<Spec<'POST', Path>>,
  ): Promise<DataOf<Spec<'POST', Path>>> {
    // Without a body an empty object is sent, so the backend has JSON to parse.
    return this.call('POST', path, body ?? {}, query)
  }

  /** A sandbox control. */
  async control(path: string, body: object = {}): Promise<void> {
    const init = { method: 'POST', headers: { Token: this.token }, body: JSON.stringify(body) }
    await this.backend.request(`/sandbox-control${path}`, init)
  }

  private async call<Data>(method: string, path: string, body: unknown, query: object = {}): Promise<Data> {
    const search = new URLSearchParams(Object.entries(query).map(([key, value]) => [key, String(value)]))
    const response = await this.backend.request(`/api${path}?${search}`, {
      method,
      headers: { Token: this.token },
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    // A reply without the header keeps the old token. This comes before the check of the code, so
    // a refusal can renew it too.
    this.token = response.headers.get('token') ?? this.token
    const reply = await response.json()
    if (reply.code !== '200') throw new Error(`${reply.code} ${reply.msg}`)
    return reply.data
  }
}

/** A new visitor on a phone of his own. */
export async function newVisitor(backend: Backend): Promise<Client> {
  const client = new Client(backend)
  await client.post('/user/login', { phone: '', password: '', accountSource: 3 })
  return client
}
