import { minuteOfDay } from '@/domain/days.ts'
import type { FormKind } from './remindForm.ts'

/**
 * The take times of a day with their doses. Each time is there once, in the order of the day, nine at most; those of a
 * stored reminder keep their places until it is saved.
 * The functions return what changes and leave what they are given alone.
 */

/** A time that the user still has to choose. */
export const unsetTime = '-- : --'
export const mostTakeTimes = 9
const standardTakeTimes = ['08:15', '12:15', '19:15']
/** For the second and the third take of a stored reminder. */
const storedTakeTimes = ['', '12:00', '19:00']
/** The take times of a fresh form. */
export const firstTakeTimes: readonly string[] = ['08:15', '19:15']

export interface TakeDose {
  time: string
  value: number | string
}

export interface TakeTimes {
  takeTimeList: string[]
  isSameDose: boolean
  takeDoseList: TakeDose[]
  /** the one dose */
  dose: string
  kind?: FormKind
}
type Change = Pick<TakeTimes, 'takeTimeList' | 'takeDoseList'>

export const isUnset = (time: string): boolean => Number.isNaN(minuteOfDay(time))

/** Nobody has chosen these times yet. */
export const areFirst = (times: readonly string[]): boolean => times.join() === firstTakeTimes.join()

const two = (n: number) => String(n).padStart(2, '0')

/** "8:05" and "08:05:00" as "08:05". */
function clockText(time: string): string {
  const minute = minuteOfDay(time)
  return Number.isNaN(minute) ? unsetTime : `${two(Math.floor(minute / 60))}:${two(minute % 60)}`
}

/** Every take time of a stored reminder, in its order. What can't be read has to be set anew, and is not left out. */
export const storedTimes = (times: string): string[] =>
  times
    .split(';')
    .filter((time) => time.trim())
    .map((time) => (/^\s*([01]?\d|2[0-3]):[0-5]?\d(:\d+)?\s*$/.test(time) ? clockText(time) : unsetTime))

const rowsOf = ({ takeTimeList, takeDoseList }: Change): TakeDose[] =>
  takeTimeList.map((time, index) => ({ time, value: takeDoseList[index]?.value ?? 0 }))

const place = ({ time }: TakeDose) => (isUnset(time) ? 1441 : minuteOfDay(time))

/** Puts the times in order, each dose beside its time. */
function sorted(rows: TakeDose[], { isSameDose, kind }: Pick<TakeTimes, 'isSameDose' | 'kind'>): Change {
  const inOrder = kind === 'stored' ? rows : [...rows].sort((a, b) => place(a) - place(b))
  return { takeTimeList: inOrder.map(({ time }) => time), takeDoseList: isSameDose ? [] : inOrder }
}

/**
 * The take times of a text that joins them by ";", or of a list, as they stand there: each with its dose, by the place
 * in a text that joins those. What is no time is left out.
 */
function pair(times: string | readonly string[], doses: string): TakeDose[] {
  const list = typeof times === 'string' ? times.split(';').filter((time) => time.trim()) : times
  const dose = doses.split(';')
  const rows = list.map((time, index) => ({ time: clockText(time), value: Number(dose[index]) || 0 }))
  const isFirst = ({ time }: TakeDose, at: number) =>
    !isUnset(time) && rows.findIndex((row) => row.time === time) === at
  return rows.filter(isFirst).slice(0, mostTakeTimes)
}

/** The take times of a text or a list, in the order of the day. */
export const readTakeTimes = (times: string | readonly string[]): string[] =>
  sorted(pair(times, ''), { isSameDose: true }).takeTimeList

/** Two takes that nobody has set lie this far apart, also over midnight: a medicine is not taken again after minutes. */
const leastGap = 120

function isFree(time: string, times: readonly string[]): boolean {
  const gaps = times.map((other) => Math.abs(minuteOfDay(other) - minuteOfDay(time)))
  return !gaps.some((gap) => Math.min(gap, 1440 - gap) < leastGap)
}

/** The next usual time that is still free. */
function nextTakeTime(times: readonly string[], kind?: FormKind): string {
  const usual = kind === 'stored' ? storedTakeTimes.slice(times.length, times.length + 1) : standardTakeTimes
  return usual.find((time) => time && isFree(time, times)) ?? unsetTime
}

export function addTakeTime(form: TakeTimes): Change & { added: string } {
  const added = nextTakeTime(form.takeTimeList)
  return { ...sorted([...rowsOf(form), { time: added, value: 0 }], form), added }
}

export const removeTakeTime = (form: TakeTimes, index: number): Change =>
  sorted(
    rowsOf(form).filter((_, at) => at !== index),
    form,
  )

/** Null: another entry holds that time already. */
export function changeTakeTime(form: TakeTimes, index: number, time: string): Change | null {
  if (form.takeTimeList.some((other, at) => at !== index && other === time)) return null
  return sorted(
    rowsOf(form).map((row, at) => (at === index ? { ...row, time } : row)),
    form,
  )
}

/** The doses as the reminder keeps them: one, or one for each take time joined by ";". */
export const doseText = ({ isSameDose, dose, takeDoseList }: Omit<TakeTimes, 'takeTimeList'>): string =>
  isSameDose ? dose : takeDoseList.map(({ value }) => value).join(';')

export interface TakeCount {
  count: number | string
  isSame?: boolean
  /** the times themselves, where they are known */
  times?: string | readonly string[]
}

/** The first times stay, new ones are the usual times. */
function timesFor(wanted: number, { takeTimeList, kind }: TakeTimes): string[] {
  const times = takeTimeList.slice(0, wanted || undefined)
  while (times.length < wanted) times.push(nextTakeTime(times, kind))
  return times
}

/**
 * Changes how often a day the medicine is taken, and whether one dose serves every time. Doses stay by their place: the
 * second dose is that of the second take, also where that one comes after midnight.
 */
export function takeCountConfirm(
  form: TakeTimes,
  { count, isSame = form.isSameDose, times = [] }: TakeCount,
): TakeTimes {
  const before = doseText(form)
  const doses = before.split(';')
  const given = pair(times, before)
  const wanted = Math.min(Math.trunc(Number(count)) || 0, mostTakeTimes)
  const rows = given.length
    ? given
    : timesFor(wanted, form).map((time, index) => ({ time, value: Number(doses[index]) || 0 }))
  return {
    ...sorted(rows, { isSameDose: isSame, kind: form.kind }),
    isSameDose: isSame,
    dose: isSame && !before.includes(';') ? before : '',
  }
}

/**
 * Takes over a dose from a record: one, or with ";" one for each take time. They belong to the times of that record,
 * in the order in which it names them; without any, to those that are there.
 */
export function readDose(
  takeTimeList: string[],
  dose: string | number | null | undefined,
  times: string | readonly string[] = [],
): TakeTimes {
  const text = String(dose ?? '')
  const form = { takeTimeList, takeDoseList: [], isSameDose: true, dose: text }
  return takeCountConfirm(form, { count: takeTimeList.length, isSame: !text.includes(';'), times })
}
