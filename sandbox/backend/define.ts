import type { BodyOf, DataOf, Endpoints, QueryOf } from '../../src/contract/index.ts'
import type { Account } from './accounts.ts'
import type { Db } from './db.ts'

export interface Call<E> {
  /** as typed, but every value of a query string is a text */
  query: QueryOf<E>
  /** dates in it are padded already */
  body: BodyOf<E>
  /** the signed-in account */
  user: Account
  db: Db
  /** query of the page that asks, by which a person steers the sandbox */
  page: URLSearchParams
  /** adds a reply header */
  setHeader: (name: string, value: string) => void
}

/** A handler returns the reply's `data`, or throws a `Refusal`. */
export type Handlers<Map> = {
  [Key in keyof Map]: (call: Call<Map[Key]>) => DataOf<Map[Key]> | Promise<DataOf<Map[Key]>>
}
export type AllHandlers = Handlers<Endpoints>

/** Types the handlers of one resource: one that is missing breaks the build. */
export const handlers = <Map>(table: Handlers<Map>): Handlers<Map> => table

/** Ends a request with another code than 200. */
export class Refusal extends Error {
  readonly code: string
  constructor(code: string | number, msg: string) {
    super(msg)
    this.code = String(code)
  }
}

/** The row, or the refusal that it does not exist. */
export function known<T>(row: T | undefined | null): T {
  if (row == null) throw new Refusal(1004, '数据不存在')
  return row
}
