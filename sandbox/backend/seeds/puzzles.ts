import type { Account } from '../accounts.ts'
import { addDays, serverDay } from '../dates.ts'
import type { Db } from '../db.ts'
import { addRoom, lightDays, rooms } from '../puzzle.ts'
import type { Family } from './family.ts'

const names = [
  '晨光里',
  '慢慢来',
  '阳台花园',
  '早睡早起',
  '老同学',
  '一起喝水',
  '三餐有时',
  '散步的人',
  '小城故事',
  '银杏树下',
  '周末钓鱼',
  '一家四口',
  '好好睡觉',
  '奶奶的康复小队',
]

/** Rooms to join, more than the first page of the list shows. The mother is in the last one: half way through her third puzzle. */
export function seedPuzzles(db: Db, _: Account, { motherAccount }: Family): void {
  if (db.rows(rooms).length >= names.length) return
  const today = serverDay()
  for (const [at, name] of names.entries()) {
    const room = addRoom(db, motherAccount, { name, type: 1, puzzle: (at * 5) % 21 })
    const days = name === names.at(-1) ? 23 : at % 8
    lightDays(
      db,
      room,
      Array.from({ length: days }, (_, day) => addDays(today, day - days)),
    )
  }
}
