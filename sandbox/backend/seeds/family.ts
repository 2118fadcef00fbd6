import { accountOf, addAccount, hashPassword } from '../accounts.ts'
import type { Account } from '../accounts.ts'
import type { Db } from '../db.ts'
import { oneself, takeUsers } from '../takeUserStore.ts'

/** The people of a seeded family: ids of the take users, and the account of the mother, who has a phone of her own. */
export interface Family {
  self: number
  mother: number
  child: number
  motherAccount: Account
}

let passwordHash: string | undefined

/** The password of every seeded account is "family123". Hashing it takes a while, so all share one hash. */
export const familyPassword = () => (passwordHash ??= hashPassword('family123'))

export function addFamily(db: Db, account: Account): Family {
  const thisYear = new Date().getFullYear()
  const add = (nickName: string, avatar: string, age: number, userId?: number) =>
    db.insert(takeUsers, {
      nickName,
      avatar,
      birthday: `${thisYear - age}-01-01`,
      userCategory: 1,
      createBy: account.id,
      isOneself: '0',
      userId,
    }).id
  const self = oneself(db, account).id
  const motherAccount = addAccount(db, { accountSource: 0, userName: '李秀兰', birthday: `${thisYear - 66}-01-01` })
  const phone = '13900139000'
  motherAccount.phone = accountOf(db, { phone }) ? `138${String(motherAccount.id).padStart(8, '0')}` : phone
  motherAccount.passwordHash = familyPassword()
  oneself(db, motherAccount)
  return {
    self,
    mother: add('妈妈', 'nainai.png', 66, motherAccount.id),
    child: add('小宝', 'nanhai.png', 7),
    motherAccount,
  }
}
