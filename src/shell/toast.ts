import { allowMultipleToast, showLoadingToast, showToast } from 'vant/es/toast'
import 'vant/es/toast/style/index'

/**
 * The passing messages of the application: one at a time, the newest replaces the one on display.
 * The loading indicator is separate: a message does not end it.
 */
allowMultipleToast()

const standardDuration = 1500
/** Above every sheet, viewer and picker. */
const zIndex = 20_000
let current: { close: () => void } | undefined

function open(message: string, duration: number | undefined, className: string | undefined, look: object) {
  current?.close()
  current = showToast({ message, duration: duration || standardDuration, className, wordBreak: 'break-word', zIndex, ...look })
}

/** A plain message, for every neutral word, not only for success. */
export function ToastSuccess(message: string, duration?: number, className?: string): void {
  open(message, duration, className, {})
}

/** A reply's `msg` may be handed on as it came: a refusal without a word gets a general one. */
export function ToastError(message: string | undefined, duration?: number, className?: string): void {
  open(message || '操作失败，请重试', duration, className, { icon: 'warning-o' })
}

/** Messages of the clock-in, in the centre of the screen. */
export function clockToast(message: string, duration?: number, className?: string): void {
  open(message, duration, className, { position: 'middle' })
}

let loading: { close: () => void } | undefined

export function openLoading(text: string): void {
  closeLoading()
  loading = showLoadingToast({ message: `${text}...`, duration: 0, forbidClick: true, zIndex })
}

export function closeLoading(): void {
  loading?.close()
  loading = undefined
}
