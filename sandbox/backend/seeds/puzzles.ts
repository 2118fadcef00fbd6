import type { Account } from '../accounts.ts'
import type { Db } from '../db.ts'
import { addRoom, rooms } from '../puzzle.ts'
import type { Family } from './family.ts'

const names = [
  '奶奶的康复小队', '晨光里', '慢慢来', '阳台花园', '早睡早起', '老同学', '一起喝水', '三餐有时', '散步的人', '小城故事', '银杏树下',
  '周末钓鱼', '一家四口', '好好睡觉',
]

/** Rooms that others have opened, more than the first page of the list shows. */
export function seedPuzzles(db: Db, _: Account, { motherAccount }: Family): void {
  if (db.rows(rooms).length >= names.length) return
  for (const [at, name] of names.entries()) addRoom(db, motherAccount, { name, type: 1, puzzle: (at * 5) % 21 })
}
