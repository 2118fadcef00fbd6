/*
 * Drives the medicine lists, the search and the chest page in a real browser, and compares what
 * they show with what the backend has stored. Each test starts from a newly signed-in account,
 * prepares its data by requests of its own, then opens a screen and works it by visible names.
 * What appears after a request is awaited by retrying assertions. Plain reads of the page or of
 * local storage do not wait, so they come after something that proves the screen is ready.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Medicine } from '@/contract/medicine.ts'
import { addDays } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { $routPush, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInMother, signInRegistered } from '../../tests/setup/account.ts'
import { back } from '../../tests/setup/back.ts'
import { isAt, openScreen } from '../../tests/setup/openScreen.ts'

/** The lists of medicines beside the chest tab, and the page of the chests themselves. */

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const shows = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible()
/**
 * Gives the cards in page order at this very moment, so a list that may still change has to be
 * polled with `vi.waitFor`.
 */
const names = () => [...document.querySelectorAll('.medicine-card strong')].map((name) => name.textContent)
const medicines = async (): Promise<Medicine[]> => (await $get('/medicine/findByCategory')).data!
const chestNamed = async (name: string) =>
  (await $get('/medicine/getMedicineChestList')).data!.find(({ medicineChestName }) => medicineChestName === name)!

async function pressLong(element: Element): Promise<void> {
  const touch = new Touch({ identifier: 1, target: element, clientX: 50, clientY: 50 })
  element.dispatchEvent(new TouchEvent('touchstart', { bubbles: true, touches: [touch] }))
  // The finger stays down for 550 ms before it is lifted; an earlier touchend could count as a
  // tap.
  await new Promise((resolve) => window.setTimeout(resolve, 550))
  element.dispatchEvent(new TouchEvent('touchend', { bubbles: true, cancelable: true, changedTouches: [touch] }))
}

beforeEach(async () => {
  await signInRegistered({ family: true })
})

test('a category lists its medicines, whatever the chest; what the search has hidden since it was chosen is not deleted', async () => {
  const add = (medicineName: string, days: number) =>
    $post('/medicine/addMedicine', {
      medicineName,
      category: 7,
      medicineCount: 1,
      expirationDate: addDays(today.value, days),
    })
  await add('创可贴', 200)
  await add('棉签', 300)
  await add('耳温枪', 500)
  await openScreen('/checkVirtualList', { classId: '7', label: '医疗工具' })
  // The three added above and the thermometer that the account already has.
  await shows('医疗工具(4)')
  await button('筛选').click()
  await page.getByRole('radio', { name: '药品保质期' }).click()
  await page.getByRole('radio', { name: '降序' }).click()
  await button('确认').click()
  // Descending puts the nearest expiry first: 200, 300, then 500 days.
  await vi.waitFor(() => expect(names()).toEqual(['创可贴', '棉签', '耳温枪', '电子体温计']))
  await button('棉签：更多操作').click()
  await button('删除').click()
  await button('确认').click()
  await shows('医疗工具(3)')
  expect(names()).toEqual(['创可贴', '耳温枪', '电子体温计'])

  await button('批量操作').click()
  // Going back ends selection mode first and leaves the screen open, as the path checked below
  // shows.
  await back()
  await expect.element(button('全选')).not.toBeInTheDocument()
  await isAt('/checkVirtualList')
  await button('批量操作').click()
  await button('全选').click()
  // All three are chosen by now. The search leaves one row, and a deletion takes just the chosen
  // rows that are still shown, so the count falls from 3 to 2 and not to 0.
  await page.getByRole('searchbox').fill('枪')
  await vi.waitFor(() => expect(names()).toEqual(['耳温枪']))
  await button('删除').click()
  await button('确认').click()
  await shows('医疗工具(2)')
  // Asks the backend, since the list on screen is still narrowed by the search. Sorting makes the
  // stored order irrelevant.
  expect(
    (await medicines())
      .filter(({ category }) => category === 7)
      .map(({ medicineName }) => medicineName)
      .sort(),
  ).toEqual(['创可贴', '电子体温计'])
  expect(localStore.get('isVirtual')).toBe('true')
})

test('another category leaves a medicine in its chest; on to a chest that was made for the move, the question says so', async () => {
  const { id: medicineChestId } = await chestNamed('客厅药箱')
  const thermometer = async () => (await medicines()).find(({ medicineName }) => medicineName === '电子体温计')
  // Needed before each move, because a successful one ends selection mode and drops the choice.
  const begin = async () => {
    await button('批量操作').click()
    await button('全选').click()
    await button('移动').click()
  }
  await openScreen('/checkVirtualList', { classId: '7', label: '医疗工具' })
  await shows('医疗工具(1)')
  await begin()
  // The sheet opens at the chest that all chosen medicines share.
  await expect.element(page.getByRole('tab', { name: '客厅药箱' })).toHaveAttribute('aria-selected', 'true')
  await button(/^医疗工具/).click()
  // The short question appears because the target chest equals the present one; the chest id must
  // then come back unchanged.
  await shows('确定移到此类别?')
  await button('确认').click()
  await shows('操作成功~')
  expect(await thermometer()).toMatchObject({ category: 7, medicineChestId })

  await begin()
  await button('添加药箱').click()
  await page.getByRole('textbox', { name: '药箱名称' }).fill('旅行药箱')
  await button('确认').click()
  // Making a chest switches to it, yet the thermometer chosen before must still be the one that
  // moves.
  await expect.element(page.getByRole('tab', { name: '旅行药箱' })).toHaveAttribute('aria-selected', 'true')
  await button(/^医疗工具/).click()
  await shows('药品将离开现在的药箱，移到「旅行药箱」，类别为「医疗工具」。')
  await button('确认').click()
  const { id: newChest } = await chestNamed('旅行药箱')
  // Polled, because the click on the confirm button returns before the move has been stored.
  await vi.waitFor(async () => expect(await thermometer()).toMatchObject({ medicineChestId: newChest }))
})

test('a member sees what has a category of his own, or none, as not filed; in a shared chest nothing moves out', async () => {
  const { data: own } = await $post('/medicine/addCategory', { categoryName: '我的' })
  const { id } = await chestNamed('老家药箱')
  const { data: added } = await $post('/medicine/addMedicine', {
    medicineName: '红花油',
    category: own.data!.id,
    medicineChestId: id,
  })
  // Without a stored medicine the list below would be empty for the wrong reason.
  expect(added.data).toBeTruthy()
  await signInMother()
  // The medicine is stored under the owner's category, but the member looks for it under "-1".
  await openScreen('/checkVirtualList', { classId: '-1', label: '未归类', medicineChestId: String(id) })
  await shows('未归类(1)')
  expect(names()).toEqual(['红花油'])
  await pressLong(page.getByText('红花油').element())
  await expect.element(page.getByRole('checkbox', { name: '红花油' })).toBeChecked()
  // An absent button is found at once, without waiting; the ticked checkbox above proves that
  // selection mode is already on.
  expect(button('移动').query()).toBeNull()
})

test.each(['/medicine/findByCategory', '/medicine/getMedicineChestList'])(
  'a category that could not be read does not look empty: %s',
  async (path) => {
    // Has to come before `failNext`: it reads the chest list itself and would use up the failure
    // meant for the screen.
    const { id } = await chestNamed('客厅药箱')
    await failNext(path, { status: 500 })
    await openScreen('/checkVirtualList', { classId: '1', label: '退烧止疼', medicineChestId: String(id) })
    await shows('退烧止疼没有加载出来')
    // The failure was for one request, so the second attempt succeeds.
    await button('重试').click()
    await shows('布洛芬混悬液')
  },
)

test('the search keeps its words, goes on after a medicine was looked at, and begins anew from a tab', async () => {
  // 25 words are more than the history keeps; opening the screen cuts them to 20.
  localStore.writeJson(
    'medicineHistoryRecord',
    Array.from({ length: 25 }, (_, at) => `词${at}`),
  )
  await openScreen('/searchMedicine')
  await expect.element(page.getByRole('searchbox')).toHaveFocus()
  expect(localStore.readJson('medicineHistoryRecord')).toHaveLength(20)
  await page.getByRole('searchbox').fill('布洛芬')
  await button('搜索').click()
  await vi.waitFor(() => expect(names()).toEqual(['布洛芬混悬液']))
  // The new word goes in front, and "词0", the first until now, becomes the second.
  expect(localStore.readJson('medicineHistoryRecord')!.slice(0, 2)).toEqual(['布洛芬', '词0'])

  await button(/^布洛芬混悬液 ?余/).click()
  await isAt('/addVirtualMedicine')
  router.back()
  await isAt('/searchMedicine')
  // Returning from the medicine keeps the result, whereas leaving for the tab and entering again
  // starts with the history.
  expect(names()).toEqual(['布洛芬混悬液'])
  router.back()
  await isAt('/remindMeds')
  await $routPush('/searchMedicine')
  await button('布洛芬').click()
  await vi.waitFor(() => expect(names()).toEqual(['布洛芬混悬液']))
  await page.getByRole('searchbox').fill('')
  await button('清空搜索历史').click()
  // Clearing removes the key itself and does not store an empty list.
  expect(localStore.has('medicineHistoryRecord')).toBe(false)
})

test('a medicine that the search finds is in use only while a plan of it runs, and can be deleted after that', async () => {
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  // Both plans began nine days ago. The first has no end and still runs; the second ended two days
  // ago, so it no longer blocks a deletion.
  const plan = { takeUser, takeTime: '08:00', dose: '1', unit: '片', remindTime: addDays(today.value, -9) }
  await $post('/remind/addRemind', { ...plan, medicineName: '薄荷片' })
  await $post('/remind/addRemind', { ...plan, medicineName: '薄荷膏', remindTimeEnd: addDays(today.value, -2) })
  await openScreen('/searchMedicine')
  await page.getByRole('searchbox').fill('薄荷')
  await button('搜索').click()
  const card = (name: string) => page.getByRole('listitem').filter({ hasText: name })
  await expect.element(card('薄荷片')).toHaveTextContent('服用中')
  await expect.element(card('薄荷膏')).not.toHaveTextContent('服用中')
  await button('薄荷膏：更多操作').click()
  // The deletion is carried out but its answer is lost. Success can then be told only by reading
  // the lists again and finding the medicine gone.
  await failNext('/medicine/deleteMedicine', { lost: true, done: true })
  await button('删除').click()
  await button('确认').click()
  await shows('删除成功')
  await vi.waitFor(() => expect(names()).toEqual(['薄荷片']))
})

test('the chests are managed on a page of their own', async () => {
  await openScreen('/medicineManager')
  const chest = (name: string) => page.getByRole('listitem').filter({ hasText: name })
  await expect.element(chest('全家共用药箱')).toHaveTextContent('全家共用药箱共享22')
  await pressLong(chest('家庭药箱').element())
  await pressLong(chest('老家药箱').element())
  await shows('退出药箱')
  // Checked once the menu shows the entry for leaving, so a menu not yet drawn cannot pass for one
  // without this button.
  expect(button('取消共享').query()).toBeNull()
  await button('取消').click()

  await pressLong(chest('出行小药包').element())
  await button('删除药箱').click()
  await shows('确定执行此操作?')
  await button('确认').click()
  await shows('删除成功')
  await expect.element(chest('出行小药包')).not.toBeInTheDocument()

  await button('新建药箱').click()
  await page.getByPlaceholder('请输入药箱名称').fill('家庭药箱')
  await button('确认').click()
  await shows('药箱名称已存在！')
  // The refused name leaves the dialog open, so the field is simply filled again.
  await page.getByPlaceholder('请输入药箱名称').fill('车上')
  await button('确认').click()
  await expect.element(chest('车上')).toBeVisible()
  expect(await chestNamed('车上')).toMatchObject({ type: 2 })
})
