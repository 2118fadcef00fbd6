import type { Account } from '../accounts.ts'
import { systemCategories } from '../catalogue/categories.ts'
import { findByName } from '../catalogue/lookUp.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import { addMedicine, chests, medicinesOf } from '../medicineStore.ts'

/** What lies in the chest beside the medicines of the reminders: the stock, and the days until it expires. */
const household: [name: string, image: string, count: number, days: number][] = [
  ['布洛芬混悬液', 'medicine_5.png', 60, 18],
  ['对乙酰氨基酚片', 'medicine_3.png', 2, 300],
  ['蒙脱石散', 'medicine_4.png', 7, 520],
  ['氯雷他定片', 'medicine_1.png', 10, 95],
  ['碘伏消毒液', 'medicine_12.png', 40, -12],
  ['电子体温计', 'medicine_11.png', 1, 1400],
]

const categoryOf = (name: string) =>
  systemCategories.find(({ categoryName }) => categoryName === findByName(name)?.category)?.id ?? -1

export function seedMedicines(db: Db, account: Account): void {
  const chest = (medicineChestName: string) => db.insert(chests, { medicineChestName, type: 1, createBy: account.id }).id
  const home = chest('客厅药箱')
  const travel = chest('出行小药包')
  for (const medicine of medicinesOf(db, account)) {
    Object.assign(medicine, { medicineChestId: home, category: categoryOf(medicine.medicineName) })
  }
  for (const [medicineName, image, medicineCount, days] of household) {
    const { unit, remark } = findByName(medicineName)!
    addMedicine(db, account, {
      medicineName,
      medicineCount,
      unit,
      remark,
      image,
      medicineThreshold: 3,
      expirationDate: addDays(serverDay(), days),
      category: categoryOf(medicineName),
      medicineChestId: medicineName === '蒙脱石散' ? travel : home,
      source: 3,
    })
  }
}
