/*
 * Checks, through real requests to a new backend per test, that the copies of a note in cases and
 * reminders follow its text. The notes mention cases and reminders by markup from caseMention and
 * medicineMention, and the tests then read the record lists to see what was filed. Notebook and
 * record lists are checked separately, because a record can go while its note stays. The last
 * table tests polish directly, without requests.
 */
import { beforeEach, expect, test } from 'vitest'
import { caseMention, medicineMention } from '../../src/domain/mentions.ts'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { polish } from './polish.ts'
import { createBackend } from './server.ts'

let user: Client
let stranger: Client
let caseId: number

beforeEach(async () => {
  // Both visitors join the same backend, so the stranger can name a case id that really exists
  // there. A new backend each time keeps list lengths independent of other tests.
  const backend = createBackend()
  ;[user, stranger] = [await newVisitor(backend), await newVisitor(backend)]
  caseId = (await user.post('/case/addCase', { caseName: '感冒' })).id
})

const records = async (id = caseId) => (await user.get('/case/record/list', { id, pageNum: 1, pageSize: 10 })).data

test('a note is filed under what it mentions, follows its changes, and leaves when the mention goes', async () => {
  const other = (await user.post('/case/addCase', { caseName: '发烧' })).id
  // The time goes in without leading zeros and must come back with them, since the record list
  // sorts and filters times as text.
  const text = { photo: 'a.png,', recordTime: '2026-3-5 9:07:03' }
  const { id } = await user.post('/case/addNote', { ...text, note: `<p>流涕${caseMention(caseId, '感冒')}</p>` })
  const [first] = await records()
  expect(first).toMatchObject({ noteId: id, recordPhoto: 'a.png,', recordTime: '2026-03-05 09:07:03' })

  const both = `<p>咳嗽${caseMention(other, '发烧')}${caseMention(caseId, '感冒')}</p>`
  await user.post('/case/updateNote', { ...text, id, note: both })
  // Equal to the first record but for the text: refiling changes the row in place, so its id and
  // creation time survive.
  expect(await records()).toEqual([{ ...first, caseContent: both }])
  expect(await records(other)).toHaveLength(1)

  await user.post('/case/updateNote', { ...text, id, note: `<p>好了${caseMention(other, '发烧')}</p>` })
  expect(await records()).toEqual([])
  expect(await user.get('/case/noteList')).toHaveLength(1)

  await user.post('/case/deleteNote', [{ id }])
  expect(await records(other)).toEqual([])
})

test('a record deleted from a case stays away when its note changes, until the case is mentioned anew', async () => {
  const note = `<p>流涕${caseMention(caseId, '感冒')}</p>`
  const text = { photo: '', recordTime: '2026-03-05 09:07:03' }
  const { id } = await user.post('/case/addNote', { ...text, note })
  // This leaves a mark for the pair of note and case, which the next update must respect although
  // the mention is still there.
  await user.post('/case/deleteCaseRe', undefined, { id: (await records())[0]!.id })
  await user.post('/case/updateNote', { ...text, id, note: note.replace('流涕', '好转') })
  expect(await records()).toEqual([])
  expect(await user.get('/case/noteList')).toMatchObject([{ id }])

  // Saving once without the mention clears that mark. Only then does the same text, saved again,
  // file a new record.
  await user.post('/case/updateNote', { ...text, id, note: '<p>好转</p>' })
  await user.post('/case/updateNote', { ...text, id, note })
  expect(await records()).toMatchObject([{ noteId: id }])
})

test('a note that mentions a reminder appears among its records', async () => {
  const [{ id: takeUser } = { id: 0 }] = await user.get('/remind/takeUserList')
  const remind = await user.post('/remind/addRemind', { medicineName: '叶酸片', takeTime: '08:00', takeUser })
  const text = { note: `<p>${medicineMention(remind.id, '叶酸片')}</p>`, photo: '', recordTime: '2026-03-05 09:07:03' }
  const { id } = await user.post('/case/addNote', text)
  const recordsOfIt = async () =>
    (await user.post('/remindFeedback/getRemindDetails', { remindId: remind.id })).remindFeedbackList
  expect(await recordsOfIt()).toMatchObject([{ recordStatus: '1', noteId: id }])

  // Deleted there, it stays in the notebook, and away from the reminder.
  await user.post('/remindFeedback/deleteRemindFeedback', { id: (await recordsOfIt())![0]!.id })
  // The text still mentions the reminder, so only the mark left by the deletion keeps the record
  // from returning.
  await user.post('/case/updateNote', { ...text, id })
  expect(await recordsOfIt()).toEqual([])
  expect(await user.get('/case/noteList')).toHaveLength(1)
})

test('a note that names a case of somebody else stays out of it', async () => {
  // Filing looks through the cases of the note's author, and this one is not among the stranger's.
  await stranger.post('/case/addNote', { note: `<p>${caseMention(caseId, '感冒')}</p>`, photo: '', recordTime: '' })
  expect(await records()).toEqual([])
  await expect(stranger.get('/case/caseDetail', { id: caseId })).rejects.toThrow('1004')
})

test.each([
  ['<p>头有点晕</p><p><br></p>', '<p>今天 09:30，头有点晕。</p>'],
  [
    `<ul><li><p>吃了${medicineMention(1, '钙')}</p></li></ul>`,
    `<ul><li><p>今天 09:30，吃了${medicineMention(1, '钙')}。</p></li></ul>`,
  ],
  ['<p>早上好些了！</p>', ''],
  ['<p> </p>', ''],
])('polishing %s', (note, expected) => {
  // The time is passed in, so the expected text does not depend on the clock.
  expect(polish(note, '09:30')).toBe(expected)
})
