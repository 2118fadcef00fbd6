/*
 * Serves conversations about reminders and streams the assistant's answers as server-sent events.
 * For a question, the rights are checked, answerTo composes the whole reply, and both messages are
 * stored before the text is cut up and sent with pauses. A conversation belongs to the account
 * that created it, and asking also requires that this account may still see the reminder.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { AiConversation, AiEndpoints, AiMessage } from '../../src/contract/ai.ts'
import type { Id } from '../../src/contract/core.ts'
import type { Account } from './accounts.ts'
import { answerTo } from './aiAnswer.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { remindFor } from './remindStore.ts'

type ConversationRow = Row & AiConversation & { createBy: number }

const conversations = table<ConversationRow>('aiConversations')
const messages = table<Row & AiMessage & { conversationId: number }>('aiMessages')

function conversationFor(db: Db, user: Account, id: Id): ConversationRow {
  const conversation = known(db.find(conversations, id))
  if (conversation.createBy !== user.id) throw new Refusal(1002, '没有查看权限')
  return conversation
}

/** Events as a network hands them over: cut anywhere, also within an event or a character. */
function streamOf(text: string): ReadableStream<Uint8Array> {
  // Up to five characters per event: `u` keeps surrogate pairs whole and `s` lets the dot take the
  // line breaks of the Markdown. Empty text matches nothing, hence the fallback.
  const pieces = text.match(/.{1,5}/gsu) ?? []
  // JSON escapes line breaks, so a blank line within the answer cannot end an event early.
  const events = pieces.map((content) => `data: ${JSON.stringify({ content })}\n\n`).join('')
  const bytes = new TextEncoder().encode(`: the answer follows\n\n${events}data: [DONE]\n\nevent: end\ndata: {}\n\n`)
  let sent = 0
  return new ReadableStream({
    async pull(controller) {
      await sleep(45)
      // Sizes vary from 29 to 51 bytes: the first piece has 29, the second 29 + 203 % 23 = 48, the
      // third 29 + 539 % 23 = 39. The last is cut short by the end of the bytes.
      const size = 29 + ((sent * 7) % 23)
      controller.enqueue(bytes.slice(sent, sent + size))
      sent += size
      if (sent >= bytes.length) controller.close()
    },
  })
}

export default handlers<AiEndpoints>({
  'GET /ai/conversation/list': ({ query, db, user }) =>
    db.rows(conversations).filter((row) => row.createBy === user.id && row.remindId === Number(query.remindId)),
  'POST /ai/conversation/create': ({ body, db, user }) => {
    // Takes the id from the found row, so a number is stored whichever form the request used; the
    // list compares against a number.
    const { id: remindId } = remindFor(db, user, body.remindId, 'see')
    const now = serverTime()
    return db.insert(conversations, { remindId, createBy: user.id, createTime: now, updateTime: now })
  },
  'GET /ai/message/list': ({ query, db, user }) => {
    const { id } = conversationFor(db, user, query.conversationId)
    return db.rows(messages).filter(({ conversationId }) => conversationId === id)
  },
  'POST /ai/message/add': ({ body, db, user }) => {
    const conversation = conversationFor(db, user, body.conversationId)
    if (!body.content?.trim()) throw new Refusal(401, '请输入内容')
    // Composed before the first insert: if the reminder is refused, no question stays behind
    // without an answer.
    const answer = answerTo(body.content, remindFor(db, user, conversation.remindId, 'see'))
    const createTime = serverTime()
    // Both messages carry the same time, so their order rests on the order of the inserts.
    const entry = { conversationId: conversation.id, createTime }
    db.insert(messages, { ...entry, role: 'user', content: body.content })
    // Who leaves before the end finds the whole answer when he comes back.
    db.insert(messages, { ...entry, role: 'assistant', content: answer })
    conversation.updateTime = createTime
    return streamOf(answer)
  },
})
