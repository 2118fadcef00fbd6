/*
 * Signs in, creates a shared chest and writes to its log through `logChest`, then reads the entry
 * back from the backend and turns it into the line that is shown. The writing is not awaited by
 * its caller, so the test asks repeatedly until the entry has arrived.
 */
import { expect, test, vi } from 'vitest'
import { isSuccess } from '@/contract/core.ts'
import { chestActivityLines, readActivity } from '@/domain/activityLines.ts'
import { signInRegistered } from '../../../tests/setup/account.ts'
import { logChest } from './activityLog.ts'
import { $post, $read } from '../backend/http.ts'
import { localStore } from '../state/storage.ts'

test('a shared chest tells who did what, also before the home screen has stored the account number', async () => {
  const { id: userId } = await signInRegistered()
  const { data: reply } = await $post('/medicine/addMedicineChest', { medicineChestName: '家庭药箱', type: 2 })
  const chest = isSuccess(reply) && reply.data
  if (!chest) throw new Error('no chest')
  const log = async () =>
    (await $read('/medicine/getShareMedicineChestInfo', { medicineChestId: chest.id }))!.medicineChestRecordList

  // The same chest passed off as private: `logChest` returns before it posts, so of the two calls
  // only the one for 布洛芬 leaves an entry.
  logChest({ ...chest, type: 1 }, 'medicineAdded', { text: '阿司匹林' })
  logChest(chest, 'medicineAdded', { text: '布洛芬' })
  await vi.waitFor(async () => expect(await log()).toHaveLength(1))
  const [entry] = await log()
  const held = readActivity(entry!.operatorType)
  expect(String(entry!.operatorName)).toBe(String(userId))
  // No member was given, so the number comes from `accountNumber()`, and must equal the one in the
  // local store afterwards.
  expect(held.userNumerId).toMatch(/^\w{8}$/)
  expect(held.userNumerId).toBe(localStore.get('accountNumberId'))
  expect(chestActivityLines(held)).toEqual(['增加了药品 布洛芬'])
})
