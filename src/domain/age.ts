/** Ages are differences of years: months and days don't count, and an age is kept as 1 January of its year. */

export const maximumAge = (now: Date): number => now.getFullYear() - 1900

/** The age of a birthday ("YYYY-MM-DD"); undefined without one, and for one that nobody living can have. */
export function ageOf(birthday: string | null | undefined, now: Date): number | undefined {
  const year = /^\s*(\d{4})(?!\d)/.exec(birthday ?? '')?.[1]
  const age = now.getFullYear() - Number(year)
  return age >= 0 && age <= maximumAge(now) ? age : undefined
}

export const birthdayOfAge = (age: number, now: Date): string => `${now.getFullYear() - age}-01-01`

/** What an age field keeps of the typed text: a number up to the maximum age, or nothing. */
export function cleanAge(text: string, now: Date): string {
  const digits = text.replace(/\D/g, '')
  return digits && String(Math.min(Number(digits), maximumAge(now)))
}
