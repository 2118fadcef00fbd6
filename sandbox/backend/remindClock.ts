import type { DoseBody, DoseTakenBody, RemindClockEndpoints } from '../../src/contract/remind.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known } from './define.ts'
import { clocks, remindFor } from './remindStore.ts'

const isDose = (clock: DoseBody, remindId: number, { clockDate, clockTime }: DoseBody) =>
  clock.remindId === remindId && clock.clockDate === clockDate && clock.clockTime === clockTime

/** A dose that is settled already stays as it is. */
function clockIn(db: Db, user: Account, body: DoseTakenBody): void {
  const { id } = remindFor(db, user, body.remindId)
  if (db.rows(clocks).some((clock) => isDose(clock, id, body))) return
  const { clockDate, clockTime, dose } = body
  db.insert(clocks, { remindId: id, clockDate, clockTime, createTime: serverTime(), dose })
}

function cancel(db: Db, user: Account, body: DoseBody): void {
  const { id } = remindFor(db, user, body.remindId)
  db.remove(clocks, (clock) => isDose(clock, id, body))
}

export default handlers<RemindClockEndpoints>({
  'POST /remind/clockIn': ({ body, db, user }) => {
    clockIn(db, user, body)
    return { medicineCount: null }
  },
  'POST /remind/clockInBatch': ({ body, db, user }) => {
    for (const dose of body) clockIn(db, user, dose)
    return null
  },
  'POST /remind/cancelClockIn': ({ body, db, user }) => {
    cancel(db, user, body)
    return null
  },
  'POST /remind/cancelClockInBatch': ({ body, db, user }) => {
    for (const dose of body) cancel(db, user, dose)
    return null
  },
  'POST /remind/updateClock': ({ body, db, user }) => {
    const clock = known(db.find(clocks, body.id))
    remindFor(db, user, clock.remindId)
    clock.createTime = body.createTime
    return null
  },
})
