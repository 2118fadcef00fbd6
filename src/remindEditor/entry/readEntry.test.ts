/*
 * Checks how a route query becomes an entry, and carries damaged plans on through the form into
 * the body that is saved.
 */
import { expect, test } from 'vitest'
import { fillFromPlan } from '../form/prefill.ts'
import { toRemindBody } from '../form/remindBody.ts'
import { newRemindForm } from '../form/remindForm.ts'
import { readEntry } from './readEntry.ts'

test('a tag adds a reminder from the day on which it is touched', () => {
  // An empty time makes the editor skip setStart, so the form keeps its own first day.
  expect(readEntry({ time: '2026-03-05', nfc: 'addReminder' }).time).toBe('')
  expect(readEntry({ time: '2026-03-05' }).time).toBe('2026-03-05')
})

// '7' parses but is no object, and '{' throws: both give an empty plan. An object as a field
// becomes empty text, while 999 stays a number until the form is filled.
test.each([
  ['no record', '7', ''],
  ['no JSON', '{', ''],
  [
    'fields of another kind',
    '{"medicineName":{"a":1},"remark":[1],"takeTime":{},"dose":null,"unit":false,"remindTime":5}',
    '',
  ],
  ['a number as name', '{"medicineName":999,"repeatWeekFrequency":["一"]}', '999'],
])('a plan that is handed over with %s still gives a form that can be shown and saved', (_, params, medicineName) => {
  const { source } = readEntry({ params })
  const form = newRemindForm('2026-03-05')
  fillFromPlan(form, (source as { plan: object }).plan)
  const body = toRemindBody(form, { toStored: (time) => time, keepsThreshold: false })
  expect(body).toMatchObject({ medicineName, takeTime: '08:15;19:15', remindTime: '2026-03-05' })
})
