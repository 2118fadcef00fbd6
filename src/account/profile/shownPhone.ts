import type { User } from '@/contract/user.ts'

/** The number with its middle hidden. Some accounts keep an id in its place: their name shows. */
export function shownPhone(user: Partial<User>): string {
  const phone = String(user.phone ?? '')
  if (phone.length > 15) return user.userName ?? ''
  return phone.replace(/^(\d{3})\d{4}(\d{4})$/, '$1****$2')
}
