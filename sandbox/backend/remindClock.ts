/*
 * Clocks doses in and out for reminders the account may edit. remindFor checks the right, then
 * takeDose or returnDose changes the clock-ins and the stock together.
 */
import type { RemindClockEndpoints } from '../../src/contract/remind.ts'
import { handlers, known } from './define.ts'
import { medicines } from './medicineStore.ts'
import { lightPiece } from './puzzle.ts'
import { returnDose, takeDose } from './remindDose.ts'
import { clocks, remindFor } from './remindStore.ts'

export default handlers<RemindClockEndpoints>({
  'POST /remind/clockIn': ({ body, db, user }) => {
    const remind = remindFor(db, user, body.remindId)
    takeDose(db, remind, body)
    lightPiece(db, user)
    // Read after takeDose, so that the dose just taken is counted; null when the medicine is not
    // found.
    return { medicineCount: db.find(medicines, remind.medicineId)?.medicineCount ?? null }
  },
  'POST /remind/clockInBatch': ({ body, db, user }) => {
    // All reminders are checked before the first dose is taken, so a refused one leaves the whole
    // batch untouched.
    const doses = body.map((dose) => ({ dose, remind: remindFor(db, user, dose.remindId) }))
    for (const { remind, dose } of doses) takeDose(db, remind, dose)
    // A batch lights one piece however many doses it holds, and an empty one lights none.
    if (doses.length) lightPiece(db, user)
    return null
  },
  'POST /remind/cancelClockIn': ({ body, db, user }) => {
    returnDose(db, remindFor(db, user, body.remindId), body)
    return null
  },
  'POST /remind/cancelClockInBatch': ({ body, db, user }) => {
    const doses = body.map((dose) => ({ dose, remind: remindFor(db, user, dose.remindId) }))
    for (const { remind, dose } of doses) returnDose(db, remind, dose)
    return null
  },
  'POST /remind/updateClock': ({ body, db, user }) => {
    const clock = known(db.find(clocks, body.id))
    // Called for its refusal alone: the right to change a clock-in comes from its reminder.
    remindFor(db, user, clock.remindId)
    clock.createTime = body.createTime
    return null
  },
})
