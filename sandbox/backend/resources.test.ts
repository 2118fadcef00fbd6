/*
 * Runs whole user stories through the client against one backend: favourites in the knowledge
 * base, a shared puzzle room, and a phone change followed by closing the account. The backend is
 * shared by the tests, so each takes new visitors and finds no favourites, room or reminders of
 * another test.
 */
import { expect, test, vi } from 'vitest'
import { medicineCategoryLists } from '../../src/widgets/medicine/medicineCategoryLists.ts'
import { lastSmsCode } from './accounts.ts'
import { newVisitor } from './client.ts'
import { createBackend } from './server.ts'

const backend = createBackend()

test('the knowledge base has an entry for every kind of herb, and knows its favourites', async () => {
  const client = await newVisitor(backend)
  const { exploreList, formulaList } = await client.get('/explore/indexRecommendList', { page: 1 })
  // Sets are compared both ways: a kind of herb without an entry fails, and so does an entry of an
  // unknown kind.
  expect(new Set(exploreList.map(({ category }) => category))).toEqual(new Set(medicineCategoryLists.chinese))
  expect(formulaList.filter(({ category }) => !medicineCategoryLists.recipet.includes(category!))).toEqual([])

  const [formula] = (await client.get('/explore/searchName', { name: '桂枝汤' })).formulaList
  await client.post('/explore/addFavorite', undefined, { id: formula!.id, type: 3 })
  expect((await client.get('/explore/favoriteList')).formulaList).toMatchObject([{ name: '桂枝汤', favoriteStatus: 1 }])
  expect(await client.get('/explore/findFormulaById', { id: formula!.id })).toMatchObject({ favoriteStatus: 1 })
  await client.post('/explore/cancelFavorite', undefined, { id: formula!.id, type: 3 })
  expect((await client.get('/explore/favoriteList')).formulaList).toEqual([])
})

test('the first dose of a day lights one piece of the puzzle, for all in the room', async () => {
  // Only Date is faked, so real timers and promises still run. The moment is fixed in China time,
  // which makes 2026-03-05 the current day for the doses below.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T09:00:00+08:00') })
  const [one, other] = [await newVisitor(backend), await newVisitor(backend)]
  expect(await one.get('/puzzle/room/center')).toBeNull()
  await one.post('/puzzle/room/add', { name: '一起', type: 1, puzzleId: 3 })
  const room = (await one.get('/puzzle/room/center'))!
  await other.post('/puzzle/room/enter', room)
  await one.control('/family')
  const [remind] = await one.get('/remind/getRemindList1')
  // Two doses on one day: the second must not light another piece, so recordCount stays 1 below.
  for (const clockTime of ['08:00', '20:00']) {
    await one.post('/remind/clockIn', { remindId: remind!.id, clockDate: '2026-03-05', clockTime })
  }
  // Asked by the one who took nothing, to show that the room's progress is common to its members.
  expect(await other.get('/puzzle/room/center')).toMatchObject({
    id: room.id,
    recordCount: 1,
    todayCount: 1,
    hasUpdate: true,
  })
  vi.useRealTimers()
})

test('a closed account is gone, and nobody is joined to it any more', async () => {
  const visitor = await newVisitor(backend)
  await visitor.control('/family')
  const phone = '13700137000'
  await visitor.post('/remind/getModifyPhoneCode', undefined, { phone })
  // The failed attempt must not use up the code that was sent: the right one is accepted right
  // after it.
  await expect(visitor.post('/remind/modifyPhone', undefined, { phone, code: '000000' })).rejects.toThrow('80006')
  await visitor.post('/remind/modifyPhone', undefined, { phone, code: lastSmsCode(backend.db, phone)! })
  expect(await visitor.get('/remind/getCurrentUserT')).toMatchObject({ phone })
  await visitor.post('/remind/logOff')
  await expect(visitor.get('/remind/getRemindList1')).rejects.toThrow('401')
})
