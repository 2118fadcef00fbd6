import { ToastError } from './toast.ts'

/** Checks of what a user typed. Those with a message show it themselves, a little longer than other toasts. */
const readingTime = 2000

/** Nothing there: missing, of length 0, or equal to zero, as 0, "0", "00", false and a text of blanks are. */
export function isNull(value: unknown): boolean {
  if (value == null) return true
  if (typeof value === 'object') return 'length' in value && value.length === 0
  return Number(value) === 0
}

/** True when the value is there; otherwise says the message. */
export function isNullToast(value: unknown, message: string): boolean {
  if (!isNull(value)) return true
  ToastError(message, readingTime)
  return false
}

/** True when a value is missing (mind the sense): the message of the first such entry is shown. */
export function notNullData(entries: readonly { val: unknown; message: string }[]): boolean {
  const missing = entries.find(({ val }) => isNull(val))
  if (missing) ToastError(missing.message, readingTime)
  return missing !== undefined
}

/** As accounts have them: some are stored with their prefix, and are found by that alone. */
const mobileNumber = /^(?:0|86|17951)?1[3-9]\d{9}$/

/**
 * A mobile number as it is sent: as typed. Only one that would be refused, as it may be copied ("+86 139-0007-0807", perhaps
 * with invisible marks), becomes its bare eleven digits. Any other text loses the blanks around it.
 */
export function phoneNumber(text: string): string {
  const typed = text.trim()
  if (mobileNumber.test(typed)) return typed
  const bare = typed.normalize('NFKC').replace(/[\s()+\-.\u2010-\u2015\p{Cf}]/gu, '')
  return /^(?:0086|86|0|17951)?(1[3-9]\d{9})$/.exec(bare)?.[1] ?? typed
}

/** True for a mobile number, however it was typed, and for "admin"; otherwise says so. What is sent is `phoneNumber`. */
export function isPhoneNumToast(text: string): boolean {
  if (text === 'admin' || mobileNumber.test(phoneNumber(text))) return true
  ToastError('请输入合法的手机号码', readingTime)
  return false
}

const carriers: [prefixes: RegExp, name: string][] = [
  [/^(13[0-2]|15[56]|18[56]|145|176)/, '联通'],
  [/^(133|153|18[019]|17[037]|1349)/, '电信'],
  [/^(13[4-9]|15[0-27-9]|18[2-478]|147|178)/, '移动'],
]

/** The carrier of a mobile number; false for a text that is none. */
export function isMobileNumber(text: string): string | false {
  if (!/^1\d{10}$/.test(text)) return false
  return carriers.find(([prefixes]) => prefixes.test(text))?.[1] ?? '未知'
}
