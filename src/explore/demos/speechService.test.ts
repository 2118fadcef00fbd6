/*
 * Checks signRequest against the widely published HMAC-SHA1 example digest, written in Base64.
 */
import { expect, test } from 'vitest'
import { signRequest } from './speechService.ts'

test('a request is signed as everybody signs with HMAC-SHA1', () => {
  expect(signRequest('The quick brown fox jumps over the lazy dog', 'key')).toBe('3nybhbi3iqa8ino29wqQcBydtNk=')
})
