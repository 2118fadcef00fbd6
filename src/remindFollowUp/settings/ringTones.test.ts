/*
 * Checks how raw durations and lists of tones become what the screen offers.
 */
import { expect, test } from 'vitest'
import { formatDuration, readTones } from './ringTones.ts'

// 1000 still counts as seconds, 1001 as milliseconds.
test.each([
  [95, '1分35秒'],
  [30_000, '30秒'],
  [1000, '16分40秒'],
  [1001, '1秒'],
  ['', ''],
  ['x', ''],
])('%j lasts "%s"', (duration, text) => expect(formatDuration(duration)).toBe(text))

// The saved id comes from the first entry, even though that one is itself left out as somebody
// else's.
test('tones of other people and without a number are not offered, in either form of the answer', () => {
  const list = [{ createBy: '7', id: 3, checkAudioId: 9 }, { id: 9, duration: 3 }, { name: '甲' }, null]
  const read = { tones: [{ id: 9, name: '未命名', url: '', durationText: '3秒' }], savedId: 9 }
  expect(readTones(list)).toEqual(read)
  expect(readTones({ code: 200, data: list })).toEqual(read)
  expect(readTones({ data: null })).toEqual({ tones: [], savedId: 0 })
})
