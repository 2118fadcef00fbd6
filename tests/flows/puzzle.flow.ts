/*
 * Runs one puzzle room with two accounts in two pages. The daughter opens the room and reads its
 * code from the screen, the mother finds it by that code and joins. The server is then asked, with
 * the daughter's login, who is in the room.
 */
import { expect, test } from 'vitest'
import type { PuzzleRoom } from '../../src/contract/puzzle.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('a room that one person opens is joined by its code from a second account', async () => {
  const [daughter, mother] = [
    await newLogin({ registered: true, family: ['puzzles'] }),
    await newLogin({ registered: true }),
  ]
  const hers = await openApp({ shell: 'HOM', path: '/puzzleGalleryCreateRoom', stored: daughter })
  await hers.getByRole('textbox', { name: '空间称呼' }).fill('妈妈的康复小队')
  await hers.getByRole('radio').nth(1).tap()
  await hers.getByRole('button', { name: '立即开启协作' }).tap()
  await hers.getByRole('button', { name: '协作', exact: true }).tap()
  // Takes the code without its sign: "#A1B2" gives "A1B2". Without a match the test stops here.
  const code = /#(\w+)/.exec(await hers.getByText('协作中').innerText())![1]!

  const page = await openApp({ shell: 'Android', path: '/puzzleGalleryHome', stored: mother })
  await page.getByRole('button', { name: '开始拼图' }).tap()
  await page.getByRole('button', { name: '发现协作' }).tap()
  await page.getByRole('button', { name: '编号查找' }).tap()
  await page.getByRole('textbox', { name: '空间代码' }).fill(code)
  await page.getByRole('button', { name: '进入房间' }).tap()
  await page.getByRole('heading', { name: '妈妈的康复小队' }).waitFor()
  await page.getByRole('button', { name: '立即加入协作' }).tap()
  // Ties the back button to the screen of the hall, as an exact name alone could fit a button
  // elsewhere in the page.
  const hall = page.getByRole('main').filter({ hasText: '协作大厅' })
  await hall.getByRole('button', { name: '返回', exact: true }).tap()
  await page.getByRole('heading', { name: '妈妈的康复小队', level: 1 }).waitFor()

  const room = await api<PuzzleRoom>(daughter.token!, '/puzzle/room/center')
  // The ids are made text to compare with loginUser. Order counts: who opened the room comes
  // first.
  expect(room.puzzleUserList.map(({ id }) => String(id))).toEqual([daughter.loginUser, mother.loginUser])
})
