/*
 * Drives the free note editor in a browser and checks the note, photos and record time it hands
 * over on saving. `open` mounts it and gives back a function that saves and returns the latest
 * result; the sheet stays open afterwards, so a test can go on writing and save again. Backend
 * replies are set for a single path just before the tap that needs them. Mentions, pasted or
 * foreign HTML, polishing and pictures are each followed from input to the stored string.
 */
import { cdp, page, userEvent } from 'vitest/browser'
import { beforeEach, expect, test, vi } from 'vitest'
import type { NoteForm } from '@/contract/case.ts'
import { medicineMention, mentionsIn } from '@/domain/mentions.ts'
import { imageCache } from '@/widgets/storage/imageCache.ts'
import { answerNext, failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { openOnScreen } from '../../../tests/setup/onScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import FreeNoteEditor from './FreeNoteEditor.vue'

/**
 * Ids follow the position, from 1: `钙片` is 3 and `阿莫西林` is 4, which the expected mentions below
 * rely on. The nickname `本人` is not shown in the list, while `妈妈` appears behind her case.
 */
const remindList = ['阿司匹林', '二甲双胍', '钙片', '阿莫西林', '维生素D', '布洛芬'].map((medicineName, at) => ({
  id: at + 1,
  medicineName,
  nickName: '本人',
}))
const caseList = [{ id: 40, caseName: '高血压', nickName: '妈妈' }]

const textbox = () => page.getByRole('textbox')
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Reads the list as it is at this moment, in document order, without waiting for it to change.
 */
const offered = () =>
  page
    .getByRole('group')
    .getByRole('button')
    .elements()
    .map((entry) => entry.textContent?.trim())
const tags = () => page.getByRole('list', { name: '提及' }).getByRole('listitem')

/**
 * The returned function waits until the button carries its name again before it takes the last
 * saved note. A test that passes its own `onOkNote` replaces the one that fills `saved`, so it
 * must look at its own mock instead.
 */
async function open(props: Partial<InstanceType<typeof FreeNoteEditor>['$props']> = {}) {
  const saved: NoteForm[] = []
  const onOkNote = (note: NoteForm) => void saved.push(note)
  await openOnScreen(FreeNoteEditor, {
    visible: true,
    placeholder: '今天感觉怎么样？',
    remindList,
    caseList,
    onOkNote,
    ...props,
  })
  await expect.element(textbox()).toHaveFocus()
  return async () => {
    await button('完成').click()
    await expect.element(button('完成')).toBeVisible()
    return saved.at(-1)!
  }
}

beforeEach(() => signInVisitor())

test('mentions take the place of what was typed for them, and a tag removes its own', async () => {
  const save = await open()
  await userEvent.keyboard('早上@')
  // Two rows, filled column by column.
  expect(offered()).toEqual(['@阿司匹林', '@钙片', '@维生素D', '@二甲双胍', '@阿莫西林', '@布洛芬'])
  await userEvent.keyboard('阿')
  expect(offered()).toEqual(['@阿司匹林', '@阿莫西林'])
  // Letters search nothing; the list stays until a blank ends the word.
  await userEvent.keyboard('s')
  expect(offered()).toHaveLength(2)
  await button('@阿莫西林').click()
  await userEvent.keyboard('晚上')
  await button('提及诊籍').click()
  await button('#高血压(妈妈)').click()
  await userEvent.keyboard('和@阿莫')
  await button('@阿莫西林').click()
  await expect.element(tags()).toHaveLength(3)
  await userEvent.keyboard('完@钙 ')
  expect(page.getByRole('group').query()).toBeNull()

  // Two tags carry this name; the second belongs to the mention behind `和`, and the one behind
  // `早上` must stay.
  await button('移除@阿莫西林').nth(1).click()
  const { note } = await save()
  expect(mentionsIn(note).map(({ id, name }) => id + name)).toEqual(['4阿莫西林', '40高血压(妈妈)'])
  expect(note.replace(/<span class="mention".*?<\/span><\/span>/g, '*')).toBe('<p>早上* 晚上* 和 完@钙 </p>')
  expect(note).toContain(medicineMention(4, '阿莫西林'))
})

test('the list follows a Chinese input method', async () => {
  const save = await open()
  // Sets text that the input method has not committed yet, with the caret at its end; each call
  // replaces the text of the one before.
  const compose = (text: string) =>
    cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  await userEvent.keyboard('@')
  for (const text of ['a', 'a s', 'a si']) await compose(text)
  expect(offered()).toHaveLength(6)
  // Commits the character in place of the letters `a si`. Only now is the list narrowed, from six
  // entries to two.
  await cdp().send('Input.insertText', { text: '阿' })
  await vi.waitFor(() => expect(offered()).toEqual(['@阿司匹林', '@阿莫西林']))

  // Chosen in the middle of a word that is not finished.
  await compose('mo xi')
  await button('@阿莫西林').click()
  await userEvent.keyboard('好')
  expect((await save()).note).toBe(`<p>${medicineMention(4, '阿莫西林')} 好</p>`)
})

test.each(['', `<p>${medicineMention(3, '钙片')}头晕</p>`])(
  'opened for a reminder with "%s", the note mentions it once',
  async (caseContent) => {
    await open({ reminderId: '3', caseContent })
    // A note that already mentions reminder 3 gets no second mention; a new one begins with it,
    // and a blank behind it to write on from.
    expect(textbox().element().textContent).toBe(caseContent ? '@钙片头晕' : '@钙片 ')
    await expect.element(tags()).toHaveLength(1)
  },
)

test('what others wrote comes without its scripts and pictures', async () => {
  const save = await open({
    caseContent: '<p>头晕<img src="x" onerror="window.isHarmed = true"></p>',
    recordTime: '2024-3-5 9:07:00',
  })
  // The picture is dropped, the text stays, and the record time comes back exactly as it was
  // given, without added zeros.
  expect(await save()).toEqual({ note: '<p>头晕</p>', photo: '', recordTime: '2024-3-5 9:07:00' })
  // The picture's source cannot be loaded, so its handler would have set this property had it been
  // put into the page as it came.
  expect(window).not.toHaveProperty('isHarmed')
})

test('a table from another application keeps its values apart', async () => {
  const save = await open()
  const clipboardData = new DataTransfer()
  clipboardData.setData('text/html', '<table><tr><td>6:30</td><td>138</td><td>86</td></tr></table>')
  textbox()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  // Each cell ends in a blank; without it the values would run together as `6:3013886`.
  expect((await save()).note).toBe('<p>6:30 138 86</p>')
})

test('a refused save leaves the text and the button', async () => {
  let refuse = () => {}
  // Each call stores its own resolver in `refuse`. The promise resolves, it does not reject: a
  // save counts as refused here because the sheet is still visible afterwards.
  const onOkNote = vi.fn(() => new Promise<void>((resolve) => (refuse = resolve)))
  await open({ onOkNote })
  await userEvent.keyboard('头晕')
  await button('完成').click()
  // Found by its position, so the lookup does not depend on what the button shows while it saves.
  const busy = page.getByRole('dialog').getByRole('button').last()
  await expect.element(busy).toHaveAttribute('aria-busy', 'true')
  // Nothing can be added that the save does not know of.
  await expect.element(textbox()).not.toHaveFocus()
  // Asks which element a finger would meet 20 pixels inside the text's corner: during the save it
  // must be something lying over the text.
  const { left, top } = textbox().element().getBoundingClientRect()
  expect(
    textbox()
      .element()
      .contains(document.elementFromPoint(left + 20, top + 20)),
  ).toBe(false)
  // A second tap during the save must not store the note twice; after the refusal the same button
  // calls again.
  await busy.click()
  expect(onOkNote).toHaveBeenCalledOnce()

  refuse()
  await button('完成').click()
  expect(onOkNote).toHaveBeenCalledTimes(2)
  expect(textbox().element().textContent).toBe('头晕')
})

test('a lone "@" goes when the sheet grows; the record time is chosen', async () => {
  const save = await open()
  await button('提及用药提醒').click()
  await button('展开').click()
  expect(textbox().element().textContent).toBe('')
  await button('收起').click()

  await button(/^记录时间/).click()
  await page.getByRole('textbox', { name: '时' }).fill('9')
  await page.getByRole('textbox', { name: '分' }).fill('7')
  await button('确定').click()
  await expect.element(textbox()).toHaveFocus()
  // The date depends on the day of the run, so only its form is checked. Of the chosen time, the
  // minute 7 is padded to `07` and the hour 9 is not.
  expect((await save()).recordTime).toMatch(/^\d{4}-\d{1,2}-\d{1,2} 9:07:00$/)
})

test('a suggestion is shown without harm and taken over on request', async () => {
  const save = await open()
  // Blanks alone are nothing to polish, so the button stays disabled until there is real text.
  await userEvent.keyboard('  ')
  await expect.element(button('润色')).toBeDisabled()
  await userEvent.keyboard('头晕')
  await failNext('/case/polishNote', { code: 1005 })
  await button('润色').click()
  await expect.element(button('润色')).toBeEnabled()
  expect(button('插入下方').query()).toBeNull()

  await answerNext('/case/polishNote', '<p>早上<b>头晕</b><img src="x" onerror="window.isHarmed = true"></p>')
  await button('润色').click()
  await button('插入下方').click()
  await expect.element(button('插入下方')).not.toBeInTheDocument()
  // The suggestion goes below as a paragraph of its own, with `b` turned into `strong` and the
  // picture left out. Of the two typed blanks the first is kept as a non-breaking one.
  expect((await save()).note).toBe('<p>\u00A0 头晕</p><p>早上<strong>头晕</strong></p>')
  expect(window).not.toHaveProperty('isHarmed')

  // This reply is plain text: its `<` must survive as a character, and its line break makes two
  // paragraphs.
  await answerNext('/case/polishNote', '早上 < 头晕\n下午好了')
  await button('润色').click()
  // What was typed since the suggestion was asked for is not in it.
  await userEvent.keyboard('，又吐了')
  await button('替换原文').click()
  // The first paragraph, unchanged since the request, is replaced. The one that grew by `，又吐了` is
  // kept whole below the suggestion.
  expect((await save()).note).toBe('<p>早上 &lt; 头晕</p><p>下午好了</p><p>早上<strong>头晕，又吐了</strong></p>')
})

/**
 * Makes a real PNG by decoding the part of the data URL behind its comma. The name is drawn into
 * it, so files with different names differ in content too.
 */
function drawFile(name: string): File {
  const canvas = Object.assign(document.createElement('canvas'), { width: 40, height: 40 })
  canvas.getContext('2d')!.fillText(name, 5, 20)
  const bytes = Uint8Array.from(atob(canvas.toDataURL().split(',')[1]!), (char) => char.charCodeAt(0))
  return new File([bytes], name, { type: 'image/png' })
}
const choose = (count: number) =>
  userEvent.upload(
    page.getByLabelText('选择图片'),
    Array.from({ length: count }, (_, at) => drawFile(`${at}.png`)),
  )
const photos = () => page.getByRole('button', { name: /^查看图片/ })

test('five photos of one choice are attached; with five there is no more to add', async () => {
  const save = await open()
  await choose(7)
  await expect.element(page.getByText('最多只能上传5张')).toBeVisible()
  await expect.element(photos()).toHaveLength(5)
  await button('添加图片').click()
  await expect.element(page.getByText('最多只能上传五张图片！！')).toBeVisible()

  await button('删除图片1').click()
  const { photo, note } = await save()
  expect(note).toBe('')
  // Each file name is followed by a comma, the last one too: five photos less the deleted one give
  // four such pairs.
  expect(photo).toMatch(/^([^,]+\.png,){4}$/)
  const [first = ''] = photo.split(',')
  // An attached picture can be read back from the cache under the name stored in the note.
  expect(await imageCache.findPictrue(first)).toMatch(/^data:image\/png;base64,/)
})

test('a failed upload attaches nothing and keeps the text; photos of the note stay while they are fetched', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const save = await open({
    caseContent: '<p>头晕</p>',
    recordImg: 'default/a-1700000000000.png,default/b-1700000000001.png,',
  })
  // Saved straight after opening: the names of the stored photos must be handed over whether or
  // not their pictures have arrived.
  expect(await save()).toMatchObject({ photo: 'default/a-1700000000000.png,default/b-1700000000001.png,' })
  await failNext('/tmpSecret/getTmpSecret', { status: 500 })
  await choose(1)
  await expect.element(page.getByText('图片保存失败,可保存数据！')).toBeVisible()
  expect(await save()).toMatchObject({
    note: '<p>头晕</p>',
    photo: 'default/a-1700000000000.png,default/b-1700000000001.png,',
  })
  vi.restoreAllMocks()
})

test('a photo from the phone is waited for before the note is handed over', async () => {
  hostedBy('HOM')
  const save = await open()
  const picture = Object.assign(document.createElement('canvas'), { width: 40, height: 30 }).toDataURL()
  // The phone hands its pictures to this global function, which the type of `window` does not
  // know, hence the cast.
  const { takePhotoResult } = window as unknown as { takePhotoResult: (picture: string) => void }
  takePhotoResult(picture)
  takePhotoResult('https://pictures.example/a.png')
  // Nothing waits between the two pictures and the save, so both names are there only if saving
  // itself waits for them.
  expect((await save()).photo).toMatch(/^([^,]+\.png,){2}$/)
})
