/*
 * Checks the record list of a case: reading on while scrolling, deleting, editing, searching and
 * narrowing by time. Each test creates its own case with numbered records, one per day, so the
 * expected order follows from the numbers. Backend failures are set right before the step that is
 * to meet them.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const message = (text: string) => expect.element(page.getByText(text)).toBeVisible()
const shown = () =>
  [...document.querySelectorAll('.case-records .note-text')].map(({ textContent }) => textContent!.trim())
const pad = (number: number) => String(number).padStart(2, '0')
/** The newest first: 第25条 ... */
const texts = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, at) => `第${from - at}条`)

async function openRecords(count: number): Promise<string> {
  await signInRegistered()
  const caseId = String((await $post('/case/addCase', { caseName: '感冒' })).data.data!.id)
  // The number is also the day of March, so the highest is the newest, and `count` can't go beyond
  // 31.
  for (let at = 1; at <= count; at++) {
    await $post('/case/addCaseRecord', {
      caseId,
      caseContent: `<p>第${at}条</p>`,
      recordTime: `2026-03-${pad(at)} 08:00:00`,
      recordPhoto: '',
    })
  }
  await openScreen('/caseRecordList', { caseId })
  return caseId
}

test('all records come as the user scrolls, also after one was deleted, and a change leaves them where they are', async () => {
  const caseId = await openRecords(25)
  const toEnd = async (count: number) => {
    await vi.waitFor(() => {
      // Scrolls again on each try, since a batch that arrives makes the list longer and moves its
      // end.
      document.querySelector('.case-records')!.scrollTo(0, 1e6)
      expect(shown()).toHaveLength(count)
    })
  }
  // Stops with five records unread, so that the deletion falls between two readings.
  await toEnd(20)
  document.querySelector('.case-records')!.scrollTo(0, 0)
  await button('编辑').click()
  const deletion = page.getByRole('listitem').filter({ hasText: '第25条' }).getByRole('button', { name: /删除/ })
  await failNext('/case/deleteCaseRe', { code: 401, msg: '稍后再试' })
  await deletion.click()
  await button('确认').last().click()
  await message('稍后再试')
  await deletion.click()
  await button('确认').last().click()
  await message('记录删除成功')
  // With 第25条 gone, the rest moves up by one: 第5条 is now the 20th. Reading on from the 21st would
  // miss it, which the full comparison below would show.
  await toEnd(24)
  expect(shown()).toEqual(texts(24, 1))

  await page.getByText('第3条', { exact: true }).click()
  await expect.element(page.getByRole('textbox').last()).toHaveTextContent('第3条')
  // End puts the caret behind the text, so the addition is appended.
  await userEvent.keyboard('{End}，好转')
  await button('完成').click()
  await message('记录修改成功')
  // The edited record keeps its place, and the other 23 stay loaded.
  await vi.waitFor(() => expect(shown()).toEqual(texts(24, 1).map((text) => (text === '第3条' ? '第3条，好转' : text))))
  const { caseRecordList } = (await $get('/case/caseDetail', { id: caseId })).data!
  // Exactly one hit: the record was changed, not stored a second time.
  expect(caseRecordList.filter(({ caseContent }) => caseContent.includes('好转'))).toHaveLength(1)
})

test('a search and a range narrow the list, and what could not be read is not told as none', async () => {
  await openRecords(12)
  await message('共 12 条记录')
  const search = page.getByPlaceholder('搜索记录内容…')
  // The spaces around the word must not count in the search.
  await search.fill(' 第12 ')
  await vi.waitFor(() => expect(shown()).toEqual(['第12条']))
  await search.fill('没有的')
  await message('没有找到相关记录')
  // Clearing the search reads the list again, and that reading fails; the message must differ from
  // the one for no hits.
  await failNext('/case/record/list', { code: 1005 })
  await button('清空').click()
  await message('记录没有加载出来')
  await button('重试').click()
  await message('共 12 条记录')
  await page.getByRole('radio', { name: '近1月' }).click()
  await message('没有找到相关记录')
})
