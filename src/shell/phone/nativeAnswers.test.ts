/*
 * Checks with tables of raw values how shell answers are read, whether they come as objects, JSON
 * text or plain words.
 */
import { expect, test } from 'vitest'
import { isBridgeRemindPayload, normalizeLocalRemindList, readCreationAnswer } from './nativeAnswers.ts'

// "errors" fails because the pattern must match the whole text; "[\n]" passes because its dot also
// matches line breaks.
test.each([
  [true, ['error', ' noPermission ', ' [1] ', '{}', '[\n]', [], {}]],
  [false, [undefined, null, false, true, 0, '', 'ok', 'errors']],
])('whether a call has returned its answer: %s', (isAnswer, values) => {
  for (const value of values) expect(isBridgeRemindPayload(value), JSON.stringify(value)).toBe(isAnswer)
})

// An empty list or cut-off JSON counts as "error": nothing usable was created.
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

// `reminderId` wins over `id`, and -1 or no id drops the entry. Null means no list, [] an empty
// one.
test.each<[unknown, unknown[] | null]>([
  ['[{"id":1},{"id":-1},{"id":"2"},{}]', [{ id: '1' }, { id: '2' }]],
  [{ notifications: [{ id: 3, reminderId: 1 }] }, [{ id: '1' }]],
  ['{"notifications":[]}', []],
  ['error', null],
  [false, null],
  [undefined, null],
  [{ id: 1 }, null],
])('%j lists these local reminders: %j', (value, list) => expect(normalizeLocalRemindList(value)).toEqual(list))
