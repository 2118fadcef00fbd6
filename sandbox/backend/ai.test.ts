/*
 * Reads an answer piece by piece as it is streamed, compares it with the stored conversation, and
 * checks that another account reaches neither the conversation nor the reminder.
 */
import { expect, test } from 'vitest'
import { newVisitor } from './client.ts'
import { createBackend } from './server.ts'

test('an answer comes in pieces that split events and characters, and stays in the conversation', async () => {
  const backend = createBackend()
  const [user, stranger] = [await newVisitor(backend), await newVisitor(backend)]
  const takeUser = (await user.get('/remind/takeUserList'))[0]!.id
  const { id: remindId } = await user.post('/remind/addRemind', {
    medicineName: '氨氯地平片',
    takeTime: '08:00',
    dose: '1',
    unit: '片',
    takeUser,
  })
  const { id: conversationId } = await user.post('/ai/conversation/create', { remindId })

  // Asks the backend directly, because the test needs the raw pieces of the body.
  const response = await backend.request('/api/ai/message/add', {
    method: 'POST',
    headers: { Token: user.token },
    body: JSON.stringify({ conversationId, content: '漏服了怎么办？' }),
  })
  const pieces: Uint8Array[] = []
  for await (const piece of response.body!) pieces.push(piece)
  // Decoded on its own, a piece that was cut within a multibyte character shows U+FFFD.
  expect(pieces.some((piece) => new TextDecoder().decode(piece).includes('\ufffd'))).toBe(true)
  const events = Buffer.concat(pieces).toString().split('\n\n')
  expect(events.slice(-3)).toEqual(['data: [DONE]', 'event: end\ndata: {}', ''])
  // Leaves out the leading comment event and the three closing parts; slice(6) cuts off `data: `.
  const answer = events
    .slice(1, -3)
    .map((event) => JSON.parse(event.slice(6)).content)
    .join('')

  const history = await user.get('/ai/message/list', { conversationId })
  expect(history).toMatchObject([
    { role: 'user', content: '漏服了怎么办？' },
    { role: 'assistant', content: answer },
  ])
  // 漏 in the question leads to the topic of missed doses.
  expect(answer).toContain('不要一次服用两份')
  await expect(stranger.get('/ai/message/list', { conversationId })).rejects.toThrow('1002')
  await expect(stranger.post('/ai/conversation/create', { remindId })).rejects.toThrow('1004')
})
