import type { Id } from '@/contract/core.ts'
import { apiAddress, streamHeaders } from '@/shell/backend/http.ts'
import { parseSseChunk } from './parseSseChunk.ts'

/** One question to the assistant, whose answer grows while it arrives. */

export interface StreamOptions {
  /** the whole answer so far, each time it has grown */
  onChunk?: (text: string) => void
  signal?: AbortSignal
}

/** An answer that says nothing for so long is over. */
const patience = 30_000

/** A refusal in the backend's own words. */
export class AiRefusal extends Error {}

/** Resolves to the answer, which may be empty. */
export async function aiMessageStream(
  question: { conversationId: Id; content: string },
  { onChunk, signal }: StreamOptions = {},
): Promise<string> {
  const request = new AbortController()
  const abort = () => request.abort()
  signal?.addEventListener('abort', abort)
  let timer = 0
  const waitOn = () => {
    window.clearTimeout(timer)
    timer = window.setTimeout(abort, patience)
  }
  let answer = ''
  const grow = (text: string) => {
    if (text) onChunk?.((answer += text))
  }

  try {
    waitOn()
    const response = await fetch(apiAddress('/ai/message/add'), {
      method: 'POST',
      headers: streamHeaders(),
      body: JSON.stringify(question),
      signal: request.signal,
    })
    console.debug('[AI] answer begins', response.status)
    if (!response.ok) throw new Error(`发送失败 (${response.status})`)
    if (!response.body) {
      const text = await response.text()
      throwRefusal(text)
      grow(parseSseChunk(`${text}\n\n`).displayText || text)
      return answer
    }

    const reader = response.body.getReader()
    const decoder = new TextDecoder()
    let rest = ''
    for (;;) {
      const { value, done } = await reader.read()
      if (done) break
      waitOn()
      const parsed = parseSseChunk(rest + decoder.decode(value, { stream: true }))
      rest = parsed.rest
      grow(parsed.displayText)
      if (!parsed.ended) continue
      reader.cancel().catch(() => {})
      return answer
    }
    if (rest.trim()) grow(parseSseChunk(`${rest}\n\n`).displayText)
    if (!answer) throwRefusal(rest)
    return answer
  } catch (error) {
    // It fell silent in the middle: what it has said by then is its answer.
    if (answer && request.signal.aborted && !signal?.aborted) return answer
    console.error('[AI] no answer', error)
    throw error
  } finally {
    window.clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}

function throwRefusal(text: string): void {
  let reply: { code?: unknown; msg?: unknown } | null = null
  try {
    reply = JSON.parse(text)
  } catch {
    return
  }
  if (reply?.code !== undefined && String(reply.code) !== '200')
    throw new AiRefusal(String(reply.msg || '发送失败，请重试'))
}
