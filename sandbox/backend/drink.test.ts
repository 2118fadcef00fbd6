/*
 * Checks the water record through the endpoints, with a new visitor for each role. The first test
 * follows one record through repeated creation, cups, targets and corrections on a fixed day. The
 * second shows that a link between accounts opens the record for reading only.
 */
import { expect, test, vi } from 'vitest'
import { newVisitor } from './client.ts'
import { createBackend } from './server.ts'

const backend = createBackend()

test('an account has one water record, and a cup counts once', async () => {
  // Only `Date` is faked, so real timers still fire. The day must be fixed because a target is
  // recorded for the server's current day.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T09:00:00+08:00') })
  const client = await newVisitor(backend)
  const form = { drinkTime: '07:00;09:00', drinkTimeCheckList: '1;1' }
  const { id: drinkId } = await client.post('/drink/addDrink', form)
  // The second call returns the existing record and ignores the avatar it brings.
  expect(await client.post('/drink/addDrink', { ...form, avatar: '4' })).toMatchObject({ id: drinkId, avatar: '1' })

  const cup = { drinkId, clockDate: '2026-03-05', clockTime: '08:59:30' }
  await client.post('/drink/clockIn', cup)
  await client.post('/drink/clockIn', cup)
  // Sent last but earlier in the day: the lists below come sorted by time, not by order of
  // arrival.
  await client.post('/drink/clockIn', { ...cup, clockTime: '07:02:00' })
  await client.post('/drink/drinkTargetRecord', { drinkId, drinkTarget: 2 })
  // The dates lack leading zeros, yet the reply names padded days and includes both ends of the
  // span.
  const span = { drinkId, beginTime: '2026-3-4', endTime: '2026-3-6' }
  expect(await client.get('/drink/getClockListByDate', span)).toMatchObject([
    { createTime: '2026-03-04 00:00:00', drinkTarget: 0, clockList: [] },
    { drinkTarget: 2, clockList: [{ clockTime: '07:02:00' }, { clockTime: '08:59:30' }] },
    { createTime: '2026-03-06 00:00:00', clockList: [] },
  ])
  const cupsLeft = async () => (await client.get('/drink/getDrinkInfo', { clockDate: '2026-3-5' }))!.clockList
  const [first] = await cupsLeft()
  // Moves the cup of 07:02:00 to 08:59:30, so that two cups share one time. Cancelling that time
  // must then take away one of them, not both.
  await client.post('/drink/editClockTime', { id: first!.id, clockTime: cup.clockTime })
  await client.post('/drink/cancelClockIn', cup)
  expect(await cupsLeft()).toHaveLength(1)
  vi.useRealTimers()
})

test('others look at a water record once they are linked, and never change it', async () => {
  const [mother, child] = [await newVisitor(backend), await newVisitor(backend)]
  const { id: userId } = await mother.get('/remind/getCurrentUserT')
  const { id } = await mother.post('/drink/addDrink', { drinkTime: '07:00', drinkTimeCheckList: '1' })
  const look = () => child.get('/drink/getDrinkInfo', { clockDate: '2026-03-05', userId })
  await expect(look()).rejects.toThrow('1002')
  const member = await child.post('/remind/addTakeUser', { nickName: '妈妈', userCategory: 1 })
  // The child adds the member, and the mother ties it to her account. Only then does the same look
  // succeed.
  await mother.post('/remind/bindUser', { id: member.id, userId })
  expect(await look()).toMatchObject({ id })
  await expect(
    child.post('/drink/clockIn', { drinkId: id, clockDate: '2026-03-05', clockTime: '08:00:00' }),
  ).rejects.toThrow('1002')
})
