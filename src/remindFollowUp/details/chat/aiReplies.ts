/*
 * Reads lists, ids and messages out of replies whose shape is not fixed. Each reader looks through
 * candidate fields in a set order and takes the first that fits; fieldsOf lets it reach into
 * absent levels without throwing.
 */
import type { Id } from '@/contract/core.ts'
import type { AiChatMessage } from '@/widgets/chat/AiChat.vue'

/** What the assistant's backend answers, at whatever depth it puts it. */

type Fields = Record<string, unknown>
const fieldsOf = (value: unknown): Fields => (value !== null && typeof value === 'object' ? (value as Fields) : {})
/**
 * 0 passes as an id, an empty string does not.
 */
const isId = (value: unknown): value is Id => typeof value === 'number' || (typeof value === 'string' && value !== '')

/**
 * The first array wins, even an empty one.
 */
export function listOfReply(reply: unknown): unknown[] {
  const { data, list, records } = fieldsOf(reply)
  const inner = fieldsOf(data)
  return [reply, inner.data, data, inner.list, inner.records, list, records].find(Array.isArray) ?? []
}

/**
 * Inner ids go before outer ones: { id: 1, data: { id: 7 } } gives 7.
 */
export function conversationIdOf(value: unknown): Id | undefined {
  const { data, id, conversationId } = fieldsOf(value)
  return [value, fieldsOf(fieldsOf(data).data).id, fieldsOf(data).id, id, conversationId].find(isId)
}

/** The one that was last written to: a reminder may have several. */
export function latestConversation(list: readonly unknown[]): unknown {
  // Times are compared as text, which fits "YYYY-MM-DD hh:mm:ss"; without a time a conversation
  // sorts first.
  const timeOf = (conversation: unknown) => {
    const { updateTime, createTime } = fieldsOf(conversation)
    return String(updateTime || createTime || '')
  }
  return list.reduce(
    (latest, each) => (latest === undefined || timeOf(each) > timeOf(latest) ? each : latest),
    undefined,
  )
}

/** An entry of the history as the sheet shows it. */
export function toChatMessage(entry: unknown, place: number): AiChatMessage {
  const { id, messageId, content, message, text, msg, role, sender, type, from, self } = fieldsOf(entry)
  // An entry without any of these fields is shown itself, an object as JSON.
  const words = content ?? message ?? text ?? msg ?? entry
  return {
    id: [id, messageId].find(isId) ?? `msg-${place}`,
    self: self === true || ['user', 'USER', 'human', '1'].includes(String(role ?? sender ?? type ?? from)),
    content: typeof words === 'object' ? JSON.stringify(words) : String(words),
  }
}
