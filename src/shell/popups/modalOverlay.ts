import { createApp, h, reactive } from 'vue'
import ModalOverlay from './ModalOverlay.vue'
import { closesByBack } from './overlay.ts'
import { router } from '../navigation/router.ts'
import { holdsTypedInput } from '../navigation/typedInput.ts'
import { makeRoom } from '../toast/toast.ts'

/**
 * The dialogs of the application, one at a time:
 *
 *   if (!(await $modalOverlay.confirm(`确定删除「${escapeHtml(name)}」吗？`, '删除药品'))) return
 *
 * A message is mark-up: text from a record, from the user or from the backend goes through `escapeHtml`
 * (`@/domain/text.ts`), so that it is shown as text.
 */
export interface DialogOptions {
  title?: string
  message?: string
  showCancelButton?: boolean
  confirmButtonText?: string
  cancelButtonText?: string
  /** a second answer in place of the cancel button; the cross and the Back key cancel then */
  otherButtonText?: string
  /** "danger": a destructive action, shown in red */
  confirmButtonClass?: '' | 'danger' | 'success'
  /** a tap on the dimmed background cancels */
  closeOnClickModal?: boolean
  /** It takes no tap for its first second: an unsteady hand taps once more where it has just tapped, and would answer unread. */
  isUnhurried?: boolean
}

const defaults: Required<Omit<DialogOptions, 'otherButtonText' | 'isUnhurried'>> = {
  title: '提示',
  message: '确认执行该操作吗？',
  showCancelButton: false,
  confirmButtonText: '确认',
  cancelButtonText: '取消',
  confirmButtonClass: '',
  closeOnClickModal: false,
}

/** "left": another dialog or screen has taken its place */
type Ending = 'confirm' | 'other' | 'cancel' | 'left'

/** The single instance that shows the dialogs, at the end of the page. */
let modalOverlayHost: ReturnType<typeof createHost> | undefined
let pending: ((ending: Ending) => void) | undefined

/** The colours of the screen on show, where it has its own: nobody is dazzled by a question at night. */
export function screenTheme() {
  const screen = document.querySelector<HTMLElement>('.screen[data-theme]')
  return screen ? { 'data-theme': screen.dataset.theme, style: screen.style.cssText } : {}
}

function createHost() {
  const state = reactive({ open: false, options: {} as DialogOptions, theme: {} })
  const onClose = (ending: Ending) => {
    state.open = false
    makeRoom(false)
    const settle = pending
    pending = undefined
    settle?.(ending)
  }
  // The phone's Back key takes the screen away that asked. (A sheet that takes its own step out stays on the screen, and so
  // does one that asks whether Back may close it.)
  const screenOf = (address: string) => address.split(/[?&]/, 1)[0]
  router.options.history.listen((to, from) => {
    if (state.open && !closesByBack() && screenOf(to) !== screenOf(from)) onClose('left')
  })
  const place = document.body.appendChild(document.createElement('div'))
  const app = createApp({
    render: () => h(ModalOverlay, { ...state.options, ...state.theme, visible: state.open, onClose }),
  })
  // Its ids stand on one page with those of the screens.
  app.config.idPrefix = 'dialog'
  app.mount(place)
  return state
}

function show(options: DialogOptions): Promise<Ending> {
  const host = (modalOverlayHost ??= createHost())
  // Whoever asked before was not answered, and must not wait for ever.
  pending?.('left')
  // A field without a value falls back to what the dialog itself takes for it.
  host.options = Object.fromEntries(Object.entries(options).filter(([, value]) => value != null))
  host.theme = screenTheme()
  host.open = true
  makeRoom(true)
  return new Promise((resolve) => (pending = resolve))
}

/** One that fades out is there for the eye alone. */
const isSheetOpen = () =>
  [...document.querySelectorAll('[role="dialog"]:not([aria-hidden="true"])')].some(
    (sheet) => sheet.getClientRects().length,
  )

const withDefaults = (message: string | DialogOptions, title?: string): DialogOptions =>
  typeof message === 'string' ? { ...defaults, message, title: title || defaults.title } : { ...defaults, ...message }

export const $modalOverlay = {
  /** Tells something: one button. Resolves when the user has seen it. */
  alert: async (message: string | DialogOptions, title?: string): Promise<void> =>
    void (await show({ ...withDefaults(message, title), showCancelButton: false })),
  /** Asks something: two buttons. Resolves with whether the user agrees. */
  confirm: async (message: string | DialogOptions, title?: string): Promise<boolean> =>
    (await show({ ...withDefaults(message, title), showCancelButton: true })) === 'confirm',
  /** Asks which of two is meant. Undefined: neither. */
  choose: async (
    question: DialogOptions & Required<Pick<DialogOptions, 'confirmButtonText' | 'otherButtonText'>>,
  ): Promise<'confirm' | 'other' | undefined> => {
    const ending = await show(withDefaults(question))
    return ending === 'confirm' || ending === 'other' ? ending : undefined
  },
  /**
   * A question, or a notice, that the user has not brought about. It comes only where it disturbs nothing; undefined: it
   * found no place, or lost it, and may come again. Null: of two answers he has given neither, and sent it away.
   */
  askInPassing: async (question: DialogOptions): Promise<boolean | undefined | null> => {
    if (pending || holdsTypedInput.value || isSheetOpen()) return undefined
    const ending = await show({ ...defaults, showCancelButton: true, ...question })
    if (ending === 'left') return undefined
    return ending === 'cancel' && question.otherButtonText ? null : ending === 'confirm'
  },
}
