/*
 * Moves two medicines from one chest of a family to a shared one and then deletes from there,
 * checking each step against the server. The steps build on each other: the deletions need the
 * moved medicines, and the last part needs the one medicine that was left over. Selection mode is
 * entered by a long press and stays on between deletions.
 */
import { expect, test } from 'vitest'
import type { MedicineChest, ShareChestInfo } from '../../src/contract/medicine.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import { pressLong } from '../setup/pressLong.ts'

test('several medicines move into a shared chest at once; one that a reminder needs is not deleted with them', async () => {
  const login = await newLogin({ registered: true, family: true })
  const token = login.token!
  const page = await openApp({ path: '/virtualMedicine', stored: login })
  const card = (name: string) => page.getByRole('listitem').filter({ hasText: name })
  const choose = (name: string) => page.getByRole('checkbox', { name }).tap()
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap()

  await page.getByRole('tab', { name: /客厅药箱/ }).tap()
  await pressLong(page, card('电子体温计').getByText('电子体温计'))
  await choose('电子体温计')
  await choose('氨氯地平片')
  await tap('移动')
  const sheet = page.getByRole('dialog', { name: '移动到' })
  await sheet.getByRole('tab', { name: '全家共用药箱' }).tap()
  await sheet.getByRole('button', { name: /^其他/ }).tap()
  await tap('确认')
  await card('电子体温计').waitFor({ state: 'detached' })
  const chest = (await api<MedicineChest[]>(token, '/medicine/getMedicineChestList')).find(
    ({ medicineChestName }) => medicineChestName === '全家共用药箱',
  )!
  const shared = () => api<ShareChestInfo>(token, `/medicine/getShareMedicineChestInfo?medicineChestId=${chest.id}`)
  expect((await shared()).medicineList.filter(({ categoryName }) => categoryName === '其他')).toHaveLength(2)
  // The log keeps its details as JSON text, and both names stand in one record, joined by a
  // semicolon. The record is polled, as it may come after the move itself.
  const moved = { type: 8, text: '电子体温计;氨氯地平片', categoryName: '其他分类' }
  await expect
    .poll(async () => JSON.parse((await shared()).medicineChestRecordList.at(-1)!.operatorType))
    .toMatchObject(moved)

  // The count in the tab name is four: the two that were moved and two that lay there already.
  await page.getByRole('tab', { name: '全家共用药箱 (4)' }).tap()
  await pressLong(page, card('电子体温计').getByText('电子体温计'))
  await page.getByRole('button', { name: '移动' }).waitFor({ state: 'detached' })
  await tap('全选')
  await tap('删除')
  const refusal = page.getByRole('dialog').filter({ hasText: '该药品已关联用药提醒' })
  await refusal.getByRole('button', { name: '取消' }).tap()
  await refusal.waitFor({ state: 'hidden' })
  // Everything is selected at this point, so this tap takes the medicine out of the selection and
  // the other three can go.
  await choose('氨氯地平片')
  await tap('删除')
  await tap('确认')
  await card('电子体温计').waitFor({ state: 'detached' })
  expect((await shared()).medicineList.map(({ medicineName }) => medicineName)).toEqual(['氨氯地平片'])

  // Now the tap selects it again, alone, and the refusal offers the way to the reminders.
  await choose('氨氯地平片')
  await tap('删除')
  await tap('去处理')
  await page.waitForURL((url) => url.hash === '#/remindMeds')
})
