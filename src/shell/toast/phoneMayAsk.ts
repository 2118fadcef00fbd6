import { place } from './toast.ts'

/** Requests of the user that the phone has not answered for some seconds, by what gives them up. */
const waiting = new Set<() => void>()
let close: (() => void) | undefined

const text = '手机还没有回答。\n它可能正在询问是否允许，请先在手机的弹窗里选择。'

/**
 * What the user has tapped waits for the phone, which may be asking him for permission: after some seconds he reads so,
 * and can give up. Returns what ends the wait.
 */
export function sayPhoneMayAsk(giveUp: () => void): () => void {
  const timer = window.setTimeout(() => {
    waiting.add(giveUp)
    close ??= place({ kind: 'plain', message: text, action: '不等了', onAct: () => waiting.forEach((each) => each()) })
  }, 5000)
  return () => {
    window.clearTimeout(timer)
    waiting.delete(giveUp)
    if (waiting.size) return
    close?.()
    close = undefined
  }
}
