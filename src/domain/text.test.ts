/*
 * Checks that firstOf never splits a joined emoji, flag or keycap, and counts a line break as one
 * sign.
 */
import { expect, test } from 'vitest'
import { firstOf } from './text.ts'

test.each([
  ['王小明', 1, '王'],
  ['🌷妈妈', 1, '🌷'],
  ['👩‍⚕️李医生', 1, '👩‍⚕️'],
  ['👨‍👩‍👧‍👦一家', 2, '👨‍👩‍👧‍👦一'],
  ['🇨🇳🇩🇪家人', 1, '🇨🇳'],
  ['👍🏽好', 1, '👍🏽'],
  ['❤️爸爸', 1, '❤️'],
  ['1️⃣号药', 2, '1️⃣号'],
  ['第一行\n第二行', 4, '第一行\n'],
  ['', 1, ''],
])('%s is cut after whole signs', (text, count, cut) => expect(firstOf(text, count)).toBe(cut))
