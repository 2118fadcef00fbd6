/*
 * Opens the edit drawer on a medicine of a signed-in family and checks the stored medicine as well
 * as the events the drawer sends. `open` picks the medicine from the backend, lets a test prepare
 * something, and only then shows the drawer. Changes made behind the drawer's back show that a
 * save sends what the user changed and leaves the rest as it is stored.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, reactive } from 'vue'
import type { Medicine } from '@/contract/medicine.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { failNext, signInRegistered } from '../../../../tests/setup/account.ts'
import { openOnScreen } from '../../../../tests/setup/onScreen.ts'
import { hostedBy } from '../../../../tests/setup/phone.ts'
import MedicineEditDrawer from './MedicineEditDrawer.vue'

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
const medicines = async (): Promise<Medicine[]> => (await $get('/medicine/findByCategory', {})).data!
const stored = async (id: number) => (await $get('/medicine/findById', { id })).data!

/** Opens the drawer for the first medicine that the family has of the kind wanted. */
async function open(
  isWanted: (medicine: Medicine) => unknown = () => true,
  before?: (medicine: Medicine) => Promise<unknown>,
) {
  // `before` runs between reading the medicine and opening the drawer. What it changes is seen by
  // the drawer, while the returned `medicine` keeps the earlier values. It is also the place to
  // let the drawer's first request fail.
  await signInRegistered({ family: true })
  const medicine = (await medicines()).find(isWanted)!
  await before?.(medicine)
  // Both callbacks write into one list, so a test can check their order as well as their number.
  const events: string[] = []
  const props = { medicineId: medicine.id, onSaved: () => events.push('saved'), onClose: () => events.push('close') }
  await openOnScreen(MedicineEditDrawer, { visible: true, ...props })
  return { medicine, events }
}

test('what the user has changed is stored, the log of the shared chest tells it, and the list is told before the drawer closes', async () => {
  const { medicine, events } = await open(({ medicineChestName }) => medicineChestName === '全家共用药箱')
  await button(/点击修改名称/).click()
  // Spaces alone count as an empty name. The input stays open, and the next name is confirmed with
  // Enter instead of the button.
  await page.getByRole('textbox', { name: '药品名称' }).fill('  ')
  await button('确定').click()
  await shows('药品名称不能为空')
  await page.getByRole('textbox', { name: '药品名称' }).fill('碘伏 100ml')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('textbox', { name: '药品名称' })).not.toBeInTheDocument()
  await button('换图标').click()
  await button('滴液').click()
  // The stock changes in the backend while the drawer is open. The save must not put the old
  // number back, as the user touched only the name and the icon.
  await $post('/medicine/updateMedicine', { id: medicine.id, medicineCount: 7 })
  await button('保存').click()
  await vi.waitFor(() => expect(events).toEqual(['saved', 'close']))
  expect(await stored(medicine.id)).toMatchObject({
    medicineName: '碘伏 100ml',
    image: 'medicine_10.png',
    medicineCount: 7,
  })
  const { medicineChestId } = medicine
  // The log entry may come after the drawer has closed, so the log is read until its last entry
  // fits.
  await vi.waitFor(async () => {
    const { medicineChestRecordList } = (await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })).data!
    expect(readActivity(medicineChestRecordList.at(-1)!.operatorType)).toMatchObject({ type: 4, text: '碘伏 100ml' })
  })
})

test('closing asks only about changes, and what is given up is not stored', async () => {
  const { medicine, events } = await open()
  await button('补充').click()
  await page.getByPlaceholder('请输入补充数量').fill('2,5')
  await button('确认').click()
  // Escape and the close button must both ask while the supplement is unsaved. The first question
  // is answered by going on, the second by giving up.
  await userEvent.keyboard('{Escape}')
  await button('继续编辑').click()
  await button('关闭').click()
  await button('放弃修改').click()
  // No `saved` may come before `close`, since nothing was stored.
  await vi.waitFor(() => expect(events).toEqual(['close']))
  expect((await stored(medicine.id)).medicineCount).toBe(medicine.medicineCount)
})

test('a threshold is set as a share of the stock, and without one only an empty stock warns', async () => {
  // The medicine picked already has a threshold, so the 0 at the end can only come from clearing
  // it. The stock is set to 30 first, which makes an amount of 6 read as 20%.
  const { medicine } = await open(
    ({ medicineThreshold }) => medicineThreshold,
    ({ id }) => $post('/medicine/updateMedicine', { id, medicineCount: 30 }),
  )
  await button(/^余量阈值/).click()
  const amount = page.getByPlaceholder('请输入数量')
  await amount.fill('6')
  await expect.element(page.getByRole('status').getByText('20%')).toBeVisible()
  await amount.fill('')
  await button('确认').click()
  await shows('你未设置预警阈值，仅在余量为0时通知你')
  await expect.element(button(/^余量阈值/)).toHaveTextContent('默认10%')
  await button('补充').click()
  await page.getByPlaceholder('请输入补充数量').fill('40')
  await button('确认').click()
  await button('保存').click()
  // 30 and the supplement of 40 make 70. The threshold must stay 0 and not be worked out anew from
  // the larger stock.
  await vi.waitFor(async () =>
    expect(await stored(medicine.id)).toMatchObject({ medicineCount: 70, medicineThreshold: 0 }),
  )
})

test('the reminders of the medicine show, and a medicine that could not be read can be read again', async () => {
  const { medicine } = await open(
    ({ remindCount }) => remindCount,
    () => failNext('/medicine/findById', { code: 1005 }),
  )
  await shows('药品没有加载出来')
  await expect.element(button('保存')).not.toBeInTheDocument()
  await button('重试').click()
  await shows(medicine.medicineName)
  await shows(/服用中 · /)
})

test('a medicine whose chest is gone needs another one', async () => {
  const { medicine, events } = await open(({ medicineChestId }) => medicineChestId)
  await shows(medicine.medicineName)
  // Set after the medicine is shown, so it answers the read of the chests that saving causes. The
  // list it gives no longer has the medicine's chest.
  await failNext('/medicine/getMedicineChestList', {
    data: [{ id: 5, medicineChestName: '别的药箱', type: 1, createBy: 1, medicineCount: 0 }],
  })
  await button('保存').click()
  await shows('所属药箱已被删除或不再共享，请重新选择药箱后保存')
  // Neither event may come: the drawer stays open so that another chest can be chosen.
  expect(events).toEqual([])
})

test('what was added to one medicine stays out of the next one, and new icons stand first', async () => {
  await signInRegistered({ family: true })
  hostedBy('Android')
  const [first, second] = await medicines()
  // One drawer stays mounted while its props change, since leftovers from the first medicine could
  // only survive in the same instance.
  const shown = reactive({ visible: true, medicineId: first!.id })
  await openOnScreen(
    defineComponent(() => () => h(MedicineEditDrawer, shown)),
    {},
  )
  await button(/添加照片$/).click()
  await expect.element(button('删除照片')).toBeVisible()

  const makeIcon = async () => {
    await button('换图标').click()
    await button('拍照上传').click()
    await button('确定').click()
  }
  await makeIcon()
  await vi.waitFor(() => expect(button('自定义').elements()).toHaveLength(1))
  await button('返回').click()
  await makeIcon()
  // The count alone does not tell the order. The newest icon is the chosen one, so the pressed
  // state of the first button shows that it stands in front.
  await vi.waitFor(() => expect(button('自定义').elements()).toHaveLength(2))
  await expect.element(button('自定义').first()).toHaveAttribute('aria-pressed', 'true')

  shown.visible = false
  // Lets the drawer see that it was closed. Without this step both changes would be merged into
  // one update, and `visible` would never appear as false.
  await nextTick()
  Object.assign(shown, { visible: true, medicineId: second!.id })
  await shows(second!.medicineName)
  await button('保存').click()
  await shows('修改成功')
  // The photo and the icons made for the first medicine were not saved, and nothing of them may
  // reach the second.
  expect(await stored(second!.id)).toMatchObject({ picture: second!.picture, image: second!.image })
})

test('a photo of the pack is kept, and the picture of the medicine stays', async () => {
  const { medicine, events } = await open(undefined, async () => hostedBy('Android'))
  await button(/添加照片$/).click()
  await expect.element(button('删除照片')).toBeVisible()
  await button('保存').click()
  await vi.waitFor(() => expect(events).toEqual(['saved', 'close']))
  const { picture, thumbnail } = await stored(medicine.id)
  // The new photo becomes `picture`, while `thumbnail` keeps the value it had before.
  expect([picture, thumbnail]).toEqual([expect.stringMatching(/png$/), medicine.thumbnail])
})
