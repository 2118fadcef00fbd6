import type { Remind, RemindClock } from '@/contract/remind.ts'
import { dayOfDate, dayText, monthDayLabel, secondNumber } from '@/domain/days.ts'
import { serverTime } from '@/domain/doseClock.ts'
import { personOf } from '@/domain/takerOf.ts'
import { escapeHtml } from '@/domain/text.ts'
import { deviceDay, formatServerTime } from '@/domain/tzAdapter.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'
import type { Dose } from './doseDay.ts'
import { clockOf } from './useDoseRecords.ts'

/** A dose that was ticked off here, until its record is read back. */
export interface Tick {
  dose: Dose
  tappedAt: Date
  /** minutes by which this phone's clock is ahead of the backend's, where an answer has told the time */
  lead: number | undefined
}

/** Minutes by which a new record may look older than its tap, where its answer has told the time and where not. */
const [exact, vague] = [1, 3]
/**
 * Where no answer may tell by how much this phone's clock is ahead, the record that looked newest since the start does. The
 * first one says nothing: some people set their clock far ahead, and are not to hear that a dose was taken before.
 */
let guess: number | undefined

function isEarlier({ createTime }: RemindClock, { tappedAt, lead }: Tick): boolean {
  const age = (secondNumber(serverTime(tappedAt)) - secondNumber(createTime)) / 60
  if (lead !== undefined) return age - lead > exact
  guess = Math.min(guess ?? age, age)
  return age - guess > vague
}

/**
 * Says which of these ticks somebody else had set before, on another phone: whoever has just taken the dose has taken it
 * twice, and is not to find out by chance. It stays until it is closed.
 */
export function tellEarlier(ticks: readonly Tick[], remind: Remind): void {
  const tz = tzAdapterState.getState()
  // Both parents may take the same medicine, and be ticked off with one tap.
  const person = personOf(remind, accountId() ?? '')
  const whose = person === '本人' || !person ? '' : `（${person}）`
  const lines = ticks.flatMap((tick) => {
    const clock = clockOf(remind, tick.dose)
    if (!clock || !isEarlier(clock, tick)) return []
    const day = dayText(deviceDay(tz, clock.createTime, remind.takeUser))
    const time = formatServerTime(tz, clock.createTime, tick.dose.day, remind.takeUser)
    return `<p>${escapeHtml(remind.medicineName + whose)}：${day === dayOfDate(now()) ? '' : `${monthDayLabel(day)} `}${time} 打的卡</p>`
  })
  if (!lines.length) return
  void $modalOverlay.alert({
    title: '之前已经打过卡了',
    message: `${lines.join('')}<p>这次没有重复记录，请留意不要多吃。</p>`,
    confirmButtonText: '知道了',
    isUnhurried: true,
  })
}
