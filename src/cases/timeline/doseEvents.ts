import { sameId } from '@/contract/core.ts'
import type { CaseDetail } from '@/contract/case.ts'
import type { Remind, RemindClock } from '@/contract/remind.ts'
import { clockPart, dayOf } from '@/domain/days.ts'
import { timeOfAdministrations } from '@/domain/doseSlots.ts'
import { editedTimes } from '@/domain/editedTimes.ts'
import { doseAt } from '@/domain/doseAt.ts'
import { getTakeTime } from '@/domain/takeTimes.ts'
import { display } from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'
import { caseIdOf } from '@/shell/records/updatePayload.ts'
import { medicineOf } from './events.ts'
import type { TimelineEvent } from './events.ts'
import { momentAt } from './eventTime.ts'
import type { Moment } from './eventTime.ts'
import { medUnitOf } from './medUnit.ts'

/**
 * Whether the doses of a reminder belong here: those filed under the case, and those of its medicines that its person takes.
 * The same medicine may be taken by somebody else in the family.
 */
export function isOfCase(remind: Remind, { id, caseUser, medicineList }: CaseDetail): boolean {
  if (sameId(caseIdOf(remind), id)) return true
  return (
    sameId(remind.takeUser, caseUser) && medicineList.some(({ medicineName }) => medicineName === remind.medicineName)
  )
}

const parts = (text: unknown) =>
  String(text ?? '')
    .split(/[;；]/)
    .map((part) => part.trim())
const timesIn = (text: string | undefined) =>
  parts(text)
    .map((part) => part.slice(0, 5))
    .filter((part) => /^\d{1,2}:\d\d$/.test(part))

/**
 * When a clock-in of a day counts. Old ones may all have the first take time, or none: then the time at which it was
 * recorded tells them apart, or else their order.
 */
function timesOf(
  { clockTime, createTime }: RemindClock,
  place: number,
  planned: readonly string[],
  used: ReadonlySet<string>,
): readonly string[] {
  const times = timesIn(clockTime)
  const [given = ''] = times
  if (times.length > 1 || (given && !used.has(given))) return times
  const [recorded = ''] = timesIn(clockPart(createTime))
  return [given && recorded, planned[place], recorded].filter((time) => time && !used.has(time)).slice(0, 1) as string[]
}

const byRecording = (a: RemindClock, b: RemindClock) => (a.createTime ?? '').localeCompare(b.createTime ?? '')

/** The doses of a reminder that were taken on a day, as they were planned then: times and amounts may have changed since. */
function dosesOfDay(remind: Remind, day: string, clocks: RemindClock[], tz?: TzAdapter | null) {
  const take = getTakeTime(remind, day, { tz })
  const planned = take.untrimmed
  // On a day on which the plan was changed, what was due is found dose by dose. There are few, and it takes its time.
  const isChanged = clocks.some(({ clockTime }) => !planned.includes(clockTime)) || editedTimes(remind, day, tz)
  const slots = isChanged ? timeOfAdministrations({ ...remind, clockList: clocks }, day, take, { tz }) : []

  const doses: (Moment & { amount?: string })[] = []
  const used = new Set<string>()
  for (const [order, clock] of clocks.sort(byRecording).entries()) {
    const slot = slots.find((each) => each.clock === clock)
    for (const [place, time] of timesOf(clock, order, planned, used).entries()) {
      const moment = momentAt(
        day,
        time === clock.clockTime && slot ? slot.dueTime : display(tz, time, day, remind.takeUser),
      )
      if (!moment || used.has(time)) continue
      used.add(time)
      const due = slot?.dose ?? doseAt(take.dose, Math.max(0, planned.indexOf(time)))
      const taken = clock.dose ? (parts(clock.dose)[place] ?? String(clock.dose)) : due
      const [amount] = /\d+(\.\d+)?/.exec(taken) ?? []
      doses.push({ ...moment, amount })
    }
  }
  return doses
}

/**
 * The clock-ins of older days are not read: without a word their medicines would seem to have begun on the first one that
 * is. Nothing where none of them was taken before, or no dose shows at all.
 */
export function firstDoses(reminds: readonly Remind[], detail: CaseDetail, day: string): TimelineEvent[] {
  const own = reminds.filter((remind) => isOfCase(remind, detail))
  const isOlder = own.some(({ remindTime, createTime }) => dayOf(remindTime || createTime) < day)
  if (!isOlder || !own.some(({ clockList }) => clockList?.length)) return []
  return [
    {
      ...momentAt(day, '00:00')!,
      type: 'med',
      title: '更早的打卡未显示',
      note: '时间线只显示近半年的用药打卡，不代表之前没有服药',
      noClock: true,
      isStop: true,
      isHint: true,
    },
  ]
}

/** The doses that were taken, at the times that their user has set, in whatever time zone the phone is. */
export const doseEvents = (reminds: readonly Remind[], detail: CaseDetail, tz?: TzAdapter | null): TimelineEvent[] =>
  reminds
    .filter((remind) => isOfCase(remind, detail))
    .flatMap((remind) => {
      const { medicineName: title, unit } = remind
      const medicineId = medicineOf(detail, title)
      const days = new Map<string, RemindClock[]>()
      for (const clock of remind.clockList ?? []) {
        const day = (clock.clockDate || clock.createTime || '').slice(0, 10)
        days.set(day, [...(days.get(day) ?? []), clock])
      }
      return [...days].flatMap(([day, clocks]) =>
        dosesOfDay(remind, day, clocks, tz).map(({ amount, ...moment }): TimelineEvent => {
          const value = amount && `${amount}${medUnitOf(unit)}`
          return { ...moment, type: 'med', title, value, medicineId }
        }),
      )
    })
