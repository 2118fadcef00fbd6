/*
 * Answers the requests that read, add, change, move and delete medicines. The handlers first find
 * the row with the rights of the account, then let the store change it, and `toMedicine` turns
 * rows into what the screens show. Names, reminder count and pause state are worked out anew at
 * each reading and never stored in the row. Stocks are changed through the store alone, which
 * keeps the ledger in step.
 */
import type { Id } from '../../src/contract/core.ts'
import type { Medicine, MedicineEndpoints } from '../../src/contract/medicine.ts'
import { arePaused, plansOf } from '../../src/domain/plans.ts'
import { accounts } from './accounts.ts'
import type { Account } from './accounts.ts'
import { caseFor } from './caseStore.ts'
import { namesLike } from './catalogue/lookUp.ts'
import { serverDay, serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { categoryName } from './medicineCategory.ts'
import {
  addMedicine,
  chestFor,
  chests,
  findMedicine,
  ledger,
  medicinesIn,
  medicinesOf,
  updateMedicine,
} from './medicineStore.ts'
import type { MedicineRow } from './medicineStore.ts'
import { reminds } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

const pageSize = 20

/**
 * Judged as of the server's current day. Deletion and `isPause` rest on this list, not on
 * `remindCount`, which is filtered separately and without regard to the day.
 */
const linkedTo = (db: Db, medicine: MedicineRow) => plansOf(medicine.id, db.rows(reminds), serverDay())

/** The medicine with the names of its chest and category, and how many reminders it has: those that are over count too. */
export function toMedicine(db: Db, medicine: MedicineRow): Medicine {
  // Reminders may hold the medicine's id as a text, hence the conversion. The parent row of a
  // course is left out of the count.
  const isLinked = ({ medicineId, remindType }: RemindRow) =>
    Number(medicineId) === medicine.id && remindType !== 'COURSE_PARENT'
  return {
    ...medicine,
    categoryName: categoryName(db, medicine.category),
    medicineChestName: db.find(chests, medicine.medicineChestId)?.medicineChestName ?? '',
    remindCount: db.rows(reminds).filter(isLinked).length,
    isPause: arePaused(linkedTo(db, medicine)) ? 1 : 0,
  }
}

/**
 * Gives null instead of a refusal when the medicine is unknown, in the recycle bin or out of the
 * account's reach.
 */
function withLedger(db: Db, user: Account, id: Id): Medicine | null {
  const medicine = findMedicine(db, user, id)
  if (!medicine) return null
  const entries = db.rows(ledger).filter(({ medicineId }) => medicineId === medicine.id)
  return { ...toMedicine(db, medicine), medicineCountList: entries }
}

/** Into the recycle bin. */
function recycle(db: Db, medicines: MedicineRow[]): null {
  // All medicines are checked before the first one is marked, so a batch with one linked medicine
  // changes nothing.
  if (medicines.some((medicine) => linkedTo(db, medicine).length)) {
    throw new Refusal(401, '该药品已关联用药提醒，请先删除提醒')
  }
  // The row stays in its table and is only marked; the store's finders skip it from then on.
  for (const medicine of medicines) Object.assign(medicine, { isDeleted: true, updateTime: serverTime() })
  return null
}

export default handlers<MedicineEndpoints>({
  'GET /medicine/findById': ({ query, db, user }) => withLedger(db, user, query.id),
  'GET /medicine/findShareMedicineById': ({ query, db, user }) => withLedger(db, user, query.id),
  'GET /medicine/findByCategory': ({ query, db, user }) => {
    // Without a chest id above 0 the account's own medicines are listed. With one, the account
    // must own or share the chest, and then sees all that lies in it.
    const chest = Number(query.medicineChestId) > 0 ? chestFor(db, user, query.medicineChestId!) : undefined
    // An empty category lets everything through. A text such as '0' becomes -1, the value that
    // medicines without a category carry.
    return (chest ? medicinesIn(db, chest) : medicinesOf(db, user))
      .filter(({ category }) => !query.category || category === (Number(query.category) || -1))
      .map((medicine) => toMedicine(db, medicine))
  },
  'GET /medicine/searchByNameDistinct': ({ query, db, user }) => {
    const names = namesLike(query.drugName)
    // Page 3 starts at (3 - 1) * 20 = 40; a page below 1 is read as page 1. Only the catalogue's
    // names are paged, not the account's own medicines.
    const first = (Math.max(Number(query.page), 1) - 1) * pageSize
    return {
      searchList: medicinesOf(db, user)
        .filter(({ medicineName }) => medicineName.includes(query.drugName.trim()))
        .map((medicine) => toMedicine(db, medicine)),
      drugList: names.slice(first, first + pageSize).map((drugName) => ({ drugName })),
      allResults: names.length,
    }
  },

  'POST /medicine/addMedicine': ({ body, db, user }) => toMedicine(db, addMedicine(db, user, body)),
  'POST /medicine/updateMedicine': ({ body, db, user }) => {
    // Members of a shared chest pass this lookup too, so they can change what lies in it.
    updateMedicine(db, user, known(findMedicine(db, user, body.id)), body)
    return null
  },
  'POST /medicine/deleteMedicine': ({ body, db, user }) => recycle(db, [known(findMedicine(db, user, body.id))]),
  'POST /medicine/deleteMedicineBatch': ({ body, db, user }) =>
    recycle(
      db,
      body.map(({ id }) => known(findMedicine(db, user, id))),
    ),
  'POST /medicine/transferMedicine': ({ body, db, user }) => {
    for (const { id, category, medicineChestId } of body) {
      // Both keys are always present in this form, so an entry without a category sets -1 and one
      // without a chest takes the medicine out of its chest. Moving into a chest also hands the
      // medicine to the owner of that chest.
      updateMedicine(db, user, known(findMedicine(db, user, id)), { category, medicineChestId })
    }
    return null
  },
  'POST /medicine/caseAddMedicine': ({ body, db, user }) => {
    const medicine = known(findMedicine(db, user, body.id))
    // The medicine has to belong to whoever owns the case, who need not be the account that asks.
    const owner = caseFor(db, user, body.caseId ?? medicine.caseId).createBy
    if (medicine.createBy === owner) return toMedicine(db, medicine)
    const { medicineName, medicineCount, unit, expirationDate, image, picture, thumbnail, remark } = medicine
    // Category and chest are left out because they belong to the other account; the copy starts
    // with -1 and 0. The original keeps its stock.
    const copy = { medicineName, medicineCount, unit, expirationDate, image, picture, thumbnail, remark }
    return toMedicine(db, addMedicine(db, known(db.find(accounts, owner)), copy))
  },
})
