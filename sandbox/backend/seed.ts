import { addAccount, hashPassword } from './accounts.ts'
import type { Account } from './accounts.ts'
import type { Db } from './db.ts'

/** Fills a new backend: one registered account with a family. */
export function seed(db: Db): void {
  const account = addAccount(db, {
    accountSource: 0,
    phone: '13800138000',
    userName: '小安',
    passwordHash: hashPassword('family123'),
  })
  seedFamily(db, account)
}

export function seedFamily(_db: Db, _account: Account): void {}
