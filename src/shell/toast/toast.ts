import { h, render } from 'vue'
import ToastMessage from './ToastMessage.vue'

/**
 * The passing messages of the application: one at a time, the newest replaces the one on display.
 * The loading indicator is separate: a message does not end it.
 *
 * They come with the first script: a phone that has just lost its network can fetch nothing to say so.
 */
const standardDuration = 1500
/** in ms, for each character: slow eyes read to the end as well */
const readingTime = 150

type Kind = InstanceType<typeof ToastMessage>['kind']

/** Shows a message and returns what takes it away. */
export function place(message: InstanceType<typeof ToastMessage>['$props'] & { class?: string }): () => void {
  const container = document.body.appendChild(document.createElement('div'))
  container.dataset.overAll = ''
  render(h(ToastMessage, message), container)
  return () => {
    render(null, container)
    container.remove()
  }
}

let closeCurrent = () => {}

let isBoxOpen = false

/** For a box in the centre: while it is open, messages stand above it, and both can be read. */
export function makeRoom(isOpen: boolean): void {
  isBoxOpen = isOpen
  if (!isOpen) return
  for (const message of document.querySelectorAll('body > [data-over-all]')) message.classList.add('over-box')
}

function show(kind: Kind, message: string, duration?: number, className?: string, heard?: string): void {
  closeCurrent()
  const close = place({ kind, message, heard, class: className })
  makeRoom(isBoxOpen)
  const timer = window.setTimeout(close, Math.max(duration || standardDuration, message.length * readingTime))
  closeCurrent = () => {
    window.clearTimeout(timer)
    close()
  }
}

/** A plain message, for every neutral word, not only for success. */
export function ToastSuccess(message: string, duration?: number, className?: string): void {
  show('plain', message, duration, className)
}

/** A word that can be spared while another one is on display. */
export function toastIfQuiet(message: string): void {
  if (!document.querySelector('body > [data-over-all]')) ToastSuccess(message)
}

/** A reply's `msg` may be handed on as it came: a refusal without a word gets a general one. */
export function ToastError(message: string | undefined, duration?: number, className?: string): void {
  show('error', message || '操作失败，请重试', duration, className)
}

/** Messages of the clock-in. Every message stands in the centre of the screen. */
export const clockToast = ToastSuccess

/** That doses were ticked off or taken back. Who does not see them hears which: `medicines`. */
export function doseToast(message: string, medicines: string, duration?: number): void {
  show('plain', message, duration, undefined, medicines)
}

let endLoading: (() => void) | undefined

/**
 * Covers the whole app, and is for what can't go on without the answer. Returns what ends this very wait: whoever began
 * it ends it, also when he goes away before the answer comes.
 */
export function openLoading(text: string): () => void {
  closeLoading()
  const end = place({ kind: 'loading', message: `${text}...` })
  endLoading = end
  return () => void (endLoading === end && closeLoading())
}

/** Ends the wait that is shown, whoever began it. */
export function closeLoading(): void {
  endLoading?.()
  endLoading = undefined
}
