/*
 * Drives the recycle bin, the sharing screens, the tag writer and a few reading screens in a real
 * browser against a test backend. Each test signs in, prepares its data mostly through requests,
 * opens one screen and acts on it as a user would. Many of them make one request fail first and
 * then repeat the step, to show that the failure is reported and leaves the screen usable. Results
 * are checked on the page and, where it matters, in the backend's data or on the simulated phone.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Id } from '@/contract/core.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { isTold } from '@/shell/state/tellScreens.ts'
import { failNext, holdNext, signInMother, signInRegistered } from '../../tests/setup/account.ts'
import { addReminds } from '../../tests/setup/home.ts'
import { isAt, openScreen } from '../../tests/setup/openScreen.ts'
import { hostedBy } from '../../tests/setup/phone.ts'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * A text may stand in several places, so the first match will do.
 */
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
const chestNamed = async (name: string) =>
  (await $get('/medicine/getMedicineChestList')).data!.find(({ medicineChestName }) => medicineChestName === name)!
const infoOf = async (medicineChestId: Id) =>
  (await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })).data!

// Each row names a screen, the request that fails there, and the text that a successful reading
// shows. That text must be absent after the failure and appear after the retry; otherwise "could
// not be read" would look like "there is nothing".
test.each<[path: string, endpoint: string, read: string | RegExp, query?: Record<string, string>]>([
  ['/recycleBin', '/recycle/list', '回收箱是空的'],
  ['/score', '/medicine/medicineCalculateScore', /（\d\/2）/],
  ['/medicinePrincipleIndex', '/remind/conflict', '暂无相互作用数据', { medicines: '[{"name":"叶酸片","image":""}]' }],
  ['/countDetails', '/medicine/findById', '这个药品已经不在了', { id: '1' }],
])('%s says that it could not be read, and not that there is nothing', async (path, endpoint, read, query) => {
  await signInRegistered({ family: true })
  await failNext(endpoint, { code: 1005 })
  await openScreen(path, query)
  await shows(/没有加载出来/)
  await expect.element(page.getByText(read)).not.toBeInTheDocument()
  await button('重试').click()
  await shows(read)
})

test('one deleted thing comes back at a time, and a lost answer is found out', async () => {
  hostedBy('Android')
  await signInRegistered({ family: ['reminds', 'medicines'] })
  // Takes two medicines that no reminder uses, so exactly two things lie in the bin.
  const free = (await $get('/medicine/findByCategory', {})).data!.filter(({ remindCount }) => !remindCount).slice(0, 2)
  for (const { id } of free) await $post('/medicine/deleteMedicine', { id })
  await openScreen('/recycleBin')
  await shows('2 项')
  // Holds the first restore open, so that the second button is pressed while it is still under
  // way.
  const release = await holdNext('/recycle/restoreMedicine', { lost: true, done: true })
  const [first, second] = free.map(({ medicineName }) => button(`恢复${medicineName}`))
  await first!.click()
  await second!.click()
  await release()
  await shows('已恢复，药品回到原药箱')
  // One item left proves two things: the first medicine came back although its answer was lost,
  // and the second tap was ignored meanwhile. That is why the second button is pressed again
  // below.
  await shows('1 项')
  await second!.click()
  await shows('回收箱是空的')
  // Screens showing the chest must hear of the change, or they would go on without the medicines.
  expect(isTold('chest')).toBe(true)
  const names = (await $get('/medicine/findByCategory', {})).data!.map(({ medicineName }) => medicineName)
  expect(names).toEqual(expect.arrayContaining(free.map(({ medicineName }) => medicineName)))
})

test('a reminder that comes back asks for its medicine, whose stock nobody would see', async () => {
  hostedBy('Android')
  await signInRegistered({ family: ['reminds'] })
  const { id, medicineId } = (await $get('/remind/getRemindList1')).data!.find(
    (each) => each.medicineName === '碳酸钙片',
  )!
  // Reminder and medicine are deleted separately, so that both lie in the bin under the same name;
  // hence first() when restoring.
  await $post('/remind/deleteRemind', { id, isDelete: 1 })
  await $post('/medicine/deleteMedicine', { id: medicineId! })
  await openScreen('/recycleBin')
  await button('恢复碳酸钙片').first().click()
  await shows(/「碳酸钙片」还在回收箱里/)
  // This one button brings back both: the bin is empty afterwards, and the medicine counts its
  // reminder again.
  await button('恢复药品').click()
  await shows('回收箱是空的')
  expect((await $get('/medicine/findById', { id: medicineId! })).data).toMatchObject({ remindCount: 1 })
})

test('of the reminders that come back, the phone rings for those that are not paused', async () => {
  const phone = hostedBy('Android')
  await signInRegistered()
  await addReminds({ medicineName: '叶酸片', remindWay: '2' }, { medicineName: '碳酸钙片', remindWay: '2' })
  const reminds = (await $get('/remind/getRemindList1')).data!
  // Paused before it is deleted, so the pause has to survive the bin.
  await $post('/remind/pauseToggle', { id: reminds.find(({ medicineName }) => medicineName === '叶酸片')!.id })
  for (const { id } of reminds) await $post('/remind/deleteRemind', { id, isDelete: 1 })
  await openScreen('/recycleBin')
  await button('恢复叶酸片').click()
  // Waits until the paused reminder is back before restoring the other one.
  await shows('1 项')
  await button('恢复碳酸钙片').click()
  // The reminder restored last has reached the calendar by now, so the absence checked next isn't
  // merely a matter of being too early.
  await expect.poll(() => phone.calendar.map(({ title }) => title)).toContain('碳酸钙片')
  expect(phone.calendar.map(({ title }) => title)).not.toContain('叶酸片')
})

test('only the owner removes members, and who is gone keeps his lines in the log', async () => {
  await signInRegistered({ family: true })
  const { id } = await chestNamed('全家共用药箱')
  await openScreen('/shareMember', { medicineChestId: String(id) })
  // Refuses the first removal; the member must then still be there, both on the page and in the
  // backend.
  await failNext('/medicine/deleteMedicineUser', { code: 401, msg: '请稍后再试' })
  // Used twice, for the refused attempt and for the one that succeeds.
  const remove = async () => {
    await button('移除李秀兰(妈妈)').click()
    await button('确认').click()
  }
  await remove()
  await shows('请稍后再试')
  expect((await infoOf(id)).userList).toHaveLength(2)
  await remove()
  await expect.element(button('移除李秀兰(妈妈)')).not.toBeInTheDocument()
  await page.getByRole('tab', { name: '药箱动态' }).click()
  // The departure is logged under the name of the member who left, not of the owner who removed
  // her. Her earlier line keeps her name as well, though she is no longer in the member list.
  await shows(/妈妈 退出了共享药箱/)
  await shows(/妈妈 增加了药品 莫匹罗星软膏/)
})

test('a member sees who shares the chest, and removes nobody', async () => {
  await signInRegistered({ family: true })
  // The first sign-in creates the shared chest; this one changes to the account of a member who
  // doesn't own it.
  await signInMother()
  await openScreen('/shareMember', { medicineChestId: String((await chestNamed('全家共用药箱')).id) })
  // Waiting for the creator's label makes sure that the list is there before the missing remove
  // buttons are checked.
  await shows('创建者')
  await expect.element(button('添加共享成员')).toBeVisible()
  await expect.element(button(/^移除/)).not.toBeInTheDocument()
})

test('family members join at once, and others are asked: a refused invitation can be sent again', async () => {
  // Registered before the second sign-in, so this account exists but isn't among the user's own
  // people.
  const stranger = await signInRegistered()
  await signInRegistered({ family: true })
  const { id } = (await $post('/medicine/addMedicineChest', { medicineChestName: '露营', type: 2 })).data.data!
  await openScreen('/addShareMember', { medicineChestId: String(id) })
  // Refuses the first attempt to join; the button must offer the same step again.
  await failNext('/medicine/chestBindUser', { code: 401, msg: '该药箱已取消共享' })
  await button('添加').click()
  await shows('该药箱已取消共享')
  await button('添加').click()
  await shows('加入成功')
  // The log is written without the screen waiting for it, so the check is repeated until it holds.
  // A single entry also shows that the refused attempt wrote nothing.
  await vi.waitFor(async () =>
    expect(
      (await infoOf(id)).medicineChestRecordList.map(({ operatorType }) => readActivity(operatorType).type),
    ).toEqual([6]),
  )

  await page.getByRole('searchbox').fill(stranger.phone!)
  await button('搜索').click()
  await failNext('/medicine/inviteMedicineUser', { code: 401, msg: '对方暂不接受邀请' })
  await button('添加').click()
  await shows('对方暂不接受邀请')
  await button('添加').click()
  // An invitation ends in a disabled button marked as sent, not as a member, since the other side
  // has yet to agree.
  await expect.element(button('已发送')).toBeDisabled()
})

test('a tag that could not be written is not called done, and opens nothing', async () => {
  const phone = hostedBy('HOM')
  // The phone reports the refusal as JSON text inside message, and its msg has to reach the user.
  phone.answers('nfcWrite', { value: { message: '{"code":"1","msg":"标签已写保护"}' } })
  await signInRegistered({ family: true })
  await openScreen('/nfcRecord')
  await page.getByRole('radio', { name: /喝水/ }).click()
  await button('开始烧录').click()
  await shows('标签已写保护')
  await expect.element(page.getByText('烧录完成', { exact: true })).not.toBeInTheDocument()
  phone.answers('nfcWrite', 'usual')
  await button('重新烧录').click()
  await shows('烧录完成')
  // The first target of the water function: its path, then tabval=1, then nfc=clock.
  expect(phone.settings.tag).toBe('/remindMeds?tabval=1&nfc=clock')
  // Longer than the 800 ms after which a successful write runs its follow-up, so any change of
  // screen would have happened by now.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await isAt('/nfcRecord')
})

test('a phone that says nothing about the tag gives the button back after half a minute', async () => {
  hostedBy('HOM').answers('nfcWrite', 'never')
  await signInRegistered({ family: true })
  await openScreen('/nfcRecord')
  await expect.element(button('开始烧录')).toBeEnabled()
  // The clock is replaced only once the screen has loaded, and just the two timer functions the
  // writer uses.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  ;(button('开始烧录').element() as HTMLElement).click()
  // 29 seconds pass with the button still locked, and one more reaches the limit of 30. The checks
  // read the page directly, at that very moment of the stopped clock.
  await vi.advanceTimersByTimeAsync(29_000)
  expect(button('正在烧录...').element()).toHaveProperty('disabled', true)
  await vi.advanceTimersByTimeAsync(1000)
  expect(button('重新烧录').element()).toHaveProperty('disabled', false)
  // Still visible because the 800 ms before the status turns idle have not passed.
  expect(page.getByText('没有收到写入结果', { exact: true }).query()).not.toBeNull()
})
