interface MessageHandler {
  postMessage: (text: string) => unknown
}

declare global {
  interface Window {
    /** the web view of iOS */
    webkit?: { messageHandlers?: Record<string, MessageHandler | undefined> }
  }
}

/**
 * Installs a function that the native shell calls under this name, in place of the one before.
 * The iOS shell may answer through its message handler of the same name instead.
 */
export function installCallback<Answer>(name: string, callback: (answer: Answer) => unknown): void {
  ;(window as unknown as Record<string, unknown>)[name] = callback
  const handler = window.webkit?.messageHandlers?.[name]
  if (handler) Object.assign(handler, { onmessage: callback })
}
