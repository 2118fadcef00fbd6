/*
 * Covers the parsing of event text and the readers that cope with replies of varying shape. Tables
 * pair each input with its expected result; plain tests cover nested lists and ids and the choice
 * of a conversation.
 */
import { expect, test } from 'vitest'
import { parseSseChunk } from './parseSseChunk.ts'
import { conversationIdOf, latestConversation, listOfReply, toChatMessage } from './aiReplies.ts'

// Unless a row says otherwise, nothing is left over and the stream has not ended. Rest is the
// unfinished tail, which the caller puts before the next piece. The data of the end event itself
// is not shown.
test.each<[string, text: string, displayText: string, rest?: string, ended?: boolean]>([
  ['pieces of JSON', 'data: {"content":"你"}\n\ndata: {"content":"好"}\n\n', '你好'],
  ['a half event waits', 'data: {"content":"你"}\n\ndata: {"con', '你', 'data: {"con'],
  ['the end, and what follows in the same text', 'event: end\ndata: x\n\ndata: 好\n\n', '好', '', true],
  ['lines that are no JSON', 'data:a\ndata:  b\n\n', 'a\n b'],
  ['[DONE], comments, nothing', ': hello\n\ndata: [DONE]\n\ndata: {"content":null}\n\ndata: {}\n\ndata: null\n\n', ''],
  ['a zero', 'id: 1\ndata: {"content":0}\n\n', '0'],
  ['lines that end as on Windows', 'data: a\r\n\r\ndata: b', '', 'data: a\r\n\r\ndata: b'],
])('%s', (_, text, displayText, rest = '', ended = false) => {
  expect(parseSseChunk(text)).toEqual({ displayText, rest, ended })
})

test('lists and ids are found at whatever depth the backend puts them', () => {
  for (const reply of [[1], { data: { data: [1] } }, { data: [1] }, { data: { records: [1] } }, { list: [1] }]) {
    expect(listOfReply(reply)).toEqual([1])
  }
  expect([listOfReply(undefined), listOfReply({ data: null })]).toEqual([[], []])
  // In the fourth reply `data` is an array without an id, so the search must go on to the outer
  // one.
  for (const reply of [
    7,
    { data: { data: { id: 7 } } },
    { data: { id: 7 } },
    { data: [], id: 7 },
    { conversationId: 7 },
  ]) {
    expect(conversationIdOf(reply)).toBe(7)
  }
  expect(conversationIdOf({ data: null })).toBeUndefined()
})

test('the conversation that was last written to goes on', () => {
  // The empty updateTime makes the second one count by its createTime.
  const [old, latest] = [
    { id: 1, updateTime: '2025-03-05 10:00:00' },
    { id: 2, updateTime: '', createTime: '2025-03-06 10:00:00' },
  ]
  // The third has the same time as the second, and the earlier in the list wins such a tie.
  expect(latestConversation([old, latest, { ...latest, id: 3 }])).toBe(latest)
  expect(latestConversation([])).toBeUndefined()
})

// The second row shows that a numeric 1 marks the user and that 0 is a text, not a gap. Without an
// id the place in the list, here 0, makes one.
test.each([
  [
    { id: 5, role: 'user', content: '几点吃？' },
    { id: 5, self: true, content: '几点吃？' },
  ],
  [
    { messageId: 'm', from: 1, text: 0 },
    { id: 'm', self: true, content: '0' },
  ],
  [
    { type: 'assistant', msg: '饭后' },
    { id: 'msg-0', self: false, content: '饭后' },
  ],
  ['你好', { id: 'msg-0', self: false, content: '你好' }],
])('a message of the history: %j', (entry, message) => expect(toChatMessage(entry, 0)).toEqual(message))
