/** The backend's clock runs in UTC+8, whatever the machine's time zone. */
const serverOffset = 8 * 3_600_000

/** Date and time as the backend stores them: YYYY-MM-DD hh:mm:ss. */
export function serverTime(ms = Date.now()): string {
  return new Date(ms + serverOffset).toISOString().slice(0, 19).replace('T', ' ')
}

export function serverDay(ms = Date.now()): string {
  return serverTime(ms).slice(0, 10)
}

/** The day that lies `days` after `day`. */
export function addDays(day: string, days: number): string {
  return new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10)
}

const loose = /^(\d{4})-(\d{1,2})-(\d{1,2})(?: (\d{1,2}):(\d{1,2})(?::(\d{1,2}))?)?$/
const datedField = /time|date|period|birthday/i

/** Several callers send dates without leading zeros, such as "2026-3-5 9:05:07"; they are kept padded. */
export function padDate(text: string): string {
  const match = loose.exec(text)
  if (!match) return text
  const [year, month, day, ...clock] = match.slice(1).map((part) => part?.padStart(2, '0'))
  const time = clock.filter(Boolean).join(':')
  return `${year}-${month}-${day}${time && ` ${time}`}`
}

/** Pads every date in what a caller sent, by the names of the fields. */
export function padDates<T>(value: T, field = ''): T {
  if (typeof value === 'string') return (datedField.test(field) ? padDate(value) : value) as T
  if (Array.isArray(value)) return value.map((item) => padDates(item, field)) as T
  if (value === null || typeof value !== 'object') return value
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, padDates(item, name)])) as T
}
