/** What the digit pad does to a time of day that is being typed. */
export type TimeField = 'hour' | 'minute'
export type PadKey = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '00' | 'back'

export interface TimeEntry {
  /** zero to two digits each */
  hour: string
  minute: string
  active: TimeField
  /** the next digit replaces such a field */
  fresh: Record<TimeField, boolean>
}

const highest: Record<TimeField, number> = { hour: 23, minute: 59 }

/** "9" gives "09"; what holds no digit gives the fallback. */
function readPart(part: string | undefined, fallback: string): string {
  const digits = (part ?? '').replace(/\D/g, '').slice(0, 2)
  return digits ? digits.padStart(2, '0') : fallback
}

export function openTime(value: string): TimeEntry {
  const [hour, minute] = value.split(':')
  return {
    hour: readPart(hour, '07'),
    minute: readPart(minute, '00'),
    active: 'hour',
    fresh: { hour: true, minute: true },
  }
}

const withField = (entry: TimeEntry, text: string): TimeEntry => ({
  ...entry,
  [entry.active]: text,
  fresh: { ...entry.fresh, [entry.active]: false },
})

const toMinute = (entry: TimeEntry): TimeEntry => ({
  ...entry,
  active: 'minute',
  fresh: { ...entry.fresh, minute: true },
})

/** True for an empty field and for a number that the clock doesn't have. */
const isWrong = (entry: TimeEntry, field: TimeField) => !entry[field] || Number(entry[field]) > highest[field]

export function pressKey(entry: TimeEntry, key: PadKey): TimeEntry {
  const { active } = entry
  const text = entry[active]
  if (key === 'back') return text ? withField(entry, text.slice(0, -1)) : entry
  if (key === '00') {
    // "8", "00" is eight o'clock.
    if (active === 'hour' && !entry.fresh.hour && text.length === 1) return pressKey(chooseField(entry, 'minute'), key)
    const typed = withField(entry, key)
    return active === 'hour' ? toMinute(typed) : typed
  }
  if (!entry.fresh[active] && text.length === 2) return entry
  const typed = withField(entry, entry.fresh[active] ? key : text + key)
  return active === 'hour' && typed.hour.length === 2 && !isWrong(typed, 'hour') ? toMinute(typed) : typed
}

/** A tap on one of the two boxes: it is typed anew, and one digit in the other becomes two. */
export function chooseField(entry: TimeEntry, field: TimeField): TimeEntry {
  const left = entry.active
  const text = entry[left]
  return {
    ...entry,
    [left]: left !== field && text ? text.padStart(2, '0') : text,
    active: field,
    fresh: { ...entry.fresh, [field]: true },
  }
}

/** The field whose two digits the clock doesn't have. */
export const wrongField = (entry: TimeEntry): TimeField | undefined =>
  (['hour', 'minute'] as const).find((field) => entry[field].length === 2 && isWrong(entry, field))

/** "HH:MM", or nothing while the clock has no such time. */
export function typedTime(entry: TimeEntry): string | undefined {
  if (isWrong(entry, 'hour') || isWrong(entry, 'minute')) return undefined
  return `${entry.hour.padStart(2, '0')}:${entry.minute.padStart(2, '0')}`
}
