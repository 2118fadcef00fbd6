import type { RemindBody } from '../../../src/contract/remind.ts'
import type { Account } from '../accounts.ts'
import { findByName } from '../catalogue/lookUp.ts'
import { addDays, serverDay, serverTime } from '../dates.ts'
import type { Db } from '../db.ts'
import { addRemind } from '../remindForm.ts'
import { dueTimes, planOf, takeDose } from '../remindDose.ts'
import { shares, takeTimes } from '../remindStore.ts'
import type { RemindRow } from '../remindStore.ts'
import { oneself } from '../takeUserStore.ts'
import type { Family } from './family.ts'

interface Plan extends Partial<RemindBody> {
  medicineName: string
  /** days since the first dose, and days to the last one; without them it goes on */
  since: number
  left?: number
  /** so many days ago it was forgotten altogether */
  forgotten?: number
}

const plans: (Plan & { taker: 'self' | 'mother' | 'child' })[] = [
  {
    taker: 'self',
    medicineName: '碳酸钙片',
    since: 25,
    image: 'medicine_3.png',
    repeatWeekFrequency: '["一","三","五"]',
  },
  { taker: 'self', medicineName: '维生素D滴剂', since: 24, image: 'medicine_10.png', repeatFrequency: 1 },
  {
    taker: 'mother',
    medicineName: '氨氯地平片',
    since: 40,
    image: 'medicine_3.png',
    remark: '饭后测血压，高于150/90告诉我',
  },
  { taker: 'mother', medicineName: '二甲双胍片', since: 40, forgotten: 12, image: 'medicine_2.png' },
  { taker: 'mother', medicineName: '阿托伐他汀钙片', since: 12, image: 'medicine_3.png' },
  { taker: 'child', medicineName: '氨溴索口服溶液', since: 2, image: 'medicine_5.png', dose: '5', left: 3 },
]

/** Minutes after the take time at which the nth dose was taken: most soon, some late, and one in seventeen never. */
function delayOf(dose: number): number | undefined {
  if (dose % 17 === 16) return undefined
  return dose % 7 === 5 ? 70 + (dose % 4) * 25 : dose % 20
}

/** A reminder with the doses of its days until now; the last two hours are still open. `dose`: where to begin counting them. */
export function addLived(
  db: Db,
  account: Account,
  takeUser: number,
  { since, left, forgotten, ...plan }: Plan,
  dose = 0,
): RemindRow {
  const today = serverDay()
  const twoHoursAgo = serverTime(Date.now() - 2 * 3_600_000)
  const known = findByName(plan.medicineName)
  const first = addDays(today, -since)
  const remind = addRemind(db, account, {
    takeTime: known?.takeTime ?? '08:00',
    dose: known?.dose ?? '1',
    unit: known?.unit,
    medicineCount: known?.count,
    medicineThreshold: 5,
    expirationDate: addDays(today, 400),
    remindTimeEnd: addDays(today, left ?? 11 * 365),
    remindTimeEndTime: '23:59:59',
    remindWay: '3',
    remindTime: first,
    ...plan,
    takeUser,
  })
  if (since > 0) remind.createTime = `${first} 07:00:00`
  remind.isCreateStatus = '1'
  db.insert(takeTimes, {
    remindId: remind.id,
    takeTime: remind.takeTime,
    dose: remind.dose,
    createTime: `${first} 00:00:00`,
  })
  const whole = planOf(db, remind)
  for (let day = first; day <= today; day = addDays(day, 1)) {
    if (forgotten && day === addDays(today, -forgotten)) continue
    for (const clockTime of dueTimes(whole, day)) {
      const delay = delayOf(dose++)
      if (delay === undefined) continue
      const at = serverTime(Date.parse(`${day}T${clockTime}:00+08:00`) + delay * 60_000)
      if (at < twoHoursAgo) takeDose(db, remind, { clockDate: day, clockTime }, { at, fromStock: false })
    }
  }
  return remind
}

/** A few weeks of medication, with late and missed doses here and there. Mother and account holder share one each. */
export function seedReminds(db: Db, account: Account, family: Family): void {
  const [first] = plans.map(({ taker, ...plan }, place) => addLived(db, account, family[taker], plan, place * 11))
  const { motherAccount } = family
  const hers = { medicineName: '盐酸西替利嗪片', image: 'medicine_3.png', since: 6, left: 8 }
  const shared = addLived(db, motherAccount, oneself(db, motherAccount).id, hers, 3)
  db.insert(shares, { remindId: first!.id, userId: motherAccount.id, isEdit: false, isPush: true })
  db.insert(shares, { remindId: shared.id, userId: account.id, isEdit: true, isPush: false })
}
