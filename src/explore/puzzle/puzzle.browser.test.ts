/*
 * Plays through the puzzle gallery against the test backend: the first visit, the music, the hall
 * of rooms, joining, leaving and making a room. Most of it turns on replies that are refused, lost
 * or late. A reply that is `lost` and `done` has taken effect though the page never hears so,
 * which is why the screen must find out what happened instead of asking twice. Where the screen
 * alone can't prove the outcome, the test reads the room from the backend with $read.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Id } from '@/contract/core.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const roomsIn = async (id: Id) => (await $read('/puzzle/room/detail', { id }))!

test('the first visit makes one space, also when the answer is lost, and Back leaves the gallery', async () => {
  await signInRegistered()
  await openScreen('/puzzleGalleryHome')
  await isAt('/firstChoicePuzzle')
  await page.getByRole('radio').nth(2).click()
  // The room is made but its answer is lost. createRoom covers this case by looking in
  // /puzzle/room/center for a room of the same name, type and picture.
  await failNext('/puzzle/room/add', { lost: true, done: true })
  await button('开始拼图').click()
  await isAt('/puzzleGalleryHome')
  await expect.element(page.getByRole('heading', { name: '我的拼图空间' })).toBeVisible()
  await expect.element(page.getByRole('img', { name: '拼图共9片，已点亮0片' })).toBeVisible()
  await button('疗愈集册').click()
  await expect.element(page.getByText('当前没有疗愈档案~')).toBeVisible()
  // One step back leaves the gallery altogether; neither the album nor the page of the first
  // choice may come up on the way.
  await back()
  await isAt('/remindMeds')
})

test('music begins with the first touch, unless that switches it off, and ends with the page', async () => {
  await signInRegistered()
  await $post('/puzzle/room/add', { name: '自己的', puzzleId: 1, type: 0 })
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue()
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause')
  await openScreen('/puzzleGalleryHome')
  const music = page.getByRole('switch', { name: '背景音乐' })
  // This first touch is the switch itself: firstTouch runs when the music is already off, so
  // `follow` returns before it makes a player. The next click finds it still off.
  await music.click()
  await button('疗愈集册').click()
  expect(play).not.toHaveBeenCalled()
  await music.click()
  // The watcher and firstTouch both hear this click, yet play is called once, as firstTouch does
  // nothing where a player exists.
  await vi.waitFor(() => expect(play).toHaveBeenCalledOnce())
  expect(play.mock.contexts[0]).toMatchObject({ loop: true, volume: 0.15 })
  // From here on only a pause that comes from leaving the page counts.
  pause.mockClear()
  await back()
  await vi.waitFor(() => expect(pause).toHaveBeenCalled())
  vi.restoreAllMocks()
})

test('a room that can not be read shows as that, not as a first visit', async () => {
  await signInRegistered()
  await $post('/puzzle/room/add', { name: '自己的', puzzleId: 1, type: 0 })
  // A refusal has to stay apart from the answer that there is no room, which would lead to the
  // first choice and so to a second room.
  await failNext('/puzzle/room/center', { code: 401, msg: '正在维护' })
  await openScreen('/puzzleGalleryHome')
  await expect.element(page.getByText('正在维护')).toBeVisible()
  await button('重试').click()
  await expect.element(page.getByRole('heading', { name: '自己的' })).toBeVisible()
})

test('a code is found on whatever page its room is, and only a full search says that there is none', async () => {
  await signInRegistered({ family: ['puzzles'] })
  await $post('/puzzle/room/add', { name: '远方的房间', puzzleId: 1, type: 1 })
  // Read before the loop, because the center gives the room that was made last.
  const room = (await $read('/puzzle/room/center'))!
  // Ten rooms fill a page of the hall, so the first room is pushed off page 1 and findRoom has to
  // read on to get it.
  for (let more = 0; more < 10; more++) await $post('/puzzle/room/add', { name: `近处${more}`, puzzleId: 6, type: 1 })
  await openScreen('/puzzleGalleryRoomList')
  await expect.element(page.getByText('近处9')).toBeVisible()
  await button('编号查找').click()
  const code = page.getByRole('textbox', { name: '空间代码' })
  await expect.element(code).toHaveFocus()

  await code.fill('NOROOM')
  // findRoom gives undefined for a page that can't be read and null only after the last one. Just
  // the null may be shown as a room that does not exist.
  await failNext('/puzzle/room/list', { code: 1005 })
  await button('进入房间').click()
  await expect.element(page.getByText('加载失败，请重试')).toBeVisible()
  expect(page.getByText('空间不存在或已关闭').query()).toBeNull()
  await button('进入房间').click()
  await expect.element(page.getByText('空间不存在或已关闭')).toBeVisible()

  await code.fill(room.openId)
  await button('进入房间').click()
  await isAt('/puzzleGalleryRoomDetail')
  await expect.element(page.getByRole('heading', { name: '远方的房间' })).toBeVisible()
  await failNext('/puzzle/room/enter', { lost: true, done: true })
  await button('立即加入协作').click()
  await isAt('/puzzleGalleryRoomList')
})

test('a late page of another category does not get into the list', async () => {
  await signInRegistered({ family: ['puzzles'] })
  await openScreen('/puzzleGalleryRoomList')
  await expect.element(page.getByRole('article').first()).toBeVisible()
  // The answer for 温暖 is kept back until the cards of 希望 are shown, so it arrives last.
  const release = await holdNext('/puzzle/room/list')
  await page.getByRole('tab', { name: '温暖' }).click()
  await page.getByRole('tab', { name: '希望' }).click()
  await expect.element(page.getByRole('article').first()).toBeVisible()
  const shown = () =>
    page
      .getByRole('article')
      .all()
      .map((card) => card.element().textContent)
  const before = shown()
  await release()
  // Nothing signals that an answer was dropped, so the test gives it 300 ms to do harm.
  await new Promise((resolve) => window.setTimeout(resolve, 300))
  expect(shown()).toEqual(before)
})

test('two taps join a room once; whoever leaves it is back in his own space', async () => {
  await signInRegistered({ family: ['puzzles'] })
  await $post('/puzzle/room/add', { name: '自己的', puzzleId: 1, type: 0 })
  await openScreen('/puzzleGalleryRoomList')
  await button(/^查看详情/)
    .last()
    .click()
  await isAt('/puzzleGalleryRoomDetail')
  const join = button('立即加入协作')
  await expect.element(join).toBeEnabled()
  const release = await holdNext('/puzzle/room/enter')
  await join.click()
  // The first request is still held. `force` skips the wait for an enabled button, so the second
  // tap really falls into that time.
  await join.click({ force: true })
  await release()
  await isAt('/puzzleGalleryRoomList')
  const room = (await $read('/puzzle/room/center'))!
  const members = room.puzzleUserList.length

  await $routPush('/puzzleGalleryHome')
  await button('协作').click()
  await button('退出协作').click()
  // A refused exit leaves him in the room with the button still there; the lost one after it has
  // taken effect and must count as left.
  await failNext('/puzzle/room/exit', { code: 401, msg: '现在不能退出' })
  await button('确认').click()
  await expect.element(page.getByText('现在不能退出')).toBeVisible()
  await button('退出协作').click()
  await failNext('/puzzle/room/exit', { lost: true, done: true })
  await button('确认').click()
  await expect.element(page.getByRole('heading', { name: '自己的' })).toBeVisible()
  // Read by id, as the center now gives his own room. Exactly one member fewer: he has left, and
  // nobody else.
  expect((await roomsIn(room.id)).puzzleUserList).toHaveLength(members - 1)
})

test('a room needs a name, and no picture where none can be loaded', async () => {
  await signInRegistered()
  await failNext('/puzzle/info/list', { status: 500 })
  await openScreen('/puzzleGalleryCreateRoom')
  const name = page.getByRole('textbox', { name: '空间称呼' })
  // A name of spaces only counts as none.
  await name.fill('   ')
  await button('立即开启协作').click()
  await expect.element(page.getByText('请输入空间名称')).toBeVisible()
  await name.fill(' 晚饭后散步 ')
  await button('立即开启协作').click()
  await isAt('/puzzleGalleryHome')
  await expect.element(page.getByRole('img', { name: /^拼图共9片/ })).toBeVisible()
  const room = await $read('/puzzle/room/center')
  // The name is kept as typed, spaces included. createRoom compares it unchanged when it searches
  // for a room whose answer was lost.
  expect(room).toMatchObject({ name: ' 晚饭后散步 ', type: 1, puzzleInfo: null })
  // An empty puzzleType asks for all categories, as the tab 全部 does in useRoomList.
  expect(
    (await $read('/puzzle/room/list', { pageNum: 1, pageSize: 10, puzzleType: '' }))!.puzzleRoomList,
  ).toContainEqual(room)
})
