/*
 * Gives two accounts a drinking log: one plan each, then for each of fifteen days, today included,
 * a target row and the cups drunk. Targets and cups point to the plan by drinkId, so the plan is
 * inserted first.
 */
import type { Account } from '../accounts.ts'
import { addDays, serverDay, serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { cups, drinks, drinkTargets } from '../drinkStore.ts'
import type { Family } from './family.ts'

const times = ['07:00', '09:00', '11:00', '12:30', '15:00', '17:00', '19:30', '21:00']

/** Two weeks of cups: the account holder reaches his target most days, his mother drinks less. */
export function seedWater(db: Db, account: Account, { self, mother, motherAccount }: Family): void {
  const today = serverDay()
  const now = serverTime()
  const drinkers = [
    { owner: account, avatar: '1', switchedOff: 0, skips: 4, drinkUser: `${self};${mother}` },
    { owner: motherAccount, avatar: '3', switchedOff: 2, skips: 2, drinkUser: '' },
  ]
  for (const { owner, avatar, switchedOff, skips, drinkUser } of drinkers) {
    const target = times.length - switchedOff
    const { id: drinkId } = db.insert(drinks, {
      drinkTime: times.join(';'),
      drinkTimeCheckList: times.map((_, place) => (place < target ? 1 : 0)).join(';'),
      remindWay: '',
      calendarId: '',
      localhostId: '',
      avatar,
      drinkUser,
      createBy: owner.id,
      createTime: `${addDays(today, -14)} 06:40:00`,
    })
    for (let age = 14; age >= 0; age--) {
      const clockDate = addDays(today, -age)
      db.insert(drinkTargets, { drinkId, day: clockDate, drinkTarget: target })
      for (const [place, time] of times.slice(0, target).entries()) {
        // Shifts the minutes by 0 to 8 so that days differ: place 3 at age 14 gives 17 % 9 = 8, so
        // 12:30 becomes 12:38:00. No time starts later than minute 30, so the sum stays below 60.
        const clockTime = `${time.slice(0, 3)}${String(Number(time.slice(3)) + ((age + place) % 9)).padStart(2, '0')}:00`
        // With skips 4, ages 12, 8, 4 and 0 lose places 1, 4 and 7: five cups of eight.
        const isSkipped = age % skips === 0 && place % 3 === 1
        // Compared as text, which leaves out today's cups that are still to come.
        if (!isSkipped && `${clockDate} ${clockTime}` < now) db.insert(cups, { drinkId, clockDate, clockTime })
      }
    }
  }
}
