import type { BodyOf, DataOf, Endpoints, QueryOf } from '../../src/contract/index.ts'
import type { Account, Db } from './db.ts'

export interface Call<E> {
  query: QueryOf<E>
  body: BodyOf<E>
  /** the signed-in account */
  user: Account
  db: Db
  /** adds a reply header */
  setHeader: (name: string, value: string) => void
}

/** A handler returns the reply's `data`, or throws a `Refusal`. */
export type Handlers<Map> = { [Key in keyof Map]: (call: Call<Map[Key]>) => DataOf<Map[Key]> | Promise<DataOf<Map[Key]>> }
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
