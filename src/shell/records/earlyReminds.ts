import { buildWeekDates } from '@/domain/dayStatus.ts'
import { $get } from '../backend/http.ts'
import type { GetOptions } from '../backend/http.ts'
import { today } from '../time/now.ts'
import { openedHash } from '../navigation/router.ts'
import { localStore } from '../state/storage.ts'

/**
 * The reminders of a week with their clock-ins. Nearly every start ends on the home screen, which needs those of the
 * present week: they are asked for before anything is drawn, and its first reading takes that answer over.
 */
const ask = (begin: string, end: string, options?: GetOptions) =>
  $get('/remind/getRemindClockList', { clockBeginDate: begin, clockEndDate: end }, options)
const keyOf = (begin: string, end: string) => [localStore.get('token'), begin, end].join()

let early: { key: string; reply: ReturnType<typeof ask> } | undefined

export function askForWeek(): void {
  const leadsHome =
    /^(#\/?(translate|remindMeds)?(\?.*)?)?$/.test(openedHash) && localStore.get('miniRemind') !== 'true'
  if (!leadsHome || !localStore.known('token')) return
  const week = buildWeekDates(today.value, today.value)
  const [begin, end] = [week[0]!.formatTime, week[6]!.formatTime]
  early = { key: keyOf(begin, end), reply: ask(begin, end) }
  // Whoever takes it over hears of a failure.
  early.reply.catch(() => {})
}

export function readWeek(begin: string, end: string, options?: GetOptions): ReturnType<typeof ask> {
  const asked = early
  early = undefined
  return asked?.key === keyOf(begin, end) ? asked.reply : ask(begin, end, options)
}
