/*
 * Follows medicines and reminders across screens that are opened the way the phone's cards open
 * them. One test takes a photo to a medicine and on to the log that another family member reads;
 * the other takes a deleted reminder back to the list and to the phone. Preparation goes through
 * the API, the step under test through the screen, and the outcome is read from the server, the
 * sandbox phone or a second page.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ShellName } from '../../src/contract/native.ts'
import type { Medicine, MedicineChest } from '../../src/contract/medicine.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { memberLogin, newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * The address is handed over as an argument, because the function runs in the page and cannot see
 * variables of the test.
 */
const openScreen = (page: Page, path: string) => page.evaluate((address) => window.sandboxPhone.tapCard(address), path)
const family = () => newLogin({ registered: true, family: true })

test('a photo becomes a medicine in a shared chest, and the other member reads it in the log', async () => {
  const login = await family()
  const chests = await api<MedicineChest[]>(login.token!, '/medicine/getMedicineChestList')
  const { id } = chests.find(({ medicineChestName }) => medicineChestName === '全家共用药箱')!

  const page = await openApp({ shell: 'HOM', path: '/remindMeds', stored: login, phone: { token: login.token } })
  // The list must stand before the card is tapped, so that the new screen is opened from a running
  // app.
  await page.getByRole('listitem').first().waitFor()
  await openScreen(page, `/addVirtualMedicine?medicineChestId=${id}`)
  await button(page, /^药箱.*全家共用药箱/).waitFor()
  await button(page, '添加照片').tap()
  await button(page, '确定').tap()
  await button(page, '识别').tap()
  const name = page.getByPlaceholder('请输入药物名称')
  // The name comes from the recognition and is not known beforehand. The test waits until the
  // field is filled and uses whatever is there from then on.
  await expect.poll(() => name.inputValue()).not.toBe('')
  const medicineName = await name.inputValue()
  await button(page, '保存').tap()
  // The form closes after the save; reading the chest earlier could miss the new medicine.
  await name.waitFor({ state: 'detached' })
  const lying = await api<Medicine[]>(login.token!, `/medicine/findByCategory?medicineChestId=${id}`)
  const added = lying.filter((medicine) => medicine.medicineName === medicineName)
  expect(added).toHaveLength(1)
  // The icon is cut from the photo, which is kept as well.
  expect([added[0]!.picture.split(';').length, added[0]!.image.includes('medicine')]).toEqual([1, false])

  // The second member has a login and a page of her own, so the log entry must have come by way of
  // the server.
  const hers = await memberLogin(login, '妈妈')
  const other = await openApp({
    shell: 'Android',
    path: `/shareMember?medicineChestId=${id}&type=1`,
    stored: hers,
    phone: { token: hers.token },
  })
  await other.getByText(new RegExp(`增加了药品 ${medicineName}`)).waitFor()
})

test.each<ShellName>(['HOM', 'IOS'])(
  'a deleted reminder comes back from the recycle bin, and %s reminds of it again',
  async (shell) => {
    const login = await family()
    const token = login.token!
    const [{ id: takeUser }] = await api<[{ id: number }]>(token, '/remind/takeUserList')
    const plan = {
      medicineName: '华法林',
      takeTime: '08:00;20:00',
      dose: '1',
      unit: '片',
      takeUser,
      remindTime: '2025-01-06',
      remindWay: '2,3',
    }
    // These four ids are written into the record only. They stand for entries from before the
    // deletion, which the restored reminder must replace with those the phone really holds.
    const { id } = await api<Remind>(token, '/remind/addRemind', {
      ...plan,
      calendarId: '901,902',
      localhostId: '903,904',
    })
    await api(token, '/remind/deleteRemind', { id })

    const page = await openApp({
      shell,
      path: '/remindMeds',
      stored: login,
      phone: { token, notifications: 'granted' },
    })
    await page.getByRole('listitem').first().waitFor()
    await openScreen(page, '/recycleBin')
    await button(page, '恢复华法林').tap()
    await page.getByText('已恢复，提醒回到提醒列表').waitFor()

    const held = () =>
      page.evaluate(() => {
        // Other reminders of the family may ring on this phone as well, so entries are picked by
        // the medicine in their title.
        const idsOf = (entries: { id: string; title: string }[]) =>
          entries
            .filter(({ title }) => title.includes('华法林'))
            .map((entry) => entry.id)
            .join()
        return { calendarId: idsOf(window.sandboxPhone.calendar), localhostId: idsOf(window.sandboxPhone.reminders) }
      })
    // Two times a day need two reminders. Splitting an empty text still gives one part, so 2 is
    // reached only when both ids are there.
    await expect.poll(async () => (await held()).localhostId.split(',').length).toBe(2)
    const record = async () => (await api<Remind[]>(token, '/remind/getRemindList1')).find((remind) => remind.id === id)
    // The phone is read once and the record is polled until it names the same ids, since it is
    // written after the entries are made.
    await expect.poll(record).toMatchObject(await held())

    await page.goBack()
    await page.locator('.remindMeds').getByText('华法林').first().waitFor()
  },
)
