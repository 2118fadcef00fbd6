/*
 * Goes through the screen that lists differences between the phone's reminders and the records,
 * and deletes rows there. Success is read from the phone and the record, not just from the
 * message. Deleting an orphan touches the phone alone, while deleting a missing one also clears
 * the ids in the record, so that the server takes over.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { ShellName } from '@/contract/native.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { replaceEntries } from '@/shell/phoneEntries/entries.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInRegistered } from '../../../../tests/setup/account.ts'
import { openScreen } from '../../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../../tests/setup/phone.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
async function remove(name: RegExp): Promise<void> {
  // A medicine can have several rows; the first one is taken.
  await button(name).first().click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
}

test.each<ShellName>(['IOS', 'HOM', 'OpenHarmony'])(
  'on %s leftovers go, and what the phone has lost is left to the server',
  async (shell) => {
    const phone = hostedBy(shell)
    await signInRegistered()
    const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
    const ids = ['08:00', '20:00'].map((time) => phone.leaveReminder('华法林:1片', time))
    const body = {
      medicineName: '华法林',
      takeTime: '08:00;20:00',
      dose: '1',
      unit: '片',
      takeUser,
      remindTime: '2025-01-06',
      remindWay: '2,3',
      localhostId: ids.join(),
    }
    const { id } = (await $post('/remind/addRemind', body)).data.data!
    const stored = async () => (await $get('/remind/findRemind', { remindId: id })).data
    // The record still names both ids, so the dose at 20:00 turns up as missing while 08:00 is in
    // order.
    phone.loseReminders([ids[1]!])
    phone.leaveReminder('没有记录的药:1片', '21:00')
    phone.leaveReminder('旧版本的药:1片', '21:30', { legacyBatch: true })
    await openScreen('/reminder/querySystemReminder')
    await shows('(1.2.5 批量登记的本地提醒)')
    await remove(/删除没有记录的药.*21:00/)
    await shows('应用提醒删除成功！')
    await remove(/删除旧版本的药/)
    // The reminder of 08:00 is wanted by a record and must survive the deletion of the other two.
    await expect.poll(() => phone.reminders.map((each) => each.id)).toEqual([ids[0]])

    // The dose at 20:00 would stay silent as long as the record names the reminder of 08:00.
    await failNext('/remind/updateRemindWay', { code: 1005 })
    await remove(/删除华法林/)
    await shows('删除失败，请稍后重试')
    // When the backend refuses, the phone must not have been touched yet: with the ids still in
    // the record and no reminder left, 08:00 would be silent too.
    expect(phone.reminders).toHaveLength(1)
    await remove(/删除华法林/)
    await shows('没有发现残留提醒')
    expect(await stored()).toMatchObject({ localhostId: '', remindWay: '2,3' })
    // The working reminder of 08:00 goes along, since the server now pushes both doses and it
    // would ring twice.
    expect(phone.reminders).toEqual([])
  },
)

test('a number from an older phone does not take another medicine’s reminder along', async () => {
  const phone = hostedBy('HOM')
  await signInRegistered()
  localStore.set('entriesFollowedOn', '2025-01-06')
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  const plan = { takeTime: '08:00', dose: '1', unit: '片', takeUser, remindTime: '2025-01-06', remindWay: '3' }
  const aspirin = (await $post('/remind/addRemind', { ...plan, medicineName: '阿司匹林' })).data.data!
  await replaceEntries([remindEntries({ ...aspirin, ...plan }, { isLocal: true })])
  const { id } = phone.reminders[0]!
  // This record names the id that belongs to the aspirin, and 9999, which the phone doesn't hold.
  // The latter makes the row that is deleted below.
  await $post('/remind/addRemind', {
    ...plan,
    medicineName: '华法林',
    takeTime: '09:00;21:00',
    localhostId: `${id},9999`,
  })
  await openScreen('/reminder/querySystemReminder')
  await remove(/删除华法林/)
  await shows('没有发现残留提醒')
  // Deleting by the ids of the record alone would have removed this one and silenced the aspirin.
  expect(phone.reminders).toMatchObject([{ id }])
})

test('a list that can’t be read is not empty', async () => {
  // Taken for an empty list, the failed query would make wanted reminders look missing, or the
  // screen claim that there are no leftovers.
  hostedBy('OpenHarmony').answers('queryLocalReminders', 'error')
  await signInRegistered()
  await openScreen('/reminder/querySystemReminder')
  await shows('读取手机上的提醒失败，请稍后再试')
})
