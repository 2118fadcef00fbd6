/*
 * Plays whole scenarios through the endpoints as two visitors of one backend: an owner, whose
 * stock and chests are at stake, and a guest, who tries to reach them. Each test starts with a new
 * backend and two new visitors, so no rows carry over from one test to the next. Refusals are
 * recognised by a part of their message, mostly the code.
 */
import { beforeEach, expect, test } from 'vitest'
import { lastSmsCode } from './accounts.ts'
import { newVisitor } from './client.ts'
import type { Client } from './client.ts'
import { createBackend } from './server.ts'
import type { Backend } from './server.ts'

let backend: Backend
let owner: Client
let guest: Client

beforeEach(async () => {
  backend = createBackend()
  ;[owner, guest] = [await newVisitor(backend), await newVisitor(backend)]
})

/**
 * Reads as the owner, so it still works after a sharing has ended. The ledger is cut down to pairs
 * of change and resulting stock; for a medicine that can't be found both fields are undefined.
 */
const stockOf = async (id: number) => {
  const medicine = await owner.get('/medicine/findById', { id })
  return {
    count: medicine?.medicineCount,
    ledger: medicine?.medicineCountList?.map((entry) => [entry.count, entry.medicineCount]),
  }
}

test('each change of a stock is kept with two decimals and written into the ledger', async () => {
  const { id } = await owner.post('/medicine/addMedicine', { medicineName: '二甲双胍片', medicineCount: '0.3' })
  // The form gives the new stock, and the change is worked out from it: 0.1 - 0.3 is
  // -0.19999999999999998 in floating point and is rounded to -0.2, then 0.3 - 0.2 is rounded to
  // 0.1.
  await owner.post('/medicine/updateMedicine', { id, medicineCount: 0.1 })
  // Without an amount the stock and the ledger stay untouched, while the empty text in the next
  // call counts as 0 and therefore writes a change of -0.1.
  await owner.post('/medicine/updateMedicine', { id, unit: '片' })
  await owner.post('/medicine/updateMedicine', { id, medicineCount: '' })
  expect(await stockOf(id)).toEqual({
    count: 0,
    ledger: [
      [0.3, 0.3],
      [-0.2, 0.1],
      [-0.1, 0],
    ],
  })
})

test('a value that is too long is refused with the name of its column, and nothing is stored', async () => {
  const { id } = await owner.post('/medicine/addMedicine', { medicineName: '叶酸片', medicineCount: 3 })
  // One character over the limit of 200. The lengths are checked before the row is changed, so the
  // valid new stock of 5 must not get through either.
  const change = owner.post('/medicine/updateMedicine', { id, medicineCount: 5, remark: '长'.repeat(201) })
  await expect(change).rejects.toThrow("'remark'")
  expect((await stockOf(id)).count).toBe(3)
})

test('a shared chest opens to its members only, and what they put in belongs to its owner', async () => {
  const { id: medicineChestId } = await owner.post('/medicine/addMedicineChest', { medicineChestName: '老家', type: 1 })
  const { id: userId } = await guest.get('/remind/getCurrentUserT')
  // The two refusals differ: a chest that the guest neither owns nor shares is not found for him,
  // while joining finds the chest and then refuses it because its type is still 1.
  await expect(guest.get('/medicine/getShareMedicineChestInfo', { medicineChestId })).rejects.toThrow('1004')
  await expect(guest.post('/medicine/chestBindUser', { medicineChestId, userId })).rejects.toThrow('401')

  await owner.post('/medicine/updateMedicineChestType', { id: medicineChestId, type: 2 })
  await guest.post('/medicine/chestBindUser', { medicineChestId, userId })
  // A medicine put into a chest takes the owner of the chest as its `createBy`, which is why it is
  // missing from the guest's own list below.
  const { id } = await guest.post('/medicine/addMedicine', { medicineName: '蒙脱石散', medicineChestId })
  expect(await guest.get('/medicine/findByCategory', {})).toEqual([])
  expect((await owner.get('/medicine/findByCategory', {})).map((medicine) => medicine.id)).toEqual([id])

  // The guest has no reminders with this medicine, so he gets no copy and loses sight of it,
  // although he added it himself.
  await owner.post('/medicine/cancelShareMedicineChest', undefined, { medicineChestId })
  expect(await guest.get('/medicine/getMedicineChestList')).toEqual([])
  expect(await guest.get('/medicine/findById', { id })).toBeNull()
})

test('who has reminders with medicines of a shared chest keeps a copy of these when the sharing ends', async () => {
  const { id: medicineChestId } = await owner.post('/medicine/addMedicineChest', { medicineChestName: '老家', type: 2 })
  const [used, unused] = await Promise.all(
    ['叶酸片', '蒙脱石散'].map((medicineName) =>
      owner.post('/medicine/addMedicine', { medicineName, medicineCount: 9, medicineChestId }),
    ),
  )
  const { id: userId } = await guest.get('/remind/getCurrentUserT')
  await guest.post('/medicine/chestBindUser', { medicineChestId, userId })
  const [{ id: takeUser } = { id: 0 }] = await guest.get('/remind/takeUserList')
  // The guest's reminder points straight at the owner's medicine, so his intake of one takes the
  // shared stock from 9 to 8.
  const plan = { medicineName: '叶酸片', medicineId: used!.id, takeTime: '08:00', dose: '1', takeUser }
  const { id: remindId } = await guest.post('/remind/addRemindMedicine', plan)
  await guest.post('/remind/clockIn', { remindId, clockDate: '2026-03-05', clockTime: '08:00' }, {})
  expect((await stockOf(used!.id)).count).toBe(8)

  await owner.post('/medicine/cancelShareMedicineChest', undefined, { medicineChestId })
  const kept = await guest.get('/medicine/findByCategory', {})
  // Only the medicine with a reminder is copied, with the stock it has at that moment. The count
  // of 1 shows that the reminder now points to the copy.
  expect(kept).toMatchObject([{ medicineName: '叶酸片', medicineCount: 8, remindCount: 1, medicineChestId: 0 }])
  // This intake belongs to the copy, so the owner's stocks must stay at 8 and 9.
  await guest.post('/remind/clockIn', { remindId, clockDate: '2026-03-06', clockTime: '08:00' }, {})
  expect([(await stockOf(used!.id)).count, (await stockOf(unused!.id)).count]).toEqual([8, 9])
})

test('only the invited account can accept an invitation, and once', async () => {
  const phone = '13900000001'
  // The invitation looks the guest up by phone, so his account needs a bound number first.
  await guest.post('/user/getBindCode', undefined, { phone })
  const { id } = await guest.get('/remind/getCurrentUserT')
  await guest.post('/user/bindPhone', { id, phone }, { code: lastSmsCode(backend.db, phone)! })
  const { id: medicineChestId } = await owner.post('/medicine/addMedicineChest', { medicineChestName: '老家', type: 2 })
  await owner.post('/medicine/inviteMedicineUser', undefined, { phone, medicineChestId })

  const [notice] = await guest.get('/pushMessage/findMessage')
  await expect(owner.post('/medicine/processInvitation', notice, { type: 1 })).rejects.toThrow('401')
  await guest.post('/medicine/processInvitation', notice, { type: 1 })
  expect((await guest.get('/medicine/getMedicineChestList')).map((chest) => chest.id)).toEqual([medicineChestId])
  // The first answer used the invitation up, so the same notice is refused now.
  await expect(guest.post('/medicine/processInvitation', notice, { type: 1 })).rejects.toThrow('401')
})

test('a deleted medicine waits in the recycle bin, and one that reminders need stays', async () => {
  const [{ id: takeUser } = { id: 0 }] = await owner.get('/remind/takeUserList')
  const remind = await owner.post('/remind/addRemind', { medicineName: '叶酸片', takeTime: '08:00', takeUser })
  const id = Number(remind.medicineId)
  // The reminder still needs the medicine; the same call succeeds once the reminder is deleted.
  await expect(owner.post('/medicine/deleteMedicine', { id })).rejects.toThrow('401')
  await owner.post('/remind/deleteRemind', { id: remind.id })
  await owner.post('/medicine/deleteMedicine', { id })
  expect(await owner.get('/medicine/findByCategory', {})).toEqual([])

  const bin = await owner.get('/recycle/list')
  expect([bin.medicineList, bin.remindList].map((rows) => rows.map((row) => row.id))).toEqual([[id], [remind.id]])
  // Another account's entry in the bin is answered as if it did not exist.
  await expect(guest.post('/recycle/restoreMedicine', { id })).rejects.toThrow('1004')
  await owner.post('/recycle/restoreMedicine', { id })
  await owner.post('/recycle/restoreRemind', { id: remind.id })
  expect(await owner.get('/medicine/findById', { id })).toMatchObject({ remindCount: 1 })
})
