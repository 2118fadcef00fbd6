import { addAccount } from '../accounts.ts'
import type { Account } from '../accounts.ts'
import type { Db } from '../db.ts'
import { seedCases } from './cases.ts'
import { seedCourses } from './courses.ts'
import { seedExplore } from './explore.ts'
import { addFamily, familyPassword } from './family.ts'
import type { Family } from './family.ts'
import { seedIndicators } from './indicators.ts'
import { seedMedicines } from './medicines.ts'
import { seedNotices } from './notices.ts'
import { seedPuzzles } from './puzzles.ts'
import { seedReminds } from './reminds.ts'
import { seedWater } from './water.ts'

export type Seed = (db: Db, account: Account, family: Family) => void

/**
 * What a family has in each area of the application. They are planted in this order: a later one may build on what it
 * finds of an earlier one, and does without where a test has left that out.
 */
const seeds = {
  reminds: seedReminds,
  medicines: seedMedicines,
  courses: seedCourses,
  cases: seedCases,
  indicators: seedIndicators,
  water: seedWater,
  notices: seedNotices,
  puzzles: seedPuzzles,
  explore: seedExplore,
} satisfies Record<string, Seed>

export type SeedName = keyof typeof seeds

/** Fills a new backend: one registered account with a family. */
export function seed(db: Db): void {
  const login = { phone: '13800138000', passwordHash: familyPassword() }
  seedFamily(db, addAccount(db, { ...login, accountSource: 0, userName: '小安' }))
}

/** Gives the account a family: with everything, or only with what is named. */
export function seedFamily(db: Db, account: Account, wanted: SeedName[] | true = true): void {
  const family = addFamily(db, account)
  for (const [name, plant] of Object.entries(seeds)) {
    if (wanted === true || wanted.some((each) => each === name)) plant(db, account, family)
  }
}
