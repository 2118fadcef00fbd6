/*
 * Drives the random notes screen in a browser, against a backend whose next answer the helpers can
 * fail or hold back. Each test signs in, stores its notes by `$post` and opens the screen last, so
 * that the first reading finds them. What the page renders and what the backend holds are read by
 * separate helpers, so a note that left the view can be told from one that was deleted.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const shown = () =>
  [...document.querySelectorAll('.random-notes .note-text')].map(({ textContent }) => textContent!.trim())
const shows = (texts: string[]) => vi.waitFor(() => expect(shown()).toEqual(texts))
/**
 * Strips the tags of the stored HTML and sorts, so the expectation doesn't depend on the order in
 * which the backend answers.
 */
const stored = async () => (await $get('/case/noteList')).data!.map(({ note }) => note.replace(/<[^>]+>/g, '')).sort()

/** Holds a finger on a note until several can be chosen. */
async function hold(text: string): Promise<void> {
  const target = page.getByText(text).element()
  const touch = new Touch({ identifier: 1, target, clientX: 50, clientY: 50 })
  // A lifted finger is no longer among `touches`, but `changedTouches` still names it.
  const at = (touches: Touch[]) => ({ bubbles: true, cancelable: true, touches, changedTouches: [touch] })
  target.dispatchEvent(new TouchEvent('touchstart', at([touch])))
  // The finger stays down until the button shows; the press has to last long enough to count as a
  // hold.
  await expect.element(button('全选')).toBeVisible()
  target.dispatchEvent(new TouchEvent('touchend', at([])))
}

test('only notes in sight are deleted, and only once the backend has agreed', async () => {
  await signInRegistered()
  // Two of the months share the number 3, so the headings come out right only if the year takes
  // part in the grouping.
  const notes = { 头痛: '2026-03-05', 头晕: '2026-03-04', 咳嗽: '2025-03-31' }
  for (const [note, day] of Object.entries(notes))
    await $post('/case/addNote', { note: `<p>${note}</p>`, photo: '', recordTime: `${day} 08:00:00` })
  // Set before the screen opens, so that its first reading fails and the retry gets a real answer.
  await failNext('/case/noteFilterList', { code: 1005 })
  await openScreen('/randomNotes')
  await message('随记没有加载出来')
  await button('重试').click()
  await shows(['头痛', '头晕', '咳嗽'])
  expect([...document.querySelectorAll('.random-notes h2')].map(({ textContent }) => textContent)).toEqual([
    '2026年3月',
    '2025年3月',
  ])

  await hold('咳嗽')
  await button('全选').click()
  // The old list stays in view until `answer()` is called, which leaves time to tap a note that is
  // about to go.
  const answer = await holdNext('/case/noteFilterList')
  await page.getByRole('searchbox').fill('头')
  // Chosen while the shorter list is on its way.
  await vi.waitFor(() => expect(page.getByRole('checkbox', { checked: true }).elements()).toEqual([]))
  // Chosen, then filtered out of sight: 咳嗽 must not be deleted along with 头晕 further down.
  await page.getByText('咳嗽').click()
  await answer()
  await shows(['头痛', '头晕'])
  await page.getByText('头晕').click()
  // A refused deletion leaves both notes in view and 头晕 chosen; the next attempt deletes it
  // without another tap.
  await failNext('/case/deleteNote', { code: 401, msg: '稍后再试' })
  await button('删除').click()
  await button('确认').click()
  await message('稍后再试')
  await shows(['头痛', '头晕'])
  // Here the backend deletes but its answer is lost, and the screen must still find out that the
  // note is gone.
  await failNext('/case/deleteNote', { lost: true, done: true })
  await button('删除').click()
  await button('确认').click()
  await shows(['头痛'])
  expect(await stored()).toEqual(['咳嗽', '头痛'])
})

test('a filter counts once it is confirmed, and shows the notes of one case', async () => {
  await signInRegistered({ family: ['cases'] })
  await $post('/case/addNote', { note: '<p>咳嗽</p>', photo: '', recordTime: '2025-03-31 08:00:00' })
  await openScreen('/randomNotes')
  await vi.waitFor(() => expect(shown()).toContain('咳嗽'))
  // The baseline is read from the page, so the test needn't know which notes the account starts
  // with.
  const all = shown()
  await button('筛选').click()
  await page.getByRole('radio', { name: '高血压随访' }).click()
  await button('重置').click()
  // A radio that was picked and then reset, without 确定, must leave the list as it was.
  expect(shown()).toEqual(all)
  await button('筛选').click()
  await page.getByRole('radio', { name: '高血压随访' }).click()
  await button('确定').click()
  // 咳嗽 was stored without a case, so it is the one that drops out.
  await shows(all.filter((text) => text !== '咳嗽'))
})
