/*
 * Keeps one row of notification switches per account and answers the requests that read or change
 * it. Reading gives null until a first change has made the row, and the changing requests share
 * `store`, which answers null.
 */
import type { PushEndpoints, PushSwitchInfo } from '../../src/contract/push.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers } from './define.ts'

interface SwitchRow extends Row, Omit<PushSwitchInfo, 'id'> {
  createBy: number
}

const pushSwitches = table<SwitchRow>('pushSwitches')
const switchesOf = (db: Db, user: Account) => db.rows(pushSwitches).find(({ createBy }) => createBy === user.id)

/**
 * The first request may name a single switch; the others then start from these values.
 */
const allOn = { remindOneSwitch: 0, remindTwoSwitch: 0, medicineCountSwitch: 0, medicineExpirationSwitch: 0 } as const

/** Changes the account's record; it is made when there is none. */
function store(db: Db, user: Account, switches: Partial<PushSwitchInfo>): null {
  const row = switchesOf(db, user)
  // The id is put back last because a request body is copied in as it comes and may carry an id of
  // its own.
  if (row) Object.assign(row, switches, { id: row.id })
  else db.insert(pushSwitches, { ...allOn, ...switches, createBy: user.id })
  return null
}

export default handlers<PushEndpoints>({
  'GET /push/getSwitchInfo': ({ db, user }) => switchesOf(db, user) ?? null,
  'POST /push/initSwitch': ({ body, db, user }) => store(db, user, body),
  'POST /push/changeWxSwitch': ({ body, db, user }) => store(db, user, { wxMessageSwitch: body.wxMessageSwitch }),
  'POST /push/changeSwitch': ({ body, db, user }) => store(db, user, body),
})
