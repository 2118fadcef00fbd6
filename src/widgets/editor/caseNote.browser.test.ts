/*
 * Mounts the case note editor in a browser, taps and types as a user would, and compares the HTML
 * handed to `onOkEdit` with the text still held by the editor. What ties a record to its case is
 * the mention `own`, so the tests follow when it is added, demanded, taken out or put back. The
 * fixtures share the ids 3 and 12, from which the expected mentions are built, and controls are
 * found by role and visible name.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, test, vi } from 'vitest'
import { caseMention, medicineMention } from '@/domain/mentions.ts'
import { signInVisitor } from '../../../tests/setup/account.ts'
import { openOnScreen } from '../../../tests/setup/onScreen.ts'
import CaseNoteEditor from './CaseNoteEditor.vue'
import type { CaseNoteResult, NoteEditor } from './noteEditor.ts'

const caseDetail = { id: 12, caseName: '高血压' }
const remindList = [{ id: 3, medicineName: '钙片' }]
const own = caseMention(12, '高血压')

const textbox = () => page.getByRole('textbox')
const button = (name: string) => page.getByRole('button', { name, exact: true })
const written = () => textbox().element().textContent
const tags = () => page.getByRole('list', { name: '提及' })

/**
 * The props of a test are spread last, so they win over the defaults, even with null. Some tests
 * type without tapping the text first and so rely on the editor taking the focus.
 */
async function open(props: InstanceType<typeof CaseNoteEditor>['$props']) {
  const onOkEdit = vi.fn((_record: CaseNoteResult) => {})
  const editor = await openOnScreen<NoteEditor>(CaseNoteEditor, { visible: true, remindList, onOkEdit, ...props })
  await expect.element(textbox()).toBeVisible()
  return { onOkEdit, editor }
}

beforeEach(() => signInVisitor())

test('a new record of a case belongs to it; "#" is a character like any other', async () => {
  const { onOkEdit, editor } = await open({ caseId: 12, caseDetail, isSelect: true })
  await button('项目列表').click()
  await userEvent.keyboard('头晕#@')
  await button('@钙片').click()
  await button('完成').click()
  const content = `<ul><li>头晕#${medicineMention(3, '钙片')} `
  // The blank behind the medicine comes from choosing it in the list. The case mention follows
  // inside the same list item, but `ids` holds the reminder alone.
  expect(onOkEdit.mock.lastCall?.[0]).toMatchObject({
    content: `${content}${own}</li></ul>`,
    ids: [{ id: '3', denotationChar: '@' }],
    recordPhoto: '',
  })
  // The case mention is added only to what is handed over; the text being edited does not gain it.
  expect(editor.value?.content).toBe(`${content}</li></ul>`)
})

test('a new note about a reminder belongs to it, and says so', async () => {
  const { onOkEdit } = await open({ reminderId: '3', isSelect: true })
  await userEvent.keyboard('头晕')
  await expect.element(tags()).toHaveTextContent('@钙片')
  await button('完成').click()
  expect(onOkEdit.mock.lastCall?.[0].content).toBe(`<p>头晕${medicineMention(3, '钙片')}</p>`)
})

// Differs from the first test in the missing `isSelect`: nothing is handed over, and the editor
// stays open with its button.
test('without a choice of its own the record needs a mention', async () => {
  const { onOkEdit } = await open({ caseId: 12, caseDetail })
  await userEvent.keyboard('头晕')
  await button('完成').click()
  await expect.element(page.getByText('请@用药提醒')).toBeVisible()
  await expect.element(button('完成')).toBeVisible()
  expect(onOkEdit).not.toHaveBeenCalled()
})

// The number 12 stands in the text, in another id and in a reminder's: none of them is the case.
const filed = `<p>12点 ${caseMention(120, '感冒')} ${medicineMention(12, '钙片')} 头晕${own}</p>`
const edited = { caseId: 12, caseDetail, caseRecordId: 5, recordNoteId: 6, isSelect: true, caseContent: filed }
const question = () => page.getByText('删除当前#诊籍，该条数据将不再关联，可前往随记本查看')

test('a record that leaves its case asks first; turning back restores the link and keeps the text', async () => {
  const { onOkEdit, editor } = await open(edited)
  await expect.element(tags()).toHaveTextContent('#感冒@钙片')
  // The case mention stands last in the text, so one Backspace at the end removes it whole.
  await userEvent.keyboard('{Backspace}')
  await button('完成').click()
  await expect.element(question()).toBeVisible()
  await button('取消').click()
  await vi.waitFor(() => expect(editor.value?.content).toBe(filed))

  // A click puts the caret wherever it lands, so Control+End has to follow before anything is
  // typed.
  const writeAtEnd = async (keys: string) => {
    await textbox().click()
    await userEvent.keyboard(`{Control>}{End}{/Control}${keys}`)
  }
  await writeAtEnd('{Backspace}了')
  await button('完成').click()
  await button('取消').click()
  // The link returns behind the new text: what ended in `头晕` plus the mention now ends in `头晕了`
  // plus the mention.
  await vi.waitFor(() => expect(editor.value?.content).toBe(filed.replace(own, `了${own}`)))
  expect(onOkEdit).not.toHaveBeenCalled()

  // The restored mention is last again, so this removes it and leaves `了`; confirming then hands
  // over the text without the link.
  await writeAtEnd('{Backspace}')
  await button('完成').click()
  await button('确认').click()
  await vi.waitFor(() => expect(onOkEdit.mock.lastCall?.[0].content).toBe(filed.replace(own, '了')))
})

test('a record opens whatever the backend left out of it', async () => {
  const { onOkEdit } = await open({
    remindList: null,
    caseContent: null,
    recordImg: null,
    recordTime: null,
    isSelect: true,
  })
  await userEvent.keyboard('头晕@')
  await button('完成').click()
  expect(onOkEdit.mock.lastCall?.[0]).toMatchObject({ content: '<p>头晕@</p>', recordPhoto: '' })
})

test('a record opened to be read is written from the first tap on, at its end', async () => {
  await open({ ...edited, caseContent: '<p>头晕</p><ul><li>药</li>/ul></ul>', viewFirst: true })
  await expect.element(textbox()).toHaveAttribute('contenteditable', 'false')
  await textbox().click({ position: { x: 20, y: 20 } })
  await userEvent.keyboard('好')
  // The stray `/ul>` is gone from the list, and `好` stands at the very end although the tap landed
  // near the top left corner.
  expect(written()).toBe('头晕药好')
})
