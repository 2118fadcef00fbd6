import type { BridgeResult, CreatedEntry, CreationAnswer, ListedReminder } from '@/contract/native.ts'
import { hasShell } from './phoneModel.ts'

/** Reads the many forms in which the shells answer. */

/** What a call of the bridge returned; false also where the shell raises an error because it lacks the action. */
export function attempt(send: () => BridgeResult | undefined): unknown {
  try {
    return send()?.result
  } catch {
    return false
  }
}

/**
 * Whether a shell has taken the call: many return nothing, or null. A plain browser has none, and an older shell lacks
 * some actions.
 */
export const isTaken = (send: () => BridgeResult | undefined): boolean => attempt(send) !== false && hasShell()

/** Whether the result of a call is the answer itself; a shell that will call back returns something else. */
export function isBridgeRemindPayload(value: unknown): boolean {
  if (typeof value === 'string') return /^(error|noPermission|[[{].*)$/s.test(value.trim())
  return typeof value === 'object' && value !== null
}

/** Reads JSON text; a text that is none stays as it is. */
function normalizeRemindResult(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return value.trim()
  }
}

/** What the shell has created, or why it has not. */
export function readCreationAnswer(value: unknown): CreationAnswer {
  const answer = normalizeRemindResult(value)
  if (answer === 'noPermission') return answer
  const entries = [answer].flat().filter((entry): entry is CreatedEntry => typeof entry === 'object' && entry !== null)
  if (entries[0]?.error === '没有权限') return 'noPermission'
  const created = entries.filter(({ error }) => !error)
  return created.length ? created : 'error'
}

/** A local reminder that the phone holds under this id. */
export type HeldReminder = Omit<ListedReminder, 'id' | 'reminderId'> & { id: string }

/** The phone's local reminders from the answer to a query; null: it holds no list. */
export function normalizeLocalRemindList(value: unknown): HeldReminder[] | null {
  const answer = normalizeRemindResult(value)
  const list: unknown = Array.isArray(answer)
    ? answer
    : (answer as { notifications?: unknown } | null | undefined)?.notifications
  if (!Array.isArray(list)) return null
  return list.flatMap(({ reminderId, id, ...reminder }: ListedReminder) => {
    const nativeId = String(reminderId || id || '')
    return nativeId && nativeId !== '-1' ? [{ ...reminder, id: nativeId }] : []
  })
}
