/*
 * Checks the stored form of passwords by round trip, by length and against Node's own AES.
 */
import { createDecipheriv } from 'node:crypto'
import { expect, it } from 'vitest'
import { settings } from '@/settings.ts'
import { decipher, encipher } from './passwordCipher.ts'

// Zero filling adds no block to a full one: 16 bytes give 24 characters, 17 grow to 32 and give
// 44.
it.each([
  ['', 0],
  ['1234567890abcdef', 24],
  ['1234567890abcdefg', 44],
  ['密码密码密码密码密码密码密码密码密码', 88],
])('"%s" comes back from %i characters', (text, length) => {
  const kept = encipher(text)
  expect(kept).toHaveLength(length)
  expect(decipher(kept)).toBe(text)
})

it('is the AES-CBC that other versions of the app read', () => {
  const other = createDecipheriv('aes-128-cbc', settings.passwordKey, settings.passwordIv).setAutoPadding(false)
  const plain = Buffer.concat([other.update(encipher('Ab12345!'), 'base64'), other.final()])
  expect(plain.toString()).toBe('Ab12345!'.padEnd(16, '\0'))
})

// The first fails in Base64; the others decode to 9 and 15 bytes, no whole block.
it.each(['not Base64!', btoa('too short'), encipher('x').slice(0, -4)])('refuses %s', (text) =>
  expect(() => decipher(text)).toThrow(),
)
