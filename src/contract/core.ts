/**
 * The form of everything that crosses the border to the backend.
 *
 * Each resource has a file beside this one that lists its records and its endpoints, keyed by
 * "METHOD /path". The client ($get, $post) and the sandbox's handlers are typed by the same map.
 */

/** One endpoint: what the query string and the JSON body hold, and the `data` of a successful reply. */
export interface Endpoint {
  query?: object
  body?: unknown
  data: unknown
}

/** Ids travel as numbers or texts; compare them with `sameId`. */
export type Id = string | number

export interface SuccessReply<Data> {
  code: 200 | '200'
  msg?: string
  data: Data
}

/** An ordinary refusal: it reaches the caller like a success and carries no data. */
export interface RefusedReply {
  code: 401 | '401'
  msg?: string
  data?: undefined
}

/** What `$get` and `$post` hand to a caller; every other reply rejects. */
export type Reply<Data> = SuccessReply<Data> | RefusedReply

/** A reply body as it arrives, before anything was checked. */
export interface ApiReply {
  code?: string | number
  msg?: string
  data?: unknown
  errCode?: number | string
}

/** Only code 200, as number or text, is success. Before this test `data` is typed as possibly absent. */
export function isSuccess<Data>(reply: Reply<Data> | undefined): reply is SuccessReply<Data> {
  return reply != null && String(reply.code) === '200'
}

export function sameId(a: Id | null | undefined, b: Id | null | undefined): boolean {
  return a != null && b != null && String(a) === String(b)
}

/** Switches travel as number, text or boolean; ask `isYes`. */
export type YesNo = boolean | 0 | 1 | '0' | '1' | ''

export function isYes(value: YesNo | null | undefined): boolean {
  return value === true || String(value) === '1'
}
