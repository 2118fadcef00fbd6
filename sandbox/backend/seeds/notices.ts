import type { Account } from '../accounts.ts'
import { serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { notify } from '../pushMessage.ts'
import type { Family } from './family.ts'

/** One notice that was read long ago, and one that is still new. */
export function seedNotices(db: Db, account: Account, { motherAccount }: Family): void {
  const daysAgo = (days: number) => serverTime(Date.now() - days * 86_400_000)
  notify(db, account, { message: '妈妈接受了你的邀请，成为了你的家庭成员', createBy: motherAccount.id, createTime: daysAgo(20), isRead: 1 })
  notify(db, account, { message: '妈妈本周的用药打卡记录已更新，快去看看吧', createBy: motherAccount.id, createTime: daysAgo(0) })
}
