/*
 * Fills the message list of the account holder, from oldest to newest, with the mother as sender.
 * Notices carry a time in the past, and two invitations point at a reminder and a shared chest of
 * hers, which therefore have to be planted before.
 */
import type { Account } from '../accounts.ts'
import { serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { chests } from '../medicineStore.ts'
import { invite, notify } from '../pushMessage.ts'
import { reminds } from '../remindStore.ts'
import { addTicket } from '../ticket.ts'
import type { Family } from './family.ts'

/** One notice of every kind, read long ago but for the newest, and invitations by the mother that wait for an answer. */
export function seedNotices(db: Db, account: Account, { motherAccount }: Family): void {
  // Counts in whole days of 86,400,000 ms, so the time of day stays that of the seeding.
  const daysAgo = (days: number) => serverTime(Date.now() - days * 86_400_000)
  const tell = (days: number, pushLevel: number, message: string, isRead: 0 | 1 = 1) =>
    notify(db, account, { message, pushLevel, createBy: motherAccount.id, createTime: daysAgo(days), isRead })
  tell(20, 0, '妈妈接受了你的邀请，成为了你的家庭成员')
  tell(12, 13, '系统维护已完成，提醒不受影响')
  tell(9, 15, '妈妈把「降压药」的提醒共享给了你')
  addTicket(db, account, {
    type: 1,
    content: '希望可以在首页直接看到妈妈的血压',
    liked: '满意',
    contact: '',
    imageList: [],
    device: account.numberId,
  })
  tell(4, 14, '上周的用药周报已生成，看看大家的打卡情况')

  // Without a reminder or chest to point at, the id is undefined and no invitation is sent.
  const invited = (about: number | undefined, what: string) => about && invite(db, motherAccount, account, about, what)
  invited(db.rows(reminds).find(({ createBy }) => createBy === motherAccount.id)?.id, '李秀兰邀请你加入用药分享')
  invited(
    db.rows(chests).find(({ createBy, type }) => createBy === motherAccount.id && type === 2)?.id,
    '李秀兰邀请你加入共享药箱',
  )
  tell(0, 3, '妈妈本周的用药打卡记录已更新，快去看看吧', 0)
}
