/*
 * Fills the medicine chests. Medicines that the reminders already brought are sorted into the home
 * chest first, then the household's own are added, some to chests of their own. One medicine gets
 * a long stock history in the ledger. At the end the account holder and the mother each join a
 * shared chest of the other, and the holder's shared chest gets an activity log.
 */
import type { ActivityText } from '../../../src/contract/sharing.ts'
import { chestActivityTypes } from '../../../src/domain/activityLines.ts'
import type { Account } from '../accounts.ts'
import { systemCategories } from '../catalogue/categories.ts'
import { findByName } from '../catalogue/lookUp.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import {
  addMedicine,
  changeStock,
  chestActivities,
  chestMembers,
  chests,
  ledger,
  medicinesOf,
} from '../medicineStore.ts'
import type { MedicineRow } from '../medicineStore.ts'
import type { Family } from './family.ts'

/** What lies in the chest beside the medicines of the reminders: the stock, and the days until it expires. */
const household: [name: string, image: string, count: number, days: number][] = [
  ['布洛芬混悬液', 'medicine_5.png', 60, 18],
  ['对乙酰氨基酚片', 'medicine_3.png', 2, 300],
  ['蒙脱石散', 'medicine_4.png', 7, 520],
  ['氯雷他定片', 'medicine_3.png', 10, 95],
  ['碘伏消毒液', 'medicine_12.png', 40, -12],
  ['电子体温计', 'medicine_11.png', 1, 1400],
]

/**
 * Gives -1 for a name the catalogue does not know, or whose category is not a system one.
 */
const categoryOf = (name: string) =>
  systemCategories.find(({ categoryName }) => categoryName === findByName(name)?.category)?.id ?? -1

/** More than a year of a medicine that is taken now and then, and bought anew. Its stock ends where it began. */
function addHistory(db: Db, medicine: MedicineRow): void {
  const today = serverDay()
  const time = (age: number) => `${addDays(today, -age)} 20:10:00`
  const begin = 400
  // Kept before the reset, as the last step has to come back to it.
  const now = medicine.medicineCount
  medicine.createTime = time(begin)
  medicine.medicineCount = 0
  // The entries so far would not fit a history that begins at zero, so they are removed before it
  // is replayed.
  db.remove(ledger, ({ medicineId }) => medicineId === medicine.id)
  changeStock(db, medicine, 20, '添加药品', time(begin))
  // A dose every nine days, from 395 days ago to 17: 43 in all.
  for (let age = begin - 5; age > 8; age -= 9) {
    // Buys before the stock runs out, and a day before the dose, so the ledger stays in order of
    // time.
    if (medicine.medicineCount < 2) changeStock(db, medicine, 20, '调整余量', time(age + 1))
    changeStock(db, medicine, -1, '吃药打卡', time(age))
    // Now and then a dose is taken back at once: at age 350, for example.
    if (age % 7 === 0) changeStock(db, medicine, 1, '吃药取消打卡', time(age))
  }
  // Settles the difference: 20 and one refill of 20, less 43 doses of which 6 were taken back,
  // leave 3, so -1 leads to the 2 of the household list.
  changeStock(db, medicine, now - medicine.medicineCount, '调整余量', time(3))
}

export function seedMedicines(db: Db, account: Account, { motherAccount }: Family): void {
  const chest = (medicineChestName: string, type: 1 | 2 = 1, owner = account) =>
    db.insert(chests, { medicineChestName, type, createBy: owner.id }).id
  const home = chest('客厅药箱')
  // Chests by the medicine that lies in them; what is not named here goes to the home chest.
  const places: Record<string, number> = { 蒙脱石散: chest('出行小药包'), 碘伏消毒液: chest('全家共用药箱', 2) }
  // Has to run before the household is added, or it would move those medicines to the home chest
  // as well.
  for (const medicine of medicinesOf(db, account)) {
    Object.assign(medicine, { medicineChestId: home, category: categoryOf(medicine.medicineName) })
  }
  const add = (
    owner: Account,
    medicineName: string,
    image: string,
    medicineCount: number,
    days: number,
    medicineChestId: number,
  ) => {
    // The name must be in the catalogue, which supplies the unit and the remark.
    const { unit, remark } = findByName(medicineName)!
    return addMedicine(db, owner, {
      medicineName,
      medicineCount,
      unit,
      remark,
      image,
      medicineThreshold: 3,
      expirationDate: addDays(serverDay(), days),
      category: categoryOf(medicineName),
      medicineChestId,
      source: 3,
    })
  }
  for (const [name, image, count, days] of household) {
    const medicine = add(account, name, image, count, days, places[name] ?? home)
    if (name === '对乙酰氨基酚片') addHistory(db, medicine)
  }

  // Each of the two shares a chest with the other.
  const ours = places['碘伏消毒液']!
  const hers = chest('老家药箱', 2, motherAccount)
  db.insert(chestMembers, { medicineChestId: ours, userId: motherAccount.id })
  db.insert(chestMembers, { medicineChestId: hers, userId: account.id })
  add(account, '莫匹罗星软膏', 'medicine_7.png', 1, 210, ours)
  add(motherAccount, '铝碳酸镁咀嚼片', 'medicine_3.png', 24, 330, hers)

  const { userName: pushBy, numberId: userNumerId } = motherAccount
  const { shared, memberJoined, medicineAdded, medicineEdited } = chestActivityTypes
  const log: [days: number, by: Account, text: ActivityText][] = [
    [-30, account, { type: shared }],
    [-29, account, { type: memberJoined, pushBy, userNumerId }],
    [-12, motherAccount, { type: medicineAdded, text: '莫匹罗星软膏', userNumerId }],
    [-2, account, { type: medicineEdited, text: '碘伏消毒液', userNumerId: account.numberId }],
  ]
  // As in the case log, `operatorName` holds an account id and `operatorType` JSON text.
  for (const [days, { id: operatorName }, text] of log) {
    const createTime = `${addDays(serverDay(), days)} 19:20:00`
    db.insert(chestActivities, { medicineChestId: ours, operatorName, operatorType: JSON.stringify(text), createTime })
  }
}
