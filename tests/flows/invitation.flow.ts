/*
 * Plays an invitation to a shared medicine chest from both sides. The owner acts through the API
 * alone, while the guest answers in the page. In the end the owner's view of the chest must show
 * one joining and two members.
 */
import { expect, test } from 'vitest'
import type { MedicineChest, ShareChestInfo } from '../../src/contract/medicine.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

test('an invitation answered from its notice opens the chest to its new member, and the owner reads who has joined', async () => {
  const [owner, guest] = await Promise.all([newLogin({ registered: true }), newLogin({ registered: true })])
  // Ties the owner's token to each call, so that it cannot be mixed up with the session of the
  // guest in the page.
  const ownerApi = <Data>(path: string, body?: object) => api<Data>(owner.token!, path, body)
  await ownerApi('/medicine/addMedicineChest', { medicineChestName: '外婆的药箱', type: 2 })
  // The id is needed for the invitation and is looked up by name in the owner's list.
  const chest = (await ownerApi<MedicineChest[]>('/medicine/getMedicineChestList')).find(
    ({ medicineChestName }) => medicineChestName === '外婆的药箱',
  )!
  await ownerApi(`/medicine/inviteMedicineUser?medicineChestId=${chest.id}&phone=${guest.phone}`, {})

  const page = await openApp({ shell: 'Android', stored: guest })
  await page.getByRole('button', { name: /^消息/ }).tap()
  // Limits the buttons below to this one notice, whatever else the list holds.
  const notice = page.getByRole('listitem').filter({ hasText: '外婆的药箱' })
  // Nobody joins twice, however often he taps.
  await notice.getByRole('button', { name: '同意' }).dblclick()
  await page.getByText('你已同意邀请').waitFor()
  await notice.getByRole('button', { name: '同意' }).waitFor({ state: 'detached' })

  await page.getByRole('button', { name: '返回' }).tap()
  await page.getByRole('button', { name: '药箱', exact: true }).tap()
  await page.getByRole('tab', { name: /外婆的药箱/ }).waitFor()
  const info = () => ownerApi<ShareChestInfo>(`/medicine/getShareMedicineChestInfo?medicineChestId=${chest.id}`)
  // operatorType is itself JSON text and has to be parsed. The list must hold exactly one entry:
  // had the double tap joined twice, [6, 6] would fail. Polling gives the record time to appear.
  await expect
    .poll(async () => (await info()).medicineChestRecordList.map(({ operatorType }) => JSON.parse(operatorType).type))
    .toEqual([6])
  expect((await info()).userList).toHaveLength(2)
})
