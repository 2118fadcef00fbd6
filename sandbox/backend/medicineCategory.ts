/*
 * Keeps the categories of each account beside the fixed ones of the system, remembers which of
 * them an account hides, and rates how well its medicines are stocked. Medicines refer to a
 * category by id only, with -1 for none, so deleting a category must also clean up the medicines.
 * The score is computed from the current medicines at each request and is not stored.
 */
import type { Id } from '../../src/contract/core.ts'
import type { MedicineCategory, MedicineCategoryEndpoints } from '../../src/contract/medicine.ts'
import type { Account } from './accounts.ts'
import { adviceEntries, mustHaveCategories, systemCategories } from './catalogue/categories.ts'
import { serverDay } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known } from './define.ts'
import { medicines, medicinesOf } from './medicineStore.ts'

const categories = table<Row & { categoryName: string; createBy: number }>('medicineCategories')
const hidden = table<Row & { userId: number; categoryId: number }>('hiddenCategories')

/** The system's categories and those of one account. */
export function categoriesOf(db: Db, userId: number): MedicineCategory[] {
  return [...systemCategories, ...db.rows(categories).filter(({ createBy }) => createBy === userId)]
}

export function categoryName(db: Db, id: number): string {
  // Not limited to one account, since a medicine in a shared chest may carry a category of the
  // chest's owner. An id that is not found, such as -1, gives an empty name.
  return (systemCategories.find((row) => row.id === id) ?? db.find(categories, id))?.categoryName ?? ''
}

/**
 * Searches the stored rows only, so the system's categories can be neither renamed nor deleted,
 * and neither can those of another account.
 */
const own = (db: Db, user: Account, id: Id) =>
  known(db.rows(categories).find((row) => row.id === Number(id) && row.createBy === user.id))

/** Two usable medicines complete a category; what is expired or used up counts half. */
function scoreOf(usable: number, total: number): number {
  // Two usable ones give 10. One usable out of three gives 5 + min(2, 1) * 2.5 = 7.5, and two
  // expired ones alone give 5.
  const places = Math.min(usable, 2)
  return places * 5 + Math.min(total - usable, 2 - places) * 2.5
}

export default handlers<MedicineCategoryEndpoints>({
  'GET /medicine/getCategoryList': ({ db, user }) => categoriesOf(db, user.id),
  'POST /medicine/addCategory': ({ body, db, user }) =>
    db.insert(categories, { categoryName: body.categoryName, createBy: user.id }),
  'POST /medicine/updateCategory': ({ body, db, user }) => {
    own(db, user, body.id).categoryName = body.categoryName
    return null
  },
  /** Its medicines stay, without a category. */
  'POST /medicine/deleteCategory': ({ body, db, user }) => {
    const gone = own(db, user, body.id)
    db.remove(categories, (row) => row === gone)
    // Goes through all rows, including those in the recycle bin, so that a medicine restored later
    // does not point to a category that is gone.
    for (const medicine of db.rows(medicines)) if (medicine.category === gone.id) medicine.category = -1
    return null
  },

  'GET /medicine/getHideCategoryList': ({ db, user }) =>
    db
      .rows(hidden)
      .filter(({ userId }) => userId === user.id)
      .map(({ categoryId }) => ({ categoryId })),
  'POST /medicine/hideCategory': ({ body, db, user }) => {
    const ids = new Set(body.map(({ categoryId }) => Number(categoryId)))
    // Removing first keeps one row for each hidden category, however often it is hidden; the set
    // has already merged duplicates within the request.
    db.remove(hidden, ({ userId, categoryId }) => userId === user.id && ids.has(categoryId))
    for (const categoryId of ids) db.insert(hidden, { userId: user.id, categoryId })
    return null
  },
  'POST /medicine/showCategory': ({ body, db, user }) => {
    const ids = new Set(body.map(({ categoryId }) => Number(categoryId)))
    db.remove(hidden, ({ userId, categoryId }) => userId === user.id && ids.has(categoryId))
    return null
  },

  'GET /medicine/getAdviseMedicineList': () => adviceEntries,
  'GET /medicine/medicineCalculateScore': ({ db, user }) => {
    const today = serverDay()
    const all = medicinesOf(db, user)
    // A medicine is still usable on its expiration day, and one without a date does not expire.
    // The dates are compared as texts, so both sides need the same year-first form.
    const usable = all.filter(
      ({ medicineCount, expirationDate }) => medicineCount > 0 && (!expirationDate || expirationDate >= today),
    )
    const countIn = (list: typeof all, id: Id) => list.filter(({ category }) => category === id).length
    const commonMedicineList = mustHaveCategories.map(({ id, categoryName }) => ({
      id,
      categoryName,
      categotrScore: scoreOf(countIn(usable, id), countIn(all, id)),
      medicineCount: countIn(all, id),
    }))
    // Cuts off the must-have categories by their number, which is right only as long as they stand
    // at the head of the system's list.
    const otherCategories = categoriesOf(db, user.id).slice(mustHaveCategories.length)
    // A category counts from two usable medicines on, for 5 points; two such categories reach the
    // limit of 10.
    const myselfMedicineScore = Math.min(10, otherCategories.filter(({ id }) => countIn(usable, id) > 1).length * 5)
    // Each chest with a usable medicine counts once, and 0, which means no chest, is dropped. Five
    // chests reach the limit of 10.
    const chests = new Set(usable.map(({ medicineChestId }) => medicineChestId).filter(Boolean))
    const myselfMedicineChestScore = Math.min(10, chests.size * 2)
    const points = commonMedicineList.reduce((sum, { categotrScore }) => sum + categotrScore, 0)
    return {
      sum: points + myselfMedicineScore + myselfMedicineChestScore,
      commonMedicineList,
      myselfMedicineScore,
      myselfMedicineChestScore,
    }
  },
})
