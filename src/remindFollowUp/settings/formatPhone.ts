/** "138 **** 8000". What is too short for that shows as it is. */
export function formatPhone(phone: string): string {
  const digits = phone.replace(/\s/g, '')
  return digits.length < 7 ? phone : `${digits.slice(0, 3)} **** ${digits.slice(-4)}`
}
