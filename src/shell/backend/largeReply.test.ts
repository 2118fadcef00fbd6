/*
 * Takes replies of megabytes through reading, parsing and checking in pieces, and expects what one
 * go would give.
 */
import { expect, test } from 'vitest'
import { checkLarge, parseLarge, textOf } from './largeReply.ts'

/**
 * Quotes, brackets and backslashes inside a string must not count as structure. Escaped, each note
 * has 240,000 characters, so eight records exceed one piece and the list is cut after the fifth.
 */
const long = '血压"[{\\'.repeat(30_000)
const records = Array.from({ length: 8 }, (_, id) => ({ id, note: long, values: [[id], [], {}] }))

test.each<[what: string, reply: unknown]>([
  ['a list', { code: '200', data: records, msg: '"data":[' }],
  ['a list deeper in the reply', { before: { data: records }, data: [] }],
  ['a record', { data: { records } }],
  ['an empty list', { data: [], msg: long }],
])('%s of some megabytes arrives as it was sent', async (_what, reply) => {
  const text = await textOf(new Response(JSON.stringify(reply)))
  expect(text).toBe(JSON.stringify(reply))
  expect(await parseLarge(text)).toEqual(reply)
})

test('what broke off is no reply', async () => {
  // The list never closes, so the final `JSON.parse` of the whole text throws.
  await expect(parseLarge(JSON.stringify({ data: records }).slice(0, -300_000))).rejects.toThrow(SyntaxError)
})

test('a large list loses only its odd records', async () => {
  const check = (data: unknown) => (data as (typeof records)[number][]).filter(({ id }) => id % 2)
  expect(await checkLarge(records, check)).toEqual(check(records))
})
