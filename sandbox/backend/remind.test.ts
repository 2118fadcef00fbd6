/*
 * Runs the reminder requests against a backend whose clock stands still: doses and stock, edits,
 * pauses, automatic entries and sharing. Each test starts at 09:00 on 5 March 2026 with one new
 * visitor, and `self` is his own entry among the people who take medicine. Time moves only through
 * `setTime`, so a test decides exactly which automatic doses are due.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'
import type { Backend } from './server.ts'

let backend: Backend
let user: Client
let self: number

/** Server time is UTC+8. */
const setTime = (time: string) => vi.setSystemTime(new Date(`${time.replace(' ', 'T')}+08:00`))

beforeEach(async () => {
  // Only the date is faked. With the timers faked too, a request that waits for one would never
  // finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  setTime('2026-03-05 09:00:00')
  // The time is set before this, so that accounts and rows made from here on carry the faked date.
  backend = createBackend()
  user = await newVisitor(backend)
  self = (await user.get('/remind/takeUserList'))[0]!.id
})
// Puts the real clock back, so that the faked one does not outlast the test.
afterEach(() => void vi.useRealTimers())

/**
 * Makes a reminder with two doses a day, paired by place: 1 at 08:00 and 2 at 20:00, from a stock
 * of 10. `values` come last and so replace any of these. The default client is looked up at each
 * call, which gives the visitor of the running test.
 */
const add = (values: object = {}, client = user) =>
  client.post('/remind/addRemind', {
    medicineName: '氨氯地平片',
    takeTime: '08:00;20:00',
    dose: '1;2',
    takeUser: self,
    remindTime: '2026-3-1',
    medicineCount: 10,
    ...values,
  })

/**
 * Reads the stock as the list of reminders shows it; the result is undefined when no reminder has
 * this medicine.
 */
const stockOf = async (medicineId: unknown) =>
  (await user.get('/remind/getRemindList1')).find((row) => row.medicineId === medicineId)?.medicineCount

test('a new reminder ignores the medicine that travels with it, and pads its dates', async () => {
  const remind = await add({ id: 7, createTime: '2020-01-01 00:00:00', isPause: 1, remindTimeEnd: '2026-4-9' })
  expect(remind).toMatchObject({
    remindTime: '2026-03-01',
    remindTimeEnd: '2026-04-09',
    isPause: '0',
    nickName: '本人',
    medicineCount: 10,
  })
  // The id and the creation time that were sent belong to the medicine, so the reminder must have
  // got its own.
  expect(remind.id).not.toBe(7)
  expect(remind.createTime).toBe('2026-03-05 09:00:00')
  await expect(add({ remark: '好'.repeat(2001) })).rejects.toThrow("401 Data too long for column 'remark'")
})

test('a dose is settled once, comes out of the stock and goes back into it', async () => {
  const { id: remindId, medicineId } = await add()
  const evening = { remindId, clockDate: '2026-3-4', clockTime: '20:00' }
  // Sent twice on purpose. The dose of 20:00 is 2 and may leave the stock once, which makes 8; the
  // 0.5 named in the batch replaces the planned 1 and leaves 7.5.
  await user.post('/remind/clockIn', evening, { count: 0 })
  await user.post('/remind/clockIn', evening, { count: 0 })
  await user.post('/remind/clockInBatch', [{ ...evening, clockTime: '08:00', dose: '0.5' }], { count: 0 })
  expect(await stockOf(medicineId)).toBe(7.5)

  const { clockList } = await user.post('/remindFeedback/getRemindDetails', { remindId })
  // The first entry has no dose because the request named none, although 2 left the stock.
  expect(clockList!.map(({ clockDate, clockTime, dose }) => [clockDate, clockTime, dose])).toEqual([
    ['2026-03-04', '20:00', undefined],
    ['2026-03-04', '08:00', '0.5'],
  ])
  // Gives back the planned 2, so 7.5 becomes 9.5.
  await user.post('/remind/cancelClockIn', evening)
  expect(await stockOf(medicineId)).toBe(9.5)
  const [shown] = await user.get('/remind/getRemindClockList', {
    clockBeginDate: '2026-03-05',
    clockEndDate: '2026-03-11',
  })
  // The entry that is left is for 4 March, one day before the range that is asked for.
  expect(shown!.clockList).toEqual([])
})

test('an edit keeps the take times and doses of earlier days', async () => {
  const remind = await add()
  // Takes the steps of an edit in order: the old times are recorded from the first day on, then
  // the new times are stored, then the whole reminder, and at last the change is recorded.
  await user.post('/remind/recordChangeClockTime', {
    remindId: remind.id,
    beforeClockTime: '',
    endClockTime: remind.takeTime,
    createTime: '2026-03-01 00:00:00',
  })
  await user.post('/remind/updateRemindTakeTime', { id: remind.id, takeTime: '09:00', dose: '3' })
  // The end is taken out before the reminder is sent back, so the update names none.
  const { remindTimeEnd: _end, ...rest } = remind
  await user.post('/remind/updateRemind', { ...rest, takeTime: '09:00', dose: '3' })
  await user.post('/remind/recordChangeClockTime', {
    remindId: remind.id,
    beforeClockTime: '08:00;20:00',
    endClockTime: '09:00',
  })

  const { remindTakeTimeList } = await user.post('/remindFeedback/getRemindDetails', { remindId: remind.id })
  // The lists must be equally long, so the three requests after the first record may add one
  // period between them, not one each.
  expect(remindTakeTimeList).toMatchObject([
    { takeTime: '08:00;20:00', createTime: '2026-03-01 00:00:00' },
    { takeTime: '09:00', dose: '3', createTime: '2026-03-05 09:00:00' },
  ])
})

test('an update keeps what it does not name, but a missing end or cycle is none', async () => {
  const { id } = await add({ localhostId: '5,6', remindTimeEnd: '2026-04-09', executeFrequency: 2, repeatFrequency: 1 })
  // Names nothing but an empty cycle. The times and `localhostId` survive, while the end and
  // `executeFrequency` are emptied although the request does not mention them.
  await user.post('/remind/updateRemind', { id, repeatFrequency: '' })
  expect(await user.get('/remind/findRemind', { remindId: id })).toMatchObject({
    localhostId: '5,6',
    takeTime: '08:00;20:00',
    remindTimeEnd: '',
    executeFrequency: '',
  })
})

test('pauses and ends leave their records', async () => {
  const { id, createTime } = await add()
  await user.post('/remind/pauseToggle', { id })
  setTime('2026-03-07 10:00:00')
  // The second toggle ends the pause, so one record holds both its start and its end.
  await user.post('/remind/pauseToggle', { id })
  const end = { remindId: id, effectDesc: `已停服,${id}`, recordStatus: '0', effectStatus: '1' } as const
  await user.post('/remindFeedback/addRemindFeedback', {
    ...end,
    takePeriodStart: createTime,
    takePeriodEnd: '2026-3-7 9:05:03',
  })
  // This second end comes without a start while the reminder has already ended. The list below
  // still holds the first end alone.
  await user.post('/remindFeedback/addRemindFeedback', { ...end, takePeriodEnd: '2026-3-8 9:05:03' })
  const [remind] = await user.get('/remind/getRemindList1')
  expect(remind).toMatchObject({
    isPause: '0',
    isCutOff: 1,
    remindPauseRecordList: [{ createTime: '2026-03-05 09:00:00', endTime: '2026-03-07 10:00:00' }],
  })
  expect(remind!.remindFeedbackList!.map(({ takePeriodEnd }) => takePeriodEnd)).toEqual(['2026-03-07 09:05:03'])
  // A record with status 2 starts the reminder again, which turns `isCutOff` from 1 to 0.
  await user.post('/remindFeedback/addRemindFeedback', { remindId: id, effectDesc: `已重启,${id}`, recordStatus: '2' })
  expect((await user.get('/remind/getRemindList1'))[0]).toMatchObject({ isCutOff: 0 })
})

test('the backend clocks in by itself at its hours, and a dose that was taken back stays so', async () => {
  const { id: remindId, medicineId } = await add({ isAuto: 1, isRecord: 1, remindTime: '2026-03-04' })
  const taken = async () => {
    const { clockList } = await user.post('/remindFeedback/getRemindDetails', { remindId })
    // Shows the planned day and time, followed by the hour at which the entry was made.
    return clockList!.map(
      ({ clockDate, clockTime, createTime }) => `${clockDate} ${clockTime} ${createTime.slice(11, 16)}`,
    )
  }
  // The dose of 08:00 is entered at 10:00 and that of 20:00 at 21:00. It is 09:00 now, so nothing
  // of today is there yet, but yesterday is filled in although the reminder was made only today.
  const yesterday = ['2026-03-04 08:00 10:00', '2026-03-04 20:00 21:00']
  expect(await taken()).toEqual(yesterday)
  // Exactly 10:00 is already enough for the morning dose.
  setTime('2026-03-05 10:00:00')
  expect(await taken()).toEqual([...yesterday, '2026-03-05 08:00 10:00'])
  await user.post('/remind/cancelClockIn', { remindId, clockDate: '2026-03-05', clockTime: '08:00' })
  setTime('2026-03-05 23:00:00')
  // The morning dose was due as well, but it had been taken back and must not return.
  expect(await taken()).toEqual([...yesterday, '2026-03-05 20:00 21:00'])
  // What was taken before the reminder was made is no longer in the stock that was counted then.
  expect(await stockOf(medicineId)).toBe(8)
})

test('what was taken when needed leaves the stock once, whoever ticks it off first', async () => {
  // A single dose of 2 at 08:30 today, with the first and last day the same.
  const asNeeded = {
    isAsNeed: true,
    isAuto: 1,
    isRecord: 1,
    takeTime: '08:30',
    dose: 2,
    remindTime: '2026-3-5',
    remindTimeEnd: '2026-3-5',
  } as const
  const { id: remindId, medicineId } = await add(asNeeded)
  // The dose is already past, yet the stock is untouched until someone or the automatic entry
  // ticks it off.
  expect(await stockOf(medicineId)).toBe(10)
  // Ticked off by hand before the automatic hour. By 23:00 that hour has passed, and there must
  // still be one entry and a stock of 8, not 6.
  await user.post('/remind/clockIn', { remindId, clockDate: '2026-03-05', clockTime: '08:30' }, {})
  setTime('2026-03-05 23:00:00')
  const { clockList } = await user.post('/remindFeedback/getRemindDetails', { remindId })
  expect(clockList).toMatchObject([{ clockDate: '2026-03-05', clockTime: '08:30' }])
  expect(await stockOf(medicineId)).toBe(8)
})

test('other accounts see a reminder only when it is shared, and change it only with the right', async () => {
  const { id: remindId } = await add()
  // Both join the same backend as the user; accounts of separate backends could not share
  // anything.
  const [friend, stranger] = [await newVisitor(backend), await newVisitor(backend)]
  const code = (await user.post('/remind/share/add', {
    type: 1,
    isEdit: false,
    userCategory: 1,
    remindIdList: [remindId],
  })) as string
  await friend.get('/remind/share/bind', { code })

  const [shared] = await friend.get('/remind/getRemindList1')
  // The friend can read the reminder but it does not count as his own, so its taker has the name
  // of a visitor and not 本人.
  expect(shared).toMatchObject({ id: remindId, isShare: true, isEdit: false, isOneself: '0' })
  expect(shared!.nickName).toMatch(/^游客/)
  const dose = { remindId, clockDate: '2026-03-05', clockTime: '08:00' }
  // Code 1002 answers an account that sees the reminder but lacks the right, and 1004 one that
  // does not see it at all.
  await expect(friend.post('/remind/clockIn', dose, {})).rejects.toThrow('1002')
  expect(await stranger.get('/remind/getRemindList1')).toEqual([])
  await expect(stranger.post('/remind/deleteRemind', { id: remindId })).rejects.toThrow('1004')

  const { id: userId } = await friend.get('/remind/getCurrentUserT')
  const rights = { remindId, userId, isEdit: true, isPush: false }
  // The friend must not give himself the right; the same request works when the user sends it.
  await expect(friend.post('/remind/share/user/edit', rights, { remind: remindId })).rejects.toThrow('1002')
  await user.post('/remind/share/user/edit', rights, { remind: remindId })
  await friend.post('/remind/clockIn', dose, {})
  // The right to edit lets him clock in but not delete the reminder.
  await expect(friend.post('/remind/batchDeleteRemind', [{ id: remindId }])).rejects.toThrow('1002')
  expect((await user.get('/remind/share/user/get', { remindId })).map((row) => [row.shareType, row.isEdit])).toEqual([
    [0, true],
    [2, true],
  ])

  await friend.post('/remind/share/user/exit', { remindId })
  expect(await friend.get('/remind/getRemindList1')).toEqual([])
})

test('a linked member sees what is planned for him as his own', async () => {
  const mother = await newVisitor(backend)
  const { id: userId } = await mother.get('/remind/getCurrentUserT')
  // This makes only a name in the user's list; `bindUser` then ties it to the mother's account.
  const member = await user.post('/remind/addTakeUser', { nickName: '妈妈', userCategory: 1 })
  await mother.post('/remind/bindUser', { id: member.id, userId })
  const { id } = await add({ takeUser: member.id })

  // Both read the same reminder: the user finds it under the name he gave, the mother as her own.
  // `isCreateStatus` also differs by reader, and hers changes only when she writes it back.
  expect((await user.get('/remind/getRemindList1'))[0]).toMatchObject({ nickName: '妈妈', userId, isCreateStatus: '1' })
  expect((await mother.get('/remind/getRemindList1'))[0]).toMatchObject({
    nickName: '本人',
    isOneself: '1',
    isShare: false,
    isCreateStatus: '0',
  })
  await mother.post('/remind/writeBack', [{ id, isCreateStatus: '1' }])
  expect((await mother.get('/remind/getRemindList1'))[0]).toMatchObject({ isCreateStatus: '1' })

  const chest = await user.post('/medicine/addMedicineChest', { medicineChestName: '全家', type: 2 })
  const inCase = await user.post('/case/addCase', { caseName: '高血压' })
  await mother.post('/medicine/chestBindUser', { medicineChestId: chest.id, userId })
  await mother.post('/case/caseBindUser', { caseId: inCase.id, userId, userRuler: 2 })
  // A function, because the same two lists are needed before and after the member is deleted.
  const sharedWithHer = async () => [
    await mother.get('/medicine/getMedicineChestList'),
    await mother.get('/case/caseList', { type: 2 }),
  ]
  expect(await sharedWithHer()).toMatchObject([[{ id: chest.id }], [{ id: inCase.id }]])

  // Deleting the member cuts the linked account off from the shared chest and case as well as from
  // the reminder. The user keeps the reminder, still under the name 妈妈.
  await user.post('/remind/deleteTakeUser', { id: member.id })
  expect(await sharedWithHer()).toEqual([[], []])
  expect(await mother.get('/remind/getRemindList1')).toEqual([])
  expect((await user.get('/remind/getRemindList1'))[0]).toMatchObject({ nickName: '妈妈' })
})
