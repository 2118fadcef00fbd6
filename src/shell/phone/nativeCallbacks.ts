import type { NativeCallbacks } from '@/contract/native.ts'
import { currentPhoneModel } from './phoneModel.ts'

type Receivers = Partial<Record<string, { onmessage?: unknown }>>

/**
 * Makes `handler` the receiver of a native answer. It stays the receiver, also when its screen is left, until
 * somebody else installs his own. An iOS shell may deliver to its message handler of the same name instead.
 */
export function installCallback<Name extends keyof NativeCallbacks>(name: Name, handler: NativeCallbacks[Name]): void {
  const page = window as Partial<NativeCallbacks> & { webkit?: { messageHandlers?: Receivers } }
  page[name] = handler as Partial<NativeCallbacks>[Name]
  const receiver = currentPhoneModel() === 'IOS' ? page.webkit?.messageHandlers?.[name] : undefined
  // oxlint-disable-next-line unicorn/prefer-add-event-listener -- the shell reads this member
  if (receiver) receiver.onmessage = handler
}
