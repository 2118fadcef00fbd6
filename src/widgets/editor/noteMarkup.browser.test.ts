/*
 * Reads stored mark-up into the editor's document and writes it back, using a schema built from
 * the note formats, so no editor has to be opened. It needs a browser because the reading goes
 * through the DOM. The last two tables check string repairs made on the mark-up itself.
 */
import { getSchema } from '@tiptap/core'
import { expect, test } from 'vitest'
import { caseMention, medicineMention, mentionsIn } from '@/domain/mentions.ts'
import { appendMentionHTML, healListTailDebris } from './caseNote.ts'
import { noteFormats, readNote, writeNote } from './noteDocument.ts'

const schema = getSchema(noteFormats)
/**
 * Only the inner span is closed here, so the parser puts whatever follows into the mention, up to
 * the end of the paragraph. The contenteditable attribute marks the part that is the name.
 */
const before =
  '<span class="mention" data-id="3" data-value="感冒" data-denotation-char="#"><span contenteditable="false">#感冒</span>'
const rewrite = (html: string) => writeNote(readNote(html, schema))
const calcium = medicineMention(12, '钙片 <D3> "大"')

// Reading and writing again must change nothing here, or a note would drift each time it is opened
// and stored.
test.each([
  `<p>早上 <strong>饭后</strong> ${calcium} 头晕</p><p><br></p><p>下午好了<br>晚上也好</p>`,
  `<ol><li>一</li><li>${caseMention(3, '感冒')} 二<ul><li><strong>三</strong></li></ul></li></ol><p>完</p>`,
  '<ol start="3"><li>三</li></ol>',
  '<p>38&nbsp;度</p>'.replace('&nbsp;', '\u00A0'),
])('a note is written as it was read: %s', (html) => expect(rewrite(html)).toBe(html))

// Here the written form differs on purpose. Of two blanks the first becomes a no-break space, and
// a note of blanks and empty items is written as an empty string.
test.each([
  ['<p>停药<br></p>', '<p>停药</p>'],
  ['<ul><li><p>一</p></li></ul>', '<ul><li>一</li></ul>'],
  ['没有标记 & 符号', '<p>没有标记 &amp; 符号</p>'],
  ['<h1 style="color: red">大<a href="https://a.example">字</a></h1>', '<p>大字</p>'],
  // Values side by side must not grow into one number.
  [
    '<table><tr><td>早</td><td><p>138</p></td><td>86</td></tr><tr><td>晚</td></tr></table>',
    '<p>早 138 86</p><p>晚</p>',
  ],
  // Words typed into a mention, or behind one that was never closed.
  [`<p>\uFEFF${before}流涕三天 ${calcium}</span></p>`, `<p>${caseMention(3, '感冒')}流涕三天 ${calcium}</p>`],
  [`<p>${before} 又发烧了</p><p>好了</p>`, `<p>${caseMention(3, '感冒')} 又发烧了</p><p>好了</p>`],
  ['<p>看<img src="x" onerror="alert(1)"><script>alert(1)</script></p>', '<p>看</p>'],
  ['<p><span class="mention" data-id="1" data-value="x" data-denotation-char="!">!x</span></p>', '<p>!x</p>'],
  ['<p>两  格</p>', '<p>两\u00A0 格</p>'],
  ['<p> </p><ul><li></li></ul>', ''],
  ['', ''],
])('%s becomes %s', (html, written) => expect(rewrite(html)).toBe(written))

test('a mention keeps its name, whatever that is made of', () => {
  expect(mentionsIn(rewrite(`<p>${calcium}</p>`))).toEqual([{ id: '12', name: '钙片 <D3> "大"', denotationChar: '@' }])
})

// Debris goes at the tail of a list only: the first item keeps its "/ol>", the last one loses it.
test.each([
  ['没有标记 /ul>', '没有标记 /ul>'],
  ['<ul><li>一</li>/ul></ul>', '<ul><li>一</li></ul>'],
  ['<ol><li>一 /ol></li><li>二<b>三</b> /ol> </li>&lt;</ol>', '<ol><li>一 /ol&gt;</li><li>二<b>三</b></li></ol>'],
  ['<p>/ul></p>', '<p>/ul&gt;</p>'],
])('%s loses the ends of torn tags: %s', (html, healed) => expect(healListTailDebris(html)).toBe(healed))

// The mention joins the last paragraph or last list item; after an empty list, a heading or bare
// text it is put behind.
test.each([
  ['', '#'],
  ['<p>一</p><p>二</p>', '<p>一</p><p>二#</p>'],
  ['<p>一</p><ul><li>二</li><li>三</li></ul>', '<p>一</p><ul><li>二</li><li>三#</li></ul>'],
  ['<p>一</p><ul></ul>', '<p>一</p><ul></ul>#'],
  ['<p>一</p><h2>二</h2>', '<p>一</p><h2>二</h2>#'],
  ['一', '一#'],
])('%s with a mention added is %s', (html, added) => expect(appendMentionHTML(html, '#')).toBe(added))
