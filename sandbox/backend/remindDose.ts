import { isYes } from '../../src/contract/core.ts'
import type { Remind, RemindClock } from '../../src/contract/remind.ts'
import { dueOnDateRule, isInPauseRange } from '../../src/domain/dueDays.ts'
import { doseAt } from '../../src/domain/doseAt.ts'
import { getTakeTime } from '../../src/domain/takeTimes.ts'
import { addDays, serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { changeStock, medicines } from './medicineStore.ts'
import { clocks, feedbacks, pauses, takeTimes } from './remindStore.ts'
import type { RemindRow } from './remindStore.ts'

type Dose = Pick<RemindClock, 'clockDate' | 'clockTime' | 'dose'>

/** The reminder with everything that decides what is due on a day. */
export function planOf(db: Db, remind: RemindRow): Remind {
  const own = ({ remindId }: { remindId: number }) => remindId === remind.id
  return {
    ...remind,
    nickName: '',
    remindTakeTimeList: db.rows(takeTimes).filter(own),
    remindPauseRecordList: db.rows(pauses).filter(own),
    remindFeedbackList: db.rows(feedbacks).filter(own),
  }
}

/** The take times that are due on a day. */
export function dueTimes(plan: Remind, day: string): string[] {
  return dueOnDateRule(plan, day) && !isInPauseRange(plan, day) ? getTakeTime(plan, day).times : []
}

const isOf = (remind: RemindRow, dose: Dose) => (clock: RemindClock) =>
  clock.remindId === remind.id && clock.clockDate === dose.clockDate && clock.clockTime === dose.clockTime

/** Settles a dose and takes it out of stock. A dose that is settled already stays as it is. */
export function takeDose(db: Db, remind: RemindRow, dose: Dose, { at = serverTime(), fromStock = true } = {}): void {
  if (db.rows(clocks).some(isOf(remind, dose))) return
  const { clockDate, clockTime } = dose
  const clock = db.insert(clocks, { remindId: remind.id, clockDate, clockTime, dose: dose.dose, createTime: at })
  const medicine = fromStock ? db.find(medicines, remind.medicineId) : undefined
  if (!medicine) return
  const plan = getTakeTime(planOf(db, remind), clockDate)
  const amount = Number(dose.dose ?? doseAt(plan.dose, plan.untrimmed.indexOf(clockTime))) || 0
  clock.taken = { medicineId: medicine.id, amount }
  changeStock(db, medicine, -amount, '吃药打卡')
}

/** Takes a dose back and returns to stock what was taken out for it. */
export function returnDose(db: Db, remind: RemindRow, dose: Dose): void {
  for (const { taken } of db.remove(clocks, isOf(remind, dose))) {
    const medicine = taken && db.find(medicines, taken.medicineId)
    if (medicine) changeStock(db, medicine, taken.amount, '吃药取消打卡')
  }
}

/** At these times of the day the backend itself clocks in what was due until then. */
const autoTimes = ['10:00', '14:00', '21:00', '23:50']

/** Catches up on the automatic clock-ins of the reminders that have them switched on. */
export function settleAutoDoses(db: Db, rows: RemindRow[]): void {
  const now = serverTime()
  for (const remind of rows) {
    if (!isYes(remind.isAuto)) continue
    const since = remind.autoUntil ?? ''
    remind.autoUntil = now
    const plan = planOf(db, remind)
    for (let day = since.slice(0, 10) || remind.remindTime; day <= now.slice(0, 10); day = addDays(day, 1)) {
      for (const clockTime of dueTimes(plan, day)) {
        const at = `${day} ${autoTimes.find((auto) => auto >= clockTime) ?? '23:50'}:00`
        const isDue = at > since && at <= now
        // The stock was counted when the reminder was made: what had been taken before is no longer in it.
        const fromStock = at >= remind.createTime || isYes(remind.isAsNeed)
        if (isDue) takeDose(db, remind, { clockDate: day, clockTime }, { at, fromStock })
      }
    }
  }
}
