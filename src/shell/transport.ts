/** One request to the backend: JSON goes there, anything may come back. `http.ts` decides what it means. */

export interface HttpResponse {
  status: number
  /** by lower-case name */
  headers: Record<string, string | undefined>
  /** the JSON of the body, else its text */
  data: unknown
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
    const request = new XMLHttpRequest()
    const fail = (reason: HttpFailure, cause: unknown = reason, response?: HttpResponse) =>
      reject(new HttpError(reason, `${method} ${url}: ${String(cause)}`, response))
    request.addEventListener('load', () => {
      const response = responseOf(request)
      if (response.status >= 200 && response.status < 300) resolve(response)
      else fail('status', response.status, response)
    })
    request.addEventListener('error', () => fail('silence'))
    request.addEventListener('timeout', () => fail('timeout'))
    signal?.addEventListener('abort', () => request.abort())
    try {
      request.open(method, withQuery(url, query))
      request.timeout = patience
      for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
      if (!signal?.aborted) request.send(body === undefined ? null : JSON.stringify(body))
    } catch (error) {
      fail('unsent', error)
    }
  })
}

/** Values that are missing are left out. */
function withQuery(url: string, query: object): string {
  const known = Object.entries(query).filter(([, value]) => value != null)
  if (!known.length) return url
  return `${url}${url.includes('?') ? '&' : '?'}${new URLSearchParams(known.map(([key, value]) => [key, String(value)]))}`
}

function responseOf(request: XMLHttpRequest): HttpResponse {
  const lines = request.getAllResponseHeaders().trim().split(/\r?\n/)
  const headers = Object.fromEntries(
    lines.map((line) => [line.slice(0, line.indexOf(':')).toLowerCase(), line.slice(line.indexOf(':') + 1).trim()]),
  )
  return { status: request.status, headers, data: contentOf(request.responseText) }
}

function contentOf(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
