/*
 * Lists what an account deleted within the last ten days and puts single items back. Medicines
 * stay in their table with a mark, whereas deleted reminders lie in a table of their own, so the
 * two are restored differently.
 */
import type { RecycleEndpoints } from '../../src/contract/recycle.ts'
import { addDays, serverTime } from './dates.ts'
import { handlers, known } from './define.ts'
import { toMedicine } from './medicine.ts'
import { chests, medicines } from './medicineStore.ts'
import { deletedReminds, restoreRemind, toReminds } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

const keptDays = 10

export default handlers<RecycleEndpoints>({
  'GET /recycle/list': ({ db, user }) => {
    const now = serverTime()
    // Only the date moves: 2026-03-15 09:00:00 gives 2026-03-05 09:00:00. Such times have a fixed
    // width, so comparing them as text follows their order.
    const since = addDays(now.slice(0, 10), -keptDays) + now.slice(10)
    const isOwn = (row: { createBy: number; updateTime: string }) => row.createBy === user.id && row.updateTime >= since
    const reminds = db.rows(deletedReminds).filter(isOwn)
    // A course comes back whole, so its stages are not listed beside it.
    const isListed = ({ parentId }: RemindRow) => !reminds.some(({ id }) => id === Number(parentId))
    return {
      medicineList: db
        .rows(medicines)
        .filter((row) => row.isDeleted && isOwn(row))
        .map((row) => toMedicine(db, row)),
      remindList: toReminds(db, user, reminds.filter(isListed)),
    }
  },
  'POST /recycle/restoreMedicine': ({ body, db, user }) => {
    const isIt = (row: { id: number; createBy: number }) => row.id === Number(body.id) && row.createBy === user.id
    const medicine = known(db.rows(medicines).find((row) => row.isDeleted && isIt(row)))
    const isChestThere = db.find(chests, medicine.medicineChestId) !== undefined
    // If the chest has gone meanwhile, the medicine goes to chest 0; otherwise the last source is
    // false and changes nothing.
    Object.assign(medicine, { isDeleted: false, updateTime: serverTime() }, !isChestThere && { medicineChestId: 0 })
    return null
  },
  'POST /recycle/restoreRemind': ({ body, db, user }) => {
    const rows = db.rows(deletedReminds).filter(({ createBy }) => createBy === user.id)
    const remind = known(rows.find(({ id }) => id === Number(body.id)))
    // `rows` is a filtered copy, so restoring may take rows out of the table while this loop runs.
    for (const row of rows) if (row === remind || Number(row.parentId) === remind.id) restoreRemind(db, row)
    return null
  },
})
