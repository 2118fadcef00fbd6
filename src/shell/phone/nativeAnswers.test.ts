import { expect, test } from 'vitest'
import { isBridgeRemindPayload, normalizeLocalRemindList, readCreationAnswer } from './nativeAnswers.ts'

test.each([
  [true, ['error', ' noPermission ', ' [1] ', '{}', '[\n]', [], {}]],
  [false, [undefined, null, false, true, 0, '', 'ok', 'errors']],
])('whether a call has returned its answer: %s', (isAnswer, values) => {
  for (const value of values) expect(isBridgeRemindPayload(value), JSON.stringify(value)).toBe(isAnswer)
})

test.each<[unknown, unknown]>([
  ['[{"reminderId":7}]', [{ reminderId: 7 }]],
  [[{ localhostId: 'a' }], [{ localhostId: 'a' }]],
  [{ reminderId: 7 }, [{ reminderId: 7 }]],
  ['noPermission', 'noPermission'],
  ['"noPermission"', 'noPermission'],
  [[{ error: '没有权限' }], 'noPermission'],
  [[], 'error'],
  ['[{"reminderId":', 'error'],
  [undefined, 'error'],
])('%j says what was created: %j', (value, answer) => expect(readCreationAnswer(value)).toEqual(answer))

test.each<[unknown, number]>([
  ['[{"id":1},{"id":2}]', 2],
  [{ notifications: [{ id: 1 }] }, 1],
  ['{"notifications":[]}', 0],
  ['error', 0],
  [false, 0],
  [undefined, 0],
  [{ id: 1 }, 0],
])('%j lists %i local reminders', (value, count) => expect(normalizeLocalRemindList(value)).toHaveLength(count))
