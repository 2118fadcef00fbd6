import type { ShellName } from '../../src/contract/native.ts'
import { operations } from './operations.ts'
import type { Operation, OperationName } from './operations.ts'
import { Unreadable } from './schedule.ts'

/** Where the shell puts its objects and finds the application's functions: the window. */
export type Globals = Record<string, unknown>

interface MessageHandler {
  postMessage: (message?: unknown) => unknown
  /** the application may take an answer here instead of by a global function */
  onmessage: unknown
}
type Listener = (operation: OperationName, action: string, payload: () => unknown) => unknown

/** Global functions of the application whose answers iOS can also give to a message handler of that name. */
const receivers = [
  'addCalendarResult',
  'addNotificationResult',
  'takePhotoResult',
  'imageIdentifyResult',
  'getBarCodeResulte',
  'getNotificationsPermission',
  'getDSVNotificationResult',
  'getDSVDevicesInfoResult',
  'getCrmTokenCallback',
  'getSchemeParamesCallback',
]

/** Everything arrives as JSON text; an action that takes no argument gets none (or an empty text). */
function readPayload([message, ...more]: unknown[], takesNone: boolean): unknown {
  if (more.length || (takesNone && message)) throw new Unreadable(`too many arguments: ${String(message)}`)
  if (takesNone) return undefined
  try {
    return JSON.parse(String(message))
  } catch {
    throw new Unreadable(`no JSON text: ${String(message)}`)
  }
}

/** HarmonyOS goes by the name inside the payload. */
function checkName(action: string, payload: unknown): void {
  const inside = (payload as { webAction?: string } | null)?.webAction ?? action
  const weekly = action === 'addSystemReminder' && inside === 'addWeeklySystemReminder'
  if (inside !== action && !weekly) throw new Unreadable(`webAction is "${inside}"`)
}

/** The objects by which a shell offers its actions, by their global names. */
export function bridgeOf(shell: ShellName, listener: Listener): Globals {
  const actions: Record<string, (...args: unknown[]) => unknown> = {}
  for (const [operation, { names }] of Object.entries<Operation>(operations)) {
    for (const name of [names[shell] ?? []].flat()) {
      const action = name.replace('()', '')
      actions[action] = (...args) =>
        listener(operation as OperationName, action, () => {
          const payload = readPayload(args, name.endsWith('()'))
          if (shell === 'HOM') checkName(action, payload)
          return payload
        })
    }
  }
  const forEach = <Form>(names: string[], form: (name: string) => Form) =>
    Object.fromEntries(names.map((name) => [name, form(name)]))
  const names = Object.keys(actions)

  if (shell === 'Android') return { AndroidWebView: actions }
  if (shell === 'OpenHarmony') return { jsObject: actions }
  if (shell === 'HOM') return forEach(names, (name) => ({ call: actions[name] }))
  const messageHandlers = forEach([...receivers, ...names], (name): MessageHandler => ({
    postMessage: actions[name] ?? (() => undefined),
    onmessage: null,
  }))
  return { webkit: { messageHandlers } }
}

/** The application's function that takes an answer or an event: a global one, on iOS also a handler's `onmessage`. */
export function findReceiver(name: string, globals: Globals, first: 'global' | 'handler') {
  const { messageHandlers } = (globals.webkit ?? {}) as { messageHandlers?: Record<string, MessageHandler> }
  const found = [globals[name], messageHandlers?.[name]?.onmessage]
  if (first === 'handler') found.reverse()
  return found.find((candidate) => typeof candidate === 'function') as ((value: unknown) => unknown) | undefined
}
