/*
 * Drives the note editors as a user would, and checks both the promise that each opening returns
 * and what the backend holds afterwards. A spy on that promise tells a stored note from one that
 * was left. Drafts pass from one opening to the next inside a test, so the order of the steps
 * matters. Held and failing requests create the moments in which a note could be lost or stored
 * twice.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { NoteForm } from '@/contract/case.ts'
import type { NativeCallbacks } from '@/contract/native.ts'
import { medicineMention } from '@/domain/mentions.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import {
  failNext,
  holdNext,
  postAs,
  signInMother,
  signInRegistered,
  signInVisitor,
} from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { writeCaseRecord, writeNote, writeRemindRecord } from './index.ts'

const textbox = page.getByRole('textbox')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const draftQuestion = page.getByText('上次内容未提交，是否继续操作')
/**
 * The click goes near the top left corner, because by default it would land in the middle of the
 * mask.
 */
const mask = () => userEvent.click(document.querySelector('.mask')!, { position: { x: 20, y: 20 } })
const notes = async () => ((await $read('/case/noteList')) ?? []).map(({ note }) => note)

const remindList = [{ id: 3, medicineName: '钙片' }]
/**
 * The promise is not awaited, since it settles only when the note is stored or left. The spy gets
 * the stored note, or undefined.
 */
async function open(more: Partial<Parameters<typeof writeNote>[0]> = {}) {
  const left = vi.fn<(saved?: NoteForm) => void>()
  void writeNote({ place: 'home', remindList, ...more }).then(left)
  return left
}

beforeEach(() => signInVisitor())

test('what is left unsaved is offered at the next opening, whatever it was opened for, and is gone once stored', async () => {
  let left = await open({ reminderId: 3 })
  await expect.element(textbox).toHaveTextContent('@钙片')
  await mask()
  expect(left).toHaveBeenCalledExactlyOnceWith(undefined)
  // Of the mention that it began with, nothing is kept.
  left = await open()
  // An empty text box without a question shows that no draft was kept.
  await expect.element(textbox).toHaveTextContent('')
  await userEvent.keyboard('头晕')
  await mask()

  left = await open({ reminderId: 3 })
  await expect.element(draftQuestion).toBeVisible()
  // Keys go to whatever has the focus, so Escape must wait until the dialog has it.
  await expect.element(page.getByRole('dialog')).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  // Escape answers neither yes nor no: this opening ends with undefined, and the draft is still
  // there for the next one.
  await vi.waitFor(() => expect(left).toHaveBeenCalledExactlyOnceWith(undefined))

  left = await open({ reminderId: 3 })
  await button('继续').click()
  // The draft comes first, and the mention of the reminder is put behind it.
  await expect.element(textbox).toHaveTextContent('头晕@钙片')
  // A refused request must leave the editor open and its promise pending, so that a second tap can
  // store the same text.
  await failNext('/case/addNote', { code: 1005 })
  await button('完成').click()
  await expect.element(button('完成')).toBeVisible()
  expect(left).not.toHaveBeenCalled()
  await button('完成').click()
  // The blank behind the mention is part of what is stored.
  const note = `<p>头晕${medicineMention(3, '钙片')} </p>`
  await vi.waitFor(() => expect(left).toHaveBeenCalledWith(expect.objectContaining({ note })))
  expect(await notes()).toEqual([note])

  // Storing has removed the draft, so this opening starts empty and asks nothing.
  await open()
  await expect.element(textbox).toHaveTextContent('')
  await userEvent.keyboard('咳嗽')
  await mask()
  await open()
  // Declining forgets 咳嗽 for good. The opening after this one shows the text box at once, which it
  // could not do while the question stood.
  await button('不需要').click()
  await expect.element(textbox).toHaveTextContent('')
  await mask()
  await open()
  await expect.element(textbox).toBeVisible()
  await mask()
})

test('Back keeps a new note as a draft and leaves its screen, but not a tab, and an enlarged note closes first', async () => {
  // Continues a draft if there is one. Waiting for the focus keeps the first typed letters from
  // going elsewhere.
  const write = async () => {
    await open()
    if (draftQuestion.query()) await button('继续').click()
    await expect.element(textbox).toHaveFocus()
  }
  await openScreen('/my')
  await write()
  await userEvent.keyboard('头晕')
  await back()
  await expect.element(textbox).not.toBeInTheDocument()
  // On a tab, Back closes the editor and the path stays the same.
  await isAt('/my')

  await $routPush('/setting')
  await write()
  await button('展开').click()
  // With the note enlarged, the first Back closes only the editor; the screen below it stays.
  await back()
  await expect.element(textbox).not.toBeInTheDocument()
  await isAt('/setting')
  await write()
  await expect.element(textbox).toHaveTextContent('头晕')
  await userEvent.keyboard('，咳嗽')
  // At normal size one Back does both: it keeps the longer text as the draft and leaves the
  // screen.
  await back()
  await isAt('/my')
  await write()
  await expect.element(textbox).toHaveTextContent('头晕，咳嗽')
  await mask()
})

test('a note that is left while it is being stored is stored once', async () => {
  const left = await open()
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('头晕')
  // The request has to be held before the tap, so that the note is still being stored when the
  // mask is clicked.
  const release = await holdNext('/case/addNote', { done: true })
  await button('完成').click()
  await mask()
  await expect.element(textbox).not.toBeInTheDocument()
  // This opening gets the hidden editor back instead of a new one, along with its promise. One
  // reply therefore settles both spies, and the list holds one note.
  const again = await open()
  await expect.element(textbox).toHaveTextContent('头晕')
  await release()
  await vi.waitFor(() => expect(again).toHaveBeenCalledOnce())
  expect(left).toHaveBeenCalledOnce()
  expect(await notes()).toEqual(['<p>头晕</p>'])
})

test('a note that is left while its photo is on the way is stored with it', async () => {
  const left = await open()
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('头晕')
  // Without the reply to this request the photo stays on its way, so the tap on the done button
  // has to wait for it.
  const release = await holdNext('/tmpSecret/getTmpSecret')
  ;(window as Partial<NativeCallbacks>).takePhotoResult?.('https://pictures.example/a.png')
  await button('完成').click()
  await mask()
  await expect.element(textbox).not.toBeInTheDocument()
  await release()
  // Picture keys are each followed by a comma, hence the pattern that ends in "png,".
  await vi.waitFor(() =>
    expect(left).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ photo: expect.stringMatching(/png,$/) })),
  )
  expect(await notes()).toEqual(['<p>头晕</p>'])
})

test.each([
  ['new', 1001],
  ['changed', 1001],
  ['changed', 401],
])('a %s note whose login has expired (%i) stands there again after the login, and not over it', async (kind, code) => {
  await signInRegistered()
  await openScreen('/randomNotes')
  await $post('/case/addNote', { note: '<p>头晕</p>', photo: '', recordTime: '2026-03-05 09:07:00' })
  const [note] = (await $read('/case/noteList'))!
  // Only the changed kind is given a note; without one the editor opens for a new text.
  const left = await open({ place: 'notebook', ...(kind === 'changed' && { note }) })
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('好了')
  await failNext(kind === 'new' ? '/case/addNote' : '/case/updateNote', { code })
  if (code === 401) await failNext('/remind/getCurrentUser', { code })
  await button('完成').click()
  await isAt('/login')
  // The editor must be out of the way while the login screen is up, or it would cover it.
  await expect.element(button('完成')).not.toBeInTheDocument()
  await button('关闭').click()
  // Closing the login brings the editor back with its text, and this second tap stores it.
  await button('完成').click()
  await vi.waitFor(() => expect(left).toHaveBeenCalledOnce())
  // The earlier note is still in the list for the new kind, so the check looks for one entry, not
  // the whole list.
  expect(await notes()).toContain(kind === 'new' ? '<p>好了</p>' : '<p>头晕好了</p>')
})

test('changes of a record are not lost without a question, and touch no draft', async () => {
  // This draft is left here to prove at the end that editing a record does not overwrite it.
  await open({ place: 'notebook' })
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('新的')
  await mask()

  await $post('/case/addNote', { note: '<p>头晕</p>', photo: '', recordTime: '2026-03-05 09:07:00' })
  const [note] = (await $read('/case/noteList'))!
  let left = await open({ place: 'notebook', note })
  await expect.element(textbox).toHaveTextContent('头晕')
  // Nothing was changed, so the record closes without a question.
  await mask()
  expect(left).toHaveBeenCalledOnce()

  left = await open({ place: 'notebook', note })
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('好了')
  await mask()
  // Going on with the editing must not settle the promise.
  await button('继续编辑').click()
  expect(left).not.toHaveBeenCalled()
  await button('完成').click()
  await vi.waitFor(() => expect(left).toHaveBeenCalledOnce())
  expect(await notes()).toEqual(['<p>头晕好了</p>'])

  // The draft from the beginning is offered unchanged, though a record was edited and stored in
  // between.
  await open({ place: 'notebook' })
  await button('继续').click()
  await expect.element(textbox).toHaveTextContent('新的')
  await mask()
})

test('a record of a case is filed there, and changed there', async () => {
  const { data: reply } = await $post('/case/addCase', { caseName: '高血压' })
  const id = reply.data!.id
  // The case is read again before each step, so the editor and the checks see what is stored by
  // then.
  const read = async () => (await $read('/case/caseDetail', { id }))!
  void writeCaseRecord(await read())
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('头晕')
  await button('完成').click()
  await expect.element(page.getByText('记录创建成功')).toBeVisible()

  const [record] = (await read()).caseRecordList
  void writeCaseRecord(await read(), record, { viewFirst: true })
  // An editor opened for reading takes no typing until it is tapped.
  await textbox.click()
  await userEvent.keyboard('好了')
  await button('完成').click()
  await expect.element(page.getByText('记录修改成功')).toBeVisible()
  // A new record gets a mention of its case behind the text, so the later words follow that span.
  // The list of one also shows that the record was changed, not added again.
  expect((await read()).caseRecordList).toMatchObject([
    { id: record!.id, caseContent: expect.stringMatching(/^<p>头晕<span.*<\/span>好了<\/p>$/) },
  ])
})

test('records of a reminder: a new one is a note that mentions it, an older one changes by itself', async () => {
  await signInVisitor({ family: true })
  const [remind] = (await $read('/remind/getRemindList1'))!
  const read = async () => {
    const { data: reply } = await $post('/remindFeedback/getRemindDetails', { remindId: remind!.id })
    return reply.data!.remindFeedbackList!.filter(({ recordStatus }) => recordStatus === '1')
  }
  const known = (await read()).length
  // This record is posted directly as feedback, not written as a note, and so stands for the older
  // kind.
  await $post('/remindFeedback/addRemindFeedback', {
    remindId: remind!.id,
    recordStatus: '1',
    effectDesc: '<p>旧的</p>',
  })
  const older = (await read()).find(({ effectDesc }) => effectDesc === '<p>旧的</p>')!
  // Both writings share this spy, which is why the second one waits for two calls.
  const left = vi.fn()
  void writeRemindRecord(remind!, older).then(left)
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('好了')
  await button('完成').click()
  await vi.waitFor(() => expect(left).toHaveBeenCalledWith(expect.objectContaining({ note: '<p>旧的好了</p>' })))

  void writeRemindRecord(remind!).then(left)
  await expect.element(textbox).toHaveFocus()
  await userEvent.keyboard('头晕')
  await button('完成').click()
  await vi.waitFor(() => expect(left).toHaveBeenCalledTimes(2))
  const texts = (await read()).map(({ effectDesc }) => effectDesc)
  // The two are the posted record and the new note; changing the older one adds none.
  expect(texts).toHaveLength(known + 2)
  expect(texts).toContain('<p>旧的好了</p>')
  expect(texts).toContain(`<p>头晕${medicineMention(remind!.id, remind!.medicineName)}</p>`)
})

test('what the author has just written in his record is read before the owner of the case puts his own words there', async () => {
  await signInRegistered({ family: ['reminds', 'cases'] })
  const caseId = (await $read('/case/caseList', { type: 1 }))!.find(({ caseName }) => caseName === '高血压随访')!.id
  const read = async () => (await $read('/case/caseDetail', { id: caseId }))!
  const record = (await read()).caseRecordList.find(({ caseContent }) => caseContent.includes('头晕'))!
  // Signing in as the mother replaces the token, so the owner's is kept first and put back
  // afterwards. The editor then runs as the owner while the author's token serves a single
  // request.
  const owner = localStore.get('token')!
  await signInMother()
  const author = localStore.get('token')!
  localStore.set('token', owner)

  const left = vi.fn<(saved?: NoteForm) => void>()
  void writeCaseRecord(await read(), record).then(left)
  await expect.element(textbox).toHaveTextContent(/头晕/)
  // If the sample text lacked these words, the replacement would change nothing and there would be
  // no newer version to show.
  const note = record.caseContent.replace('头晕比上周少', '今天又头晕了')
  // The change is stored while the owner's editor is already open, so that editor started from the
  // text before it.
  await postAs(author, '/case/updateNote', { id: record.noteId, note, photo: '', recordTime: record.recordTime })
  await userEvent.click(textbox)
  await userEvent.keyboard('{End}，量了两次')
  await button('完成').click()
  await expect.element(page.getByText(/今天又头晕了/)).toBeVisible()
  await button('先不保存').click()
  // Declining to save leaves the author's new words in the record.
  expect((await read()).caseRecordList.find(({ id }) => id === record.id)!.caseContent).toContain('今天又头晕了')
  // He knows it by now.
  await button('完成').click()
  // The second tap goes through without another question, since the newer text has been shown
  // once.
  await vi.waitFor(() =>
    expect(left).toHaveBeenCalledWith(expect.objectContaining({ note: expect.stringContaining('量了两次') })),
  )
})
