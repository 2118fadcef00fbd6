/*
 * Plays through the screens for push switches, relatives to be told, sounds and WeChat notices in
 * a browser. A typical test signs in, prepares the account with $post, opens a screen and works it
 * by role and label, then compares what is shown with what the backend or the simulated phone
 * holds. In the push switches 0 stands for on and 1 for off. failNext and holdNext concern the
 * next request to a path, so they have to come before the step that sends it.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { ShellName } from '@/contract/native.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { followRecords } from '@/shell/phoneEntries/followRecords.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { openScreen } from '../../../tests/setup/openScreen.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

/**
 * A string has to match the whole name, so "删除" does not also find "删除小李".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const toggle = (name: string) => page.getByRole('switch', { name })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
const switches = async () => (await $get('/push/getSwitchInfo')).data!
const allOn = { remindOneSwitch: 0, remindTwoSwitch: 0, medicineCountSwitch: 0, medicineExpirationSwitch: 0 } as const

test.each<ShellName>(['IOS', 'HOM', 'OpenHarmony'])(
  'on %s the phone’s own reminders follow the switch',
  async (shell) => {
    const phone = hostedBy(shell)
    await signInRegistered()
    await $post('/push/initSwitch', allOn)
    const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
    const remind = { takeUser, dose: '1', unit: '片', remindTime: '2025-01-06', remindWay: '3' }
    // One phone entry for each time of day; their ids, joined by commas, tie the stored reminder
    // to the phone.
    const ids = ['08:00', '20:00'].map((time) => phone.leaveReminder('华法林:1片', time))
    const { id } = (
      await $post('/remind/addRemind', {
        ...remind,
        medicineName: '华法林',
        takeTime: '08:00;20:00',
        localhostId: ids.join(),
      })
    ).data.data!
    // This course has ended but its entry is still on the phone: switching off must remove it, and
    // switching on must not bring it back.
    const over = phone.leaveReminder('吃完的药:1片', '09:00')
    await $post('/remind/addRemind', {
      ...remind,
      medicineName: '吃完的药',
      takeTime: '09:00',
      localhostId: over,
      remindTimeEnd: '2025-02-01',
    })
    await openScreen('/pushSetting')

    // A refused change leaves the phone alone: two entries of 华法林 and one of the ended medicine
    // make three.
    await failNext('/push/changeSwitch', { code: 401, msg: '稍后再试' })
    await toggle('用药提醒').click()
    await shows('稍后再试')
    await expect.element(toggle('用药提醒')).toBeChecked()
    expect(phone.reminders).toHaveLength(3)

    await toggle('用药提醒').click()
    await shows('关闭后，第二天生效')
    // The second reminder can't do without the first, so it goes off with it.
    await expect.element(toggle('二次提醒')).not.toBeChecked()
    expect(phone.reminders).toEqual([])
    expect(await switches()).toMatchObject({ remindOneSwitch: '1', remindTwoSwitch: '1', medicineCountSwitch: 0 })

    await expect.element(toggle('二次提醒')).toBeEnabled()
    // For the same reason turning on the second turns on the first as well, and with it the
    // phone's entries return.
    await toggle('二次提醒').click()
    await expect.element(toggle('用药提醒')).toBeChecked()
    await expect.poll(() => phone.reminders.map(({ title }) => title)).toEqual(['华法林:1片', '华法林:1片'])
    // followSwitch finds the phone's reminders by localhostId, so the account must end up with the
    // ids of the entries that now exist.
    const stored = async () => (await $get('/remind/findRemind', { remindId: id })).data!.localhostId
    await expect.poll(stored).toBe(phone.reminders.map((each) => each.id).join())
  },
)

test('when the application ends before the phone has followed the switch, the next start sees to it', async () => {
  const phone = hostedBy('HOM')
  await signInRegistered()
  await $post('/push/initSwitch', { ...allOn, remindOneSwitch: 1 })
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  const remind = {
    medicineName: '华法林',
    takeTime: '08:00',
    takeUser,
    dose: '1',
    unit: '片',
    remindTime: '2025-01-06',
    remindWay: '3',
  }
  // No entry was left on the phone for this id; it only marks the reminder as one that had an
  // entry of its own.
  const { id } = (await $post('/remind/addRemind', { ...remind, localhostId: '7' })).data.data!
  const reminds = async () => (await $get('/remind/getRemindList1')).data!
  // With the switch off, following the records puts nothing on the phone.
  await followRecords(await reminds())
  expect(phone.reminders).toEqual([])

  await openScreen('/pushSetting')
  await expect.element(toggle('用药提醒')).toBeEnabled()
  // Holding this reading stops followSwitch at its first step, as if the application had ended
  // there: the switch is stored, the phone unchanged. Only one request is held, so the later call
  // of reminds() gets through.
  const release = await holdNext('/remind/getRemindList1')
  await toggle('用药提醒').click()
  await expect.element(toggle('用药提醒')).toBeChecked()
  await followRecords(await reminds())
  expect(phone.reminders).toHaveLength(1)
  expect((await $get('/remind/findRemind', { remindId: id })).data!.localhostId).toBe(phone.reminders[0]!.id)
  // Let go only after the checks, so the entry found above can't come from followSwitch.
  await release()
})

test('a switch shows what is stored, also when the answer is lost, and all turn at once', async () => {
  await signInRegistered()
  await $post('/push/initSwitch', allOn)
  await failNext('/push/getSwitchInfo', { status: 500 })
  await openScreen('/pushSetting')
  await button('重试').click()
  // The change is stored although its answer is lost, so the screen must show the switch as off
  // and not fall back to on.
  await failNext('/push/changeSwitch', { lost: true, done: true })
  await toggle('余量提醒').click()
  await expect.element(toggle('余量提醒')).not.toBeChecked()
  const question = page.getByRole('dialog', { name: '全部关闭？' })
  await button('全部关闭').click()
  // Cancelling must change nothing; 有效期提醒 is still on afterwards.
  await question.getByRole('button', { name: '取消' }).click()
  await expect.element(question).not.toBeInTheDocument()
  await expect.element(toggle('有效期提醒')).toBeChecked()
  await button('全部关闭').click()
  await question.getByRole('button', { name: '全部关闭' }).click()
  await expect.element(button('全部打开')).toBeEnabled()
  // allOn never set wxMessageSwitch, but turning all includes the WeChat notices.
  expect(await switches()).toMatchObject({ remindOneSwitch: '1', wxMessageSwitch: '1' })
  await button('全部打开').click()
  await expect.element(toggle('有效期提醒')).toBeChecked()
})

test('the first switch that an account turns on leaves its medicines reminded of', async () => {
  await signInRegistered()
  await openScreen('/pushSetting')
  // Without a record every switch shows as off, yet the first one turned on starts from a record
  // with all on. Otherwise remindOneSwitch would be stored as 1 and the medicines would fall
  // silent.
  await toggle('余量提醒').click()
  await expect.element(toggle('余量提醒')).toBeChecked()
  expect(await switches()).toMatchObject({ remindOneSwitch: '0', medicineCountSwitch: '0' })
})

test('relatives are listed, and told nothing that was refused', async () => {
  await signInRegistered()
  await openScreen('/messageRemind')
  await failNext('/remind/forget/add', { code: 1005 })
  await toggle('短信提醒').click()
  await shows('操作失败，请重试')
  await expect.element(toggle('短信提醒')).not.toBeChecked()
  await toggle('短信提醒').click()
  await shows('暂无联系人，请点击"+ 添加"')

  await button('+ 添加').click()
  // The blanks around the name are gone in what is stored below.
  await page.getByPlaceholder('请输入联系人姓名').fill(' 小李 ')
  await expect.element(button('添加')).toBeDisabled()
  // Seven digits are enough to enable the button, but the number is refused when it is pressed.
  await page.getByPlaceholder('请输入手机号码').fill('1380013')
  await button('添加').click()
  await shows('请输入合法的手机号码')
  await page.getByPlaceholder('请输入手机号码').fill('13800138000')
  // While the request is held, the second click of the double click must not add the same person
  // twice.
  const release = await holdNext('/remind/forget/addPhone')
  await button('添加').dblClick()
  await release()
  await shows('提醒联系人（1）')
  await shows('138 **** 8000')
  // Only the display is shortened; the account keeps the full number.
  expect((await $get('/remind/forget/detail')).data).toEqual({ phoneList: [{ name: '小李', phone: '13800138000' }] })

  // Somebody else by the same number was refused, not added.
  await button('+ 添加').click()
  await page.getByPlaceholder('请输入联系人姓名').fill('小王')
  await page.getByPlaceholder('请输入手机号码').fill('13800138000')
  await failNext('/remind/forget/addPhone', { code: 1005 })
  await button('添加').click()
  await shows('操作失败，请重试')
  await expect.element(button('添加')).toBeEnabled()
  // After a refusal the form stays open with its input, ready for another try.
  await expect.element(page.getByPlaceholder('请输入联系人姓名')).toHaveValue('小王')
  await button('取消').click()

  // Switching off hides the preview but keeps the contacts: 小李 is still counted when it is on
  // again.
  await toggle('短信提醒').click()
  await expect.element(page.getByText('短信预览')).not.toBeInTheDocument()
  await toggle('短信提醒').click()
  await shows('提醒联系人（1）')
  await button('删除小李').click()
  // The first click only asks; this one confirms.
  await button('删除').click()
  await shows('暂无联系人，请点击"+ 添加"')
})

test('the sounds of this device are chosen one by one', async () => {
  await signInRegistered()
  await openScreen('/voiceSet')
  await expect.element(toggle('喝水打卡音效')).toBeChecked()
  await toggle('用药打卡音效').click()
  // Changing one sound stores both, the untouched one with its value of true.
  expect(localStore.readJson('voiceSet')).toEqual({ waterVoice: true, clockVoice: false })
  await toggle('用药打卡音效').click()
})

test('a visitor is told why there is no code for WeChat', async () => {
  await signInVisitor()
  await openScreen('/wechatReminder')
  await shows('请先注册账号，再绑定公众号')
})

test('the switch of WeChat notices turns when it is stored', async () => {
  await signInRegistered()
  await $post('/push/initSwitch', allOn)
  await openScreen('/wechatReminder')
  // The element is missing until the code has been fetched, so the check is repeated until the
  // image is there and has finished loading.
  await vi.waitFor(() => expect(page.getByAltText('绑定公众号的二维码').element()).toHaveProperty('complete', true))
  await failNext('/push/changeWxSwitch', { code: 1005 })
  await toggle('微信提醒').click()
  await shows('操作失败，请重试')
  await expect.element(toggle('微信提醒')).not.toBeChecked()
  await toggle('微信提醒').click()
  await expect.element(toggle('微信提醒')).toBeChecked()
  // Turning on WeChat notices leaves the reminders of medicines as they were.
  expect(await switches()).toMatchObject({ wxMessageSwitch: 0, remindOneSwitch: 0 })
})
