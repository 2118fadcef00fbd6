import { isLarge, parseLarge, textOf } from './largeReply.ts'

/** One request to the backend: JSON goes there, anything may come back. `http.ts` decides what it means. */

export interface HttpResponse {
  status: number
  /** by lower-case name */
  headers: Record<string, string | undefined>
  /** the JSON of the body, else its text */
  data: unknown
  /** megabytes: whatever goes through all of it lets the screen go on in between */
  isLarge?: boolean
}

export interface HttpRequest {
  method: 'GET' | 'POST'
  /** may carry its own query */
  url: string
  query?: object
  headers: Record<string, string>
  body?: unknown
  /** cancels the request: its promise then never settles */
  signal?: AbortSignal
}

/**
 * Why a request failed. "offline": the phone has no network, nothing was sent. "unsent": an error before anything was
 * sent. "silence": no answer, or one that broke off. "status": an answer whose status is no success.
 */
export type HttpFailure = 'offline' | 'unsent' | 'timeout' | 'silence' | 'status'

export class HttpError extends Error {
  readonly reason: HttpFailure
  readonly response?: HttpResponse
  constructor(reason: HttpFailure, message: string, response?: HttpResponse) {
    super(message)
    this.reason = reason
    this.response = response
  }
}

const patience = 30_000

/** Resolves to an answer with a success status; everything else is an `HttpError`. */
export function send({ method, url, query = {}, headers, body, signal }: HttpRequest): Promise<HttpResponse> {
  return new Promise((resolve, reject) => {
    const fail = (reason: HttpFailure, cause: unknown = reason, response?: HttpResponse) =>
      reject(new HttpError(reason, `${method} ${url}: ${String(cause)}`, response))
    const abort = new AbortController()
    let request: Request
    try {
      request = new Request(withQuery(url, query), {
        method,
        headers,
        body: body === undefined ? null : JSON.stringify(body),
        signal: abort.signal,
        // With a cache a second try would wait for the answer to the first, up to 20 s in Chromium.
        cache: 'no-store',
      })
    } catch (error) {
      return fail('unsent', error)
    }
    const limit = window.setTimeout(() => {
      fail('timeout')
      abort.abort()
    }, patience)
    signal?.addEventListener('abort', () => abort.abort())
    if (signal?.aborted) abort.abort()
    fetch(request)
      .then(responseOf)
      .then(
        (response) => {
          if (response.status >= 200 && response.status < 300) resolve(response)
          else fail('status', response.status, response)
        },
        (error) => signal?.aborted || fail('silence', error),
      )
      .finally(() => window.clearTimeout(limit))
  })
}

/** Values that are missing are left out. */
function withQuery(url: string, query: object): string {
  const known = Object.entries(query).filter(([, value]) => value != null)
  if (!known.length) return url
  return `${url}${url.includes('?') ? '&' : '?'}${new URLSearchParams(known.map(([key, value]) => [key, String(value)]))}`
}

async function responseOf(response: Response): Promise<HttpResponse> {
  const { status, headers } = response
  const text = await textOf(response)
  return { status, headers: Object.fromEntries(headers), data: await contentOf(text), isLarge: isLarge(text) }
}

async function contentOf(text: string): Promise<unknown> {
  try {
    return isLarge(text) ? await parseLarge(text) : JSON.parse(text)
  } catch {
    return text
  }
}
