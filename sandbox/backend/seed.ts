import { addAccount, hashPassword } from './accounts.ts'
import type { Account } from './accounts.ts'
import { seedCase } from './caseSeed.ts'
import type { Db } from './db.ts'
import { seedMedicines } from './medicineSeed.ts'
import { seedReminds } from './remindSeed.ts'
import { oneself, takeUsers } from './takeUserStore.ts'

/** Take-user ids of the seeded family. */
export interface Family {
  self: number
  mother: number
  child: number
}

/** Each resource adds what a family would have there, in this order. */
const seeds: ((db: Db, account: Account, family: Family) => void)[] = [seedReminds, seedMedicines, seedCase]

/** Fills a new backend: one registered account with a family. */
export function seed(db: Db): void {
  const login = { phone: '13800138000', passwordHash: hashPassword('family123') }
  seedFamily(db, addAccount(db, { ...login, accountSource: 0, userName: '小安' }))
}

export function seedFamily(db: Db, account: Account): void {
  const thisYear = new Date().getFullYear()
  const add = (nickName: string, avatar: string, age: number) =>
    db.insert(takeUsers, {
      nickName, avatar, birthday: `${thisYear - age}-01-01`, userCategory: 1, createBy: account.id, isOneself: '0',
    }).id
  const family = { self: oneself(db, account).id, mother: add('妈妈', 'nainai.png', 66), child: add('小宝', 'nanhai.png', 7) }
  for (const seedResource of seeds) seedResource(db, account, family)
}
