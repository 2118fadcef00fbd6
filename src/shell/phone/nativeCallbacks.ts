import type { NativeCallbacks } from '@/contract/native.ts'
import { currentPhoneModel } from './phoneModel.ts'

type Receivers = Partial<Record<string, { onmessage?: unknown }>>

/**
 * Makes `handler` the receiver of a native answer. It stays the receiver, also when its screen is left, until
 * somebody else installs his own. An iOS shell may deliver to its message handler of the same name instead. Returns the
 * receiver before it, to be installed again by a screen that takes its place for a while only.
 */
export function installCallback<Name extends keyof NativeCallbacks>(
  name: Name,
  handler: NativeCallbacks[Name],
): NativeCallbacks[Name] | undefined {
  const page = window as Partial<NativeCallbacks> & { webkit?: { messageHandlers?: Receivers } }
  const before = page[name] as NativeCallbacks[Name] | undefined
  page[name] = handler as Partial<NativeCallbacks>[Name]
  const receiver = currentPhoneModel() === 'IOS' ? page.webkit?.messageHandlers?.[name] : undefined
  // oxlint-disable-next-line unicorn/prefer-add-event-listener -- the shell reads this member
  if (receiver) receiver.onmessage = handler
  return before
}
