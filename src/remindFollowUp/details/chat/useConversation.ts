/*
 * Holds the chat of one reminder for a screen: `openChat` looks up the stored conversation and its
 * messages, and `onSend` streams an answer into it. What was read and what was asked since are
 * kept apart and joined in `messages`. Both paths share `conversationId`, `opening` and `sending`,
 * so a question waits for a running lookup, and no second one starts while an answer is on its
 * way.
 */
import { computed, onScopeDispose, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { AiChatMessage } from '@/widgets/chat/AiChat.vue'
import { AiRefusal, aiMessageStream } from './aiMessageStream.ts'
import { conversationIdOf, latestConversation, listOfReply, toChatMessage } from './aiReplies.ts'

const failed = '发送失败，请重试'

/** The conversation about one reminder: the latest one goes on, and the first question begins one. */
export function useConversation(remindId: () => Id, welcomeMessage: () => string) {
  const history = shallowRef<readonly AiChatMessage[]>([])
  /** since the sheet was opened */
  const asked = shallowRef<readonly AiChatMessage[]>([])
  const sending = shallowRef(false)
  let conversationId: Id | undefined
  let opening: Promise<void> | undefined
  // Ends a running answer stream when the owning scope is disposed.
  const gone = new AbortController()
  onScopeDispose(() => gone.abort())

  // The welcome stands in for an empty history only, so it stays above the first question.
  const messages = computed(() => [
    ...(history.value.length ? history.value : [{ id: 'welcome', self: false, content: welcomeMessage() }]),
    ...asked.value,
  ])

  const read = async (reply: ReturnType<typeof $get>) => {
    const answer = await reply
    if (!isSuccess(answer)) throw new Error(answer.msg)
    return listOfReply(answer)
  }
  async function readHistory(): Promise<void> {
    try {
      const list = await read($get('/ai/conversation/list', { remindId: remindId() }, { skipBizToast: true }))
      const id = conversationIdOf(latestConversation(list))
      if (id === undefined) return
      // Set before the messages are read: if that second request fails, a question still goes on
      // in this conversation.
      conversationId = id
      history.value = (await read($get('/ai/message/list', { conversationId: id }, { skipBizToast: true }))).map(
        toChatMessage,
      )
    } catch {
      ToastError('加载会话失败，仍可尝试发送')
    }
  }

  /** Each opening reads the history anew, unless an answer is still on its way. */
  function openChat(): void {
    if (opening || sending.value) return
    conversationId = undefined
    history.value = asked.value = []
    // Errors end inside `readHistory`, so awaiting `opening` in `onSend` does not fail because of
    // a failed read.
    opening = readHistory().finally(() => (opening = undefined))
  }

  // Creates a conversation only when none is known, and keeps its id for the next question.
  async function ensureConversation(): Promise<Id> {
    if (conversationId !== undefined) return conversationId
    const { data: reply } = await $post('/ai/conversation/create', { remindId: remindId() })
    const id = isSuccess(reply) ? conversationIdOf(reply) : undefined
    if (id === undefined) throw new AiRefusal(reply.msg || failed)
    return (conversationId = id)
  }

  async function onSend(content: string): Promise<void> {
    if (!content || sending.value) return
    sending.value = true
    // Each question adds two messages, so the ids run user-0 and ai-0, then user-2 and ai-2.
    const [question, answer] = [`user-${asked.value.length}`, `ai-${asked.value.length}`]
    asked.value = [...asked.value, { id: question, self: true, content }, { id: answer, self: false, content: '' }]
    const write = (text: string) =>
      (asked.value = asked.value.map((message) => (message.id === answer ? { ...message, content: text } : message)))
    let known = ''
    try {
      // Without this wait, a quick question would create a new conversation before the latest one
      // is found.
      await opening
      const onChunk = (text: string) => write((known = text))
      const text = await aiMessageStream(
        { conversationId: await ensureConversation(), content },
        { onChunk, signal: gone.signal },
      )
      if (!text) write('（无回复内容，请查看控制台日志）')
    } catch (error) {
      if (gone.signal.aborted) return
      const reason = error instanceof AiRefusal ? error.message : failed
      ToastError(reason)
      // Text that has already arrived stays, with the reason below it.
      write(known ? `${known}\n\n${reason}` : reason)
    } finally {
      sending.value = false
    }
  }

  return { messages, sending, openChat, onSend }
}
