import type { Id } from './core.ts'

/** A conversation about one reminder. */
export interface AiConversation {
  id: number
  remindId: number
  createTime: string
  updateTime: string
}

export interface AiMessage {
  id: number
  role: 'user' | 'assistant'
  content: string
  createTime: string
}

/** The lists and the new id may also lie a level deeper: they are read through `aiReplies.ts`. */
export interface AiEndpoints {
  'GET /ai/conversation/list': { query: { remindId: Id }; data: AiConversation[] }
  'POST /ai/conversation/create': { body: { remindId: Id }; data: AiConversation }
  /** Oldest first. */
  'GET /ai/message/list': { query: { conversationId: Id }; data: AiMessage[] }
  /**
   * The answer is no record but a stream of events, each with a piece of text as `{ "content": … }`; one of type "end"
   * ends it. `$post` would wait for the whole of it.
   */
  'POST /ai/message/add': { body: { conversationId: Id; content: string }; data: ReadableStream<Uint8Array> }
}
