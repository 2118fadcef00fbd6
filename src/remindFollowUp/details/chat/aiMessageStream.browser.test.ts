/*
 * Runs aiMessageStream against a stubbed fetch whose body arrives in tiny pieces and then closes,
 * fails or falls silent. Each test sets up such an answer with answerWith before `ask` sends the
 * question, and compares the outcome, in part also the last text passed to onChunk.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { aiMessageStream } from './aiMessageStream.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** The bytes of these texts arrive piece by piece; then the stream ends, breaks off or falls silent. */
function answerWith(text: string, end: 'close' | 'error' | 'silence'): void {
  const bytes = new TextEncoder().encode(text)
  let sent = 0
  const respond = async (_: string, { signal }: RequestInit) =>
    new Response(
      new ReadableStream<Uint8Array>({
        // A hand-made Response knows nothing of the request's signal, so an abort has to be passed
        // on to the stream for a waiting read to fail.
        start: (controller) => signal!.addEventListener('abort', () => controller.error(signal!.reason)),
        pull(controller) {
          // Five bytes at a time cut through events and even through characters: 你 takes three
          // bytes, and the first cut at byte 20 leaves its last one for the next piece.
          if (sent < bytes.length) controller.enqueue(bytes.slice(sent, (sent += 5)))
          else if (end === 'close') controller.close()
          else if (end === 'error') controller.error(new TypeError('network error'))
        },
      }),
    )
  vi.stubGlobal('fetch', respond)
}

const ask = async () => {
  const seen: string[] = []
  // A failure is turned into its message, so answers and errors can be compared alike.
  const answer = await aiMessageStream(
    { conversationId: 1, content: '？' },
    { onChunk: (text) => seen.push(text) },
  ).catch((error: Error) => error.message)
  return { answer, seen: seen.at(-1) }
}
const hello = 'data: {"content":"你"}\n\ndata: {"content":"好"}\n\n'

test.each([
  ['an end event', `${hello}event: end\ndata: {}\n\ndata: 完\n\n`, '你好'],
  ['no end event, and half an event', `${hello}data: 呀`, '你好呀'],
  ['a refusal instead of a stream', '{"code":"401","msg":"今天的次数用完了"}', '今天的次数用完了'],
  ['a reply that says nothing', '{"code":200,"data":null}', ''],
])('an answer with %s', async (_, text, answer) => {
  answerWith(text, 'close')
  expect((await ask()).answer).toBe(answer)
})

test('what has arrived stays when the connection breaks off, which is a failure', async () => {
  answerWith(hello, 'error')
  expect(await ask()).toEqual({ answer: 'network error', seen: '你好' })
})

test('an answer that falls silent is over after half a minute; one that never began has failed', async () => {
  // Only the two timer functions behind the time limit are faked.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (const [text, answer] of [
    [hello, '你好'],
    ['', expect.stringMatching(/abort/)],
  ]) {
    answerWith(text as string, 'silence')
    const asked = ask()
    // Just over the limit of 30 seconds, which starts anew with each piece.
    await vi.advanceTimersByTimeAsync(31_000)
    expect((await asked).answer).toEqual(answer)
  }
})
