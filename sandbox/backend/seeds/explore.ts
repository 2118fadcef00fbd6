import type { Account } from '../accounts.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import { favorites } from '../explore.ts'
import { plantDays } from '../plant.ts'

/** One plant in flower and one that grows; herbs, formulas and a medicine that were kept over two months. */
export function seedExplore(db: Db, account: Account): void {
  const today = serverDay()
  for (const age of [20, 16, 13, 9, 6, 3, 2]) db.insert(plantDays, { userId: account.id, day: addDays(today, -age) })
  for (const [entry, age] of [
    [1, 40],
    [4001, 38],
    [2003, 6],
    [12, 4],
    [4005, 1],
  ] as const) {
    db.insert(favorites, { userId: account.id, entry, favoriteTime: `${addDays(today, -age)} 20:15:00` })
  }
}
