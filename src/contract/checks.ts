import { isYes } from './core.ts'
import type { Id, YesNo } from './core.ts'

/**
 * Bring what the backend sends into the form that its type promises, once, where it enters: lists are lists, texts are
 * texts, ids are there. What can be read in one way only is put right in place; a record that can't be used throws, and
 * the list that holds it goes on without it.
 */
export type Check<T> = (value: unknown, name: string) => T

/** A moment that came as a number instead of a text. */
const serverTime = (ms: number) => new Date(ms + 8 * 3_600_000).toISOString().slice(0, 19).replace('T', ' ')
const firstMoment = 1e11

function written(value: unknown, name: string): string | undefined {
  if (typeof value === 'string') return value
  if (typeof value !== 'number') return undefined
  return value > firstMoment && /time|date/i.test(name) ? serverTime(value) : String(value)
}

export const text = <T extends string>(value: unknown, name: string): T => (written(value, name) ?? '') as T
export const textIfAny = <T extends string>(value: unknown, name: string): T | undefined =>
  written(value, name) as T | undefined

/** One that a number would round stays the text that it came as. */
export function numberId(value: unknown): number {
  const id = typeof value === 'string' && value !== '' ? Number(value) : value
  if (typeof id !== 'number' || !Number.isFinite(id)) throw new TypeError('no id')
  return Number.isSafeInteger(id) ? id : (value as number)
}

export function anyId<T extends Id>(value: unknown): T {
  if (typeof value !== 'number' && typeof value !== 'string') throw new TypeError('no id')
  return value as T
}

/** For records that also count without an id, since it is hardly ever sent back: 0 stands for none. */
export const idOrNone = (value: unknown): number => (value ? numberId(value) : 0)

export const idIfAny = <T extends Id>(value: unknown): T | undefined => (value ? anyId<T>(value) : undefined)

/** For numbers that may come in digits. Anything else stays as it is: an amount that was never given is none. */
export const count = <T extends number | '' | undefined>(value: unknown): T =>
  (typeof value === 'string' && value.trim() && !Number.isNaN(Number(value)) ? Number(value) : value) as T

export const flag = (value: unknown): boolean => isYes(value as YesNo)
export const flagIfAny = (value: unknown): boolean | undefined => (value == null ? undefined : flag(value))

type Checked<K, T> = K extends 'id'
  ? true
  : [NonNullable<T>] extends [string | boolean | readonly unknown[]]
    ? true
    : false

/** A check for the id, each text, each flag and each list of a record, and for records in it as needed. */
type Fields<R> = { [K in keyof R as Checked<K, R[K]> extends true ? K : never]-?: Check<R[K]> } & {
  [K in keyof R]?: Check<R[K]>
}

export function record<R extends object>(fields: Fields<R>): Check<R> {
  const checks = Object.entries(fields) as [string, Check<unknown>][]
  return (value) => {
    if (value === null || typeof value !== 'object' || Array.isArray(value)) throw new TypeError('no record')
    const held = value as Record<string, unknown>
    for (const [name, check] of checks) {
      const sent = held[name]
      const right = check(sent, name)
      if (right !== sent) held[name] = right
    }
    return value as R
  }
}

export const recordIfAny =
  <R>(check: Check<R>): Check<R | null> =>
  (value, name) => {
    try {
      return check(value, name)
    } catch {
      return null
    }
  }

/** A list may also lie one level deeper, in a `data` of its own. */
export function listIfAny<T>(check: Check<T>): Check<T[] | undefined> {
  return (held, name) => {
    const value = Array.isArray(held) ? held : (held as { data?: unknown } | null | undefined)?.data
    if (!Array.isArray(value)) return undefined
    const checkEntry = recordIfAny(check)
    const entries: T[] = []
    for (const entry of value) {
      const right = checkEntry(entry, name)
      if (right != null) entries.push(right)
    }
    if (entries.length < value.length) console.error(`${value.length - entries.length} unreadable in ${name}`)
    return entries
  }
}

export const list =
  <T>(check: Check<T>): Check<T[]> =>
  (value, name) =>
    listIfAny(check)(value, name) ?? []
