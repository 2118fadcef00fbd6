/*
 * Runs the medicine chest screen in a browser and checks both what it shows and what the backend
 * holds afterwards. As a rule a test signs in, prepares records by direct calls, opens the screen
 * and then works it by roles and visible names. Whose data is read depends on `token` and
 * `loginUser` in the local store, so tests with two people keep the first pair aside and put it
 * back later. `failNext` and `holdNext` act on the coming request to a path, so each has to be set
 * immediately before the step that sends it. Locator assertions retry by themselves, whereas the
 * plain helpers read once and need `vi.waitFor` when a change is still on its way.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { isYes } from '@/contract/core.ts'
import type { Medicine } from '@/contract/medicine.ts'
import type { RemindBody } from '@/contract/remind.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { addDays } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import {
  expireLogin,
  failNext,
  holdNext,
  signInMother,
  signInRegistered,
  signInVisitor,
} from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'

/**
 * Exact, so that a string doesn't also find longer names that contain it; a pattern is passed
 * where only the beginning is known.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * Not exact, because a tab's name can carry a count: '旅行药箱' also finds '旅行药箱 (0)'.
 */
const tab = (name: string | RegExp) => page.getByRole('tab', { name })
/**
 * Matches by contained text, so names within one test must not contain each other where a single
 * card is expected.
 */
const card = (name: string) => page.getByRole('listitem').filter({ hasText: name })
/**
 * A snapshot of the page in the order shown. It doesn't wait, so it belongs inside `vi.waitFor`
 * unless the list is known to be settled.
 */
const names = () => [...document.querySelectorAll('.medicine-area li strong')].map((name) => name.textContent)
const medicines = async (): Promise<Medicine[]> => (await $get('/medicine/findByCategory')).data!
/**
 * Reads the backend and not the screen. The `!` merely quiets the type checker: an unknown name
 * gives undefined, and the test fails at the first property read.
 */
const named = async (name: string) => (await medicines()).find(({ medicineName }) => medicineName === name)!
const chestNamed = async (name: string) =>
  (await $get('/medicine/getMedicineChestList')).data!.find(({ medicineChestName }) => medicineChestName === name)!

/**
 * Creates a medicine and its reminder plans for whoever is signed in, past the screen. An empty
 * object as a plan means one tablet daily at 08:00 from 2025-01-06; without any plan the medicine
 * is merely stored.
 */
async function addMedicine(
  medicine: Partial<Medicine> & { medicineName: string },
  ...plans: Partial<RemindBody>[]
): Promise<Medicine> {
  // The caller's fields come last and win. The default expiry is 400 days off, which keeps a
  // medicine from being listed for its date unless a test wants that.
  const { data } = await $post('/medicine/addMedicine', {
    medicineCount: 10,
    expirationDate: addDays(today.value, 400),
    unit: '片',
    ...medicine,
  })
  const takeUser = (await $get('/remind/takeUserList')).data![0]!.id
  // One after the other, not in parallel, so that the plans are created in the order given.
  for (const plan of plans) {
    const remind = {
      medicineName: medicine.medicineName,
      medicineId: data.data!.id,
      takeTime: '08:00',
      dose: '1',
      takeUser,
      remindTime: '2025-01-06',
    }
    await $post('/remind/addRemind', { ...remind, ...plan })
  }
  return data.data!
}

test('each medicine tells how long it lasts, and those that need attention stand together', async () => {
  await signInRegistered()
  // Two doses of 1.5 make 3 tablets a day: 7 cover today and tomorrow, and the one left over
  // doesn't make another day.
  await addMedicine({ medicineName: '明天服完', medicineCount: 7 }, { takeTime: '08:00;20:00', dose: '1.5' })
  await addMedicine({ medicineName: '不够一天', medicineCount: 1 }, { dose: '2' })
  await addMedicine({ medicineName: '停了', medicineCount: 5, expirationDate: addDays(today.value, 20) }, {})
  // Takes the last reminder in the list to be the one just added, so the pause has to come before
  // the next medicine gets its plans.
  await $post('/remind/pauseToggle', { id: (await $get('/remind/getRemindList1')).data!.at(-1)!.id })
  // Expiring today already counts as expired. Of its two plans just one is in force: the 10
  // tablets are expected to last 10 days below, where two plans would use them up in 5.
  await addMedicine({ medicineName: '过期还在服', expirationDate: today.value }, {}, { remindTimeEnd: '2025-02-01' })
  await addMedicine({ medicineName: '按需服用' }, { isAsNeed: '1' })
  await openScreen('/virtualMedicine')
  await expect.element(card('明天服完')).toHaveTextContent(/服用中.*余: 7 片.*可服至明天/)
  await expect.element(card('不够一天')).toHaveTextContent('余量不足')
  await expect.element(card('停了')).toHaveTextContent(/停服中.*近效期/)
  await expect.element(card('过期还在服')).toHaveTextContent(/可服至.*已过期/)
  // The pattern is anchored to show what is absent: between name and stock there is no 服用中, and no
  // last day follows, since use as needed can't be reckoned ahead.
  await expect.element(card('按需服用')).toHaveTextContent(/^按需服用余: 10 片有效期至/)

  // The two are 过期还在服 for its date and 停了 for its near expiry. 不够一天 is short for a day's dose, yet
  // isn't counted here.
  await tab('待处理 (2)').click()
  await expect.element(card('过期还在服')).toHaveTextContent('全部 · 未归类可服10天 (10 片) 已过期')
  await expect.element(card('停了')).toHaveTextContent('剩余：5 片')
  await button('筛选').click()
  await button('余量不足').click()
  await button('确认').click()
  await expect.element(tab('待处理 (0)')).toBeVisible()
  // Opening the filter again must show the choice in force. What is picked after that and then
  // cancelled must not change the empty list.
  await button('筛选').click()
  await expect.element(button('余量不足')).toHaveAttribute('aria-pressed', 'true')
  await button('服用中').click()
  await button('取消').click()
  await expect.element(page.getByText('暂无药品哦～')).toBeVisible()
})

test('the calculation behind the last day explains itself', async () => {
  await signInRegistered()
  // Doses pair with times by position: 1 at 08:00 and 2 at 20:00, so 3 a day.
  await addMedicine({ medicineName: '阿司匹林', medicineCount: 7 }, { takeTime: '08:00;20:00', dose: '1;2' })
  await openScreen('/virtualMedicine')
  await button('可服至明天').click()
  const sheet = page.getByRole('dialog', { name: '可服至日期计算' })
  await expect.element(sheet).toHaveTextContent('每天 · 08:00、20:00 · 按次 1片 / 2片（日 3片），01-06起')
  // The card names tomorrow, the last day fully covered, while the sheet goes on to the day the
  // stock reaches zero: 3 + 3 + 1 = 7 tablets over three days.
  await expect
    .element(sheet)
    .toHaveTextContent('可服至 后天共 3 天 · 累计服用 7 片，届时剩 0 片药品后天服完，请及时补充')
  // `Number` drops leading zeros, as the calendar's button names need it; the line below the
  // calendar has them, hence `padStart` there. After today's 3 tablets, 4 of the 7 remain.
  const [year, month, day] = today.value.split('-').map(Number)
  await sheet.getByRole('button', { name: `${month}月${day}日`, exact: true }).click()
  await expect
    .element(sheet)
    .toHaveTextContent(`${year}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')} · 服 3 片 · 剩 4 片`)
})

test('a top-up adds to what is there by then, once, also when its answer is lost', async () => {
  await signInRegistered()
  const { id } = await addMedicine({ medicineName: '退热贴', medicineCount: 2, medicineThreshold: 3 })
  // With '-1' stored, the screen opens on a list that 退热贴 is on with 2 left against a threshold of
  // 3, and that it leaves once it has 5.
  localStore.set('medicineIndex', '-1')
  await openScreen('/virtualMedicine')
  await button('补充').click()
  // The box was opened at 2, so three steps mean 3 more, not a fixed total of 5. With one left in
  // the backend by then, the result has to be 1 + 3 = 4.
  for (let step = 0; step < 3; step++) await button('增加').click()
  // Meanwhile somebody takes one.
  await $post('/medicine/updateMedicine', { id, medicineCount: 1 })
  // Set after the direct update above, which goes to the same path and would otherwise be the
  // request that fails. The change is carried out, but its answer doesn't arrive.
  await failNext('/medicine/updateMedicine', { lost: true, done: true })
  await button('确认').click()
  await vi.waitFor(async () => expect((await named('退热贴')).medicineCount).toBe(4))
  await expect.element(button('确认')).toBeEnabled()
  // He finds one more before he tries again.
  await button('增加').click()
  await button('确认').click()
  await expect.element(page.getByText('更新成功')).toBeVisible()
  // Four were added in all, and three of them are already stored: 1 + 4 = 5. Adding all four again
  // to the stored 4 would give 8.
  expect((await named('退热贴')).medicineCount).toBe(5)
  await expect.element(page.getByText('暂无药品哦～')).toBeVisible()
})

test('a slow top-up goes to its own medicine, and leaves the box of the next one open', async () => {
  await signInRegistered()
  await addMedicine({ medicineName: '甲', medicineCount: 1, medicineThreshold: 9 })
  // Near expiry puts 乙 on the same list, although its threshold of 0 would not bring it there with
  // one left.
  const expirationDate = addDays(today.value, 20)
  await addMedicine({ medicineName: '乙', medicineCount: 1, medicineThreshold: 0, expirationDate })
  localStore.set('medicineIndex', '-1')
  await openScreen('/virtualMedicine')
  await card('甲').getByRole('button', { name: '补充' }).click()
  await button('增加').click()
  // Holds the read of 甲's record that its confirmation waits for, so that its top-up is still
  // unfinished when the box for 乙 is opened.
  const release = await holdNext('/medicine/findById')
  await button('确认').click()
  await button('取消').click()
  await card('乙').getByRole('button', { name: '补充' }).click()
  await button('增加').click()
  await button('增加').click()
  await release()
  await expect.element(page.getByText('更新成功')).toBeVisible()
  // 乙 had 1 and got two steps. The success of 甲 must neither close this box nor reset its amount.
  await expect.element(page.getByRole('textbox', { name: '余量' })).toHaveValue('3')
  await button('确认').click()
  // Whoever wants to be warned only once it is used up still is not warned before.
  await vi.waitFor(async () => expect(await named('乙')).toMatchObject({ medicineCount: 3, medicineThreshold: 0 }))
  expect((await named('甲')).medicineCount).toBe(2)
})

test('when the chosen category is deleted, the list shows all medicines again', async () => {
  await signInRegistered()
  const { data: own } = await $post('/medicine/addCategory', { categoryName: '宠物' })
  await addMedicine({ medicineName: '驱虫药', category: own.data!.id })
  await addMedicine({ medicineName: '叶酸片' })
  await openScreen('/virtualMedicine')
  await button(/^宠物/).click()
  await vi.waitFor(() => expect(names()).toEqual(['驱虫药']))
  await button('编辑类别').click()
  await button('删除宠物').click()
  await button('确认').click()
  // Both are back: the filter is gone, and 驱虫药 has outlived its category.
  await vi.waitFor(() => expect(names()).toHaveLength(2))
})

// Nobody signs in here. The test leaves open which screen comes next, and asks only that the retry
// leads away from this one.
test('without a login the screen leads to where one is found', async () => {
  await openScreen('/virtualMedicine')
  await button('重试').click()
  await vi.waitFor(() => expect(router.currentRoute.value.path).not.toBe('/virtualMedicine'))
})

test('a shared chest shows its members and medicines; a late answer does not disturb the chest chosen since', async () => {
  await signInRegistered({ family: true })
  await openScreen('/virtualMedicine')
  // The answer for the first chest is kept back until another one is open, and so arrives for a
  // chest that is no longer chosen.
  const release = await holdNext('/medicine/getShareMedicineChestInfo')
  await tab(/全家共用药箱/).click()
  await tab(/出行小药包/).click()
  await expect.element(card('蒙脱石散')).toBeVisible()
  await release()
  await tab(/老家药箱/).click()
  await expect.element(card('铝碳酸镁咀嚼片')).toBeVisible()
  // The whole list is compared, so anything left behind by the late answer would show.
  expect(names()).toEqual(['铝碳酸镁咀嚼片'])
  await expect.element(page.getByLabelText('共享成员').getByLabelText('管理员')).toBeInTheDocument()
  await tab(/全家共用药箱/).click()
  await vi.waitFor(() => expect(names().sort()).toEqual(['碘伏消毒液', '莫匹罗星软膏']))
})

test('what could not be read says so, and can be read again', async () => {
  await signInRegistered({ family: ['medicines'] })
  // Just the first read fails; the retry meets a working backend.
  await failNext('/medicine/findByCategory', { status: 500 })
  await openScreen('/virtualMedicine')
  await expect.element(page.getByText('药箱没有加载出来')).toBeVisible()
  await button('重试').click()
  await expect.element(card('布洛芬混悬液')).toBeVisible()
})

test('a chest that is gone leaves all medicines, and every touch of a tag opens its chest', async () => {
  await signInRegistered({ family: ['medicines'] })
  // An id that belongs to no chest, as if the remembered one had been deleted.
  localStore.set('medicineIndex', '987654')
  await openScreen('/virtualMedicine')
  await expect.element(tab(/全部/)).toHaveAttribute('aria-selected', 'true')
  const { id } = await chestNamed('出行小药包')
  // The same address is pushed twice. The router ignores a push to the address it is already at,
  // so the screen has to clear the query after the first touch for the second to have an effect.
  for (let touch = 0; touch < 2; touch++) {
    // The name on the tag is out of date on purpose: the chest must be found by its id.
    await router.push({
      path: '/virtualMedicine',
      query: { nfc: 'medicineChest', medicineInfo: JSON.stringify({ id, medicineChestName: '旧名' }) },
    })
    await expect.element(tab(/出行小药包/)).toHaveAttribute('aria-selected', 'true')
    await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/virtualMedicine'))
    // Leaves the chest again, so that the next round can't pass on the selection of this one.
    await tab(/全部/).click()
  }
  // Not valid JSON: the screen has to stay on all medicines instead of failing.
  await router.push({ path: '/virtualMedicine', query: { nfc: 'medicineChest', medicineInfo: '{' } })
  await expect.element(tab(/全部/)).toHaveAttribute('aria-selected', 'true')
})

test('hiding and ordering categories in a shared chest leaves those of the user alone', async () => {
  await signInRegistered({ family: ['medicines'] })
  const { data: own } = await $post('/medicine/addCategory', { categoryName: '宠物' })
  const { data: second } = await $post('/medicine/addCategory', { categoryName: '花草' })
  await $post('/medicine/hideCategory', [{ categoryId: own.data!.id }])
  // Begins with a category of the user's own, which the shared chest doesn't list, so its place is
  // at stake when the order is saved from there.
  localStore.writeJson('cateSortOrder', [String(second.data!.id), '3', '1'])
  await openScreen('/virtualMedicine')
  await tab(/老家药箱/).click()
  await expect.element(card('铝碳酸镁咀嚼片')).toBeVisible()
  await button('编辑类别').click()
  await page.getByRole('switch', { name: '展示急救药' }).click()
  await button('完成').click()
  await expect.element(page.getByText('已保存')).toBeVisible()
  const hidden = (await $get('/medicine/getHideCategoryList')).data!.map(({ categoryId }) => String(categoryId))
  // Hiding 急救药 ('5') adds to the stored list. Had just the rows of this chest been saved, the
  // user's own hidden category would have come back into view.
  expect(hidden).toEqual([String(own.data!.id), '5'])
  expect(localStore.readJson('cateHideIds')).toEqual(hidden)
  expect(localStore.readJson('cateSortOrder')!.slice(0, 3)).toEqual([String(second.data!.id), '3', '1'])
})

test('the search asks for all medicines, looks through a chest by itself, and forgets the chosen category', async () => {
  await signInRegistered({ family: ['medicines'] })
  await openScreen('/virtualMedicine')
  await button(/^外伤处理/).click()
  await vi.waitFor(() => expect(names()).toHaveLength(2))
  const field = page.getByRole('searchbox')
  // 氯雷他定片 lies outside the chosen category, so finding it shows that the search has dropped that
  // choice.
  await field.fill('定片')
  await vi.waitFor(() => expect(names()).toEqual(['氯雷他定片']))
  await tab(/出行小药包/).click()
  await expect.element(page.getByText('暂无药品哦～')).toBeVisible()
  // The term must find its medicine among all of them even though a search request fails.
  await failNext('/medicine/searchByNameDistinct', { status: 500 })
  await field.fill('布洛芬')
  await tab(/全部/).click()
  await vi.waitFor(() => expect(names()).toEqual(['布洛芬混悬液']))

  // What is deleted is gone at once, though the backend can't be asked again.
  await field.fill('体温计')
  await vi.waitFor(() => expect(names()).toEqual(['电子体温计']))
  await button('电子体温计：更多操作').click()
  await button('删除').click()
  await failNext('/medicine/searchByNameDistinct', { status: 500 })
  // While the chest list is held back, no full reload can have finished, so the empty list comes
  // from the deletion itself.
  const release = await holdNext('/medicine/getMedicineChestList')
  await button('确认').click()
  await vi.waitFor(() => expect(names()).toEqual([]))
  await release()
})

test('a member leaves a chest that another one shares, and its log tells it', async () => {
  await signInRegistered({ family: true })
  const { id: medicineChestId } = await chestNamed('全家共用药箱')
  // Signing in as the mother replaces both entries; they are kept to speak as the owner again at
  // the end.
  const owner = { token: localStore.get('token')!, id: localStore.get('loginUser')! }
  const mother = await signInMother()
  localStore.set('userName', '李秀兰')
  await openScreen('/virtualMedicine')
  await expect.element(tab(/全家共用药箱/)).toBeInTheDocument()
  const target = tab(/全家共用药箱/).element()
  // No `touchend` follows: the finger stays down until the menu opens. The press must not select
  // the chest, which is checked below.
  target.dispatchEvent(
    new TouchEvent('touchstart', {
      bubbles: true,
      touches: [new Touch({ identifier: 1, target, clientX: 200, clientY: 80 })],
    }),
  )
  await expect.element(button('编辑名称')).toBeVisible()
  expect(tab(/全部/).element().ariaSelected).toBe('true')
  // She is a member and not the owner, so she can leave the chest but not end its sharing.
  expect(button('取消分享').query()).toBeNull()
  await button('退出药箱').click()
  await button('确认').click()
  await expect.element(tab(/全家共用药箱/)).not.toBeInTheDocument()
  // Back to the owner, who can still read the log of the chest that the mother has left.
  localStore.set('token', owner.token)
  localStore.set('loginUser', owner.id)
  await vi.waitFor(async () => {
    const { medicineChestRecordList } = (await $get('/medicine/getShareMedicineChestInfo', { medicineChestId })).data!
    const last = medicineChestRecordList.at(-1)!
    // `operatorName` holds her id; the name she goes by is inside `operatorType`, which
    // `readActivity` takes apart.
    expect(String(last.operatorName)).toBe(String(mother.id))
    expect(readActivity(last.operatorType)).toMatchObject({ type: 2, pushBy: '李秀兰' })
  })
})

test('a medicine that somebody else takes as well says that it will not last as long', async () => {
  await signInRegistered({ family: true })
  const { id: medicineChestId } = await chestNamed('全家共用药箱')
  const owner = { token: localStore.get('token')!, id: localStore.get('loginUser')! }
  const { id: medicineId } = await addMedicine({ medicineName: '钙片', medicineChestId }, {})
  // The counterpart: one plan has ended and the other is as needed, and nobody else takes it, so
  // its card must not mention other members.
  await addMedicine({ medicineName: '停了的', medicineChestId }, { remindTimeEnd: '2025-02-01' }, { isAsNeed: '1' })
  await signInMother()
  // The account's own person among those it keeps reminders for, so that the plan counts as the
  // mother's own intake.
  const takeUser = (await $get('/remind/takeUserList')).data!.find(({ isOneself }) => isYes(isOneself))!.id
  const own = { medicineName: '钙片', medicineId, takeTime: '08:00', dose: '1', takeUser, remindTime: '2025-01-06' }
  await $post('/remind/addRemindMedicine', own)
  localStore.set('token', owner.token)
  localStore.set('loginUser', owner.id)
  await openScreen('/virtualMedicine')
  await tab(/全家共用药箱/).click()
  await expect.element(card('钙片')).toHaveTextContent(/可服至.*其他成员也在服用/)
  // These checks read once, without retrying. They come after the positive one, when the cards of
  // this chest are already on the page.
  for (const name of ['碘伏消毒液', '停了的']) expect(card(name).element().textContent).not.toContain('其他成员')
})

test('a medicine that only a member takes is not deleted, and the backend says why', async () => {
  await signInRegistered({ family: true })
  const { id: medicineChestId } = await chestNamed('全家共用药箱')
  const owner = { token: localStore.get('token')!, id: localStore.get('loginUser')! }
  // Without a plan of the owner's, so that the mother's reminder alone has to prevent the
  // deletion.
  const { id: medicineId } = await addMedicine({ medicineName: '钙片', medicineChestId })
  await signInMother()
  const takeUser = (await $get('/remind/takeUserList')).data!.find(({ isOneself }) => isYes(isOneself))!.id
  const hers = { medicineName: '钙片', medicineId, takeTime: '08:00', dose: '1', takeUser, remindTime: '2025-01-06' }
  await $post('/remind/addRemindMedicine', hers)
  localStore.set('token', owner.token)
  localStore.set('loginUser', owner.id)
  await openScreen('/virtualMedicine')
  await tab(/全家共用药箱/).click()
  await button('钙片：更多操作').click()
  await button('删除').click()
  await button('确认').click()
  await expect.element(page.getByText('该药品已关联用药提醒，请先删除提醒')).toBeVisible()

  // Now the login has run out, and the deletion must end at the login screen rather than in a
  // message.
  await expireLogin()
  await button('碘伏消毒液：更多操作').click()
  await button('删除').click()
  await button('确认').click()
  await isAt('/login')
})

test.each([
  ['one’s own', '全家共用药箱', true],
  ['somebody else’s', '老家药箱', false],
])('in %s chest, categories can be ordered and hidden; added and deleted only in the first', async (_, name, isOwn) => {
  await signInRegistered({ family: true })
  const owner = { token: localStore.get('token')!, id: localStore.get('loginUser')! }
  await signInMother()
  // Both accounts get a category of this name, so its row is there in either chest and the two
  // cases differ just in the buttons.
  await $post('/medicine/addCategory', { categoryName: '宠物' })
  localStore.set('token', owner.token)
  localStore.set('loginUser', owner.id)
  await $post('/medicine/addCategory', { categoryName: '宠物' })
  await openScreen('/virtualMedicine')
  await tab(new RegExp(name)).click()
  await button('编辑类别').click()
  await expect.element(page.getByRole('switch', { name: '展示宠物' })).toBeVisible()
  expect([button('删除宠物').query(), button('添加类别').query()].map(Boolean)).toEqual([isOwn, isOwn])
})

test('medicines that were chosen before their new chest was made can still be moved there, and nothing else', async () => {
  await signInRegistered({ family: true })
  const { id } = await addMedicine({ medicineName: '晕车药' })
  await openScreen('/virtualMedicine')
  await expect.element(card('晕车药')).toBeVisible()
  const target = card('晕车药').getByRole('article').element()
  // A press without release, after which the card offers its checkbox.
  target.dispatchEvent(
    new TouchEvent('touchstart', {
      bubbles: true,
      touches: [new Touch({ identifier: 1, target, clientX: 200, clientY: 300 })],
    }),
  )
  await card('晕车药').getByRole('checkbox').click()
  await button('移动').click()
  await button('添加药箱').click()
  await page.getByRole('textbox', { name: '药箱名称' }).fill('旅行药箱')
  await button('妈妈').click()
  await button('确认').click()
  // The new chest is opened at once and is empty, while 晕车药 remains chosen from the list before.
  await expect.element(tab('旅行药箱 (0)')).toHaveAttribute('aria-selected', 'true')
  // 晕车药 isn't in the chest now shown, so deleting must find nothing ticked. Moving, next, must
  // still have it.
  await button('删除').click()
  await expect.element(page.getByText('请勾选需要删除的药品~')).toBeVisible()
  await button('移动').click()
  // Two tabs bear this name by now, and `last()` takes the later in the page. Its selection has to
  // survive the making of a category.
  await expect.element(tab('旅行药箱').last()).toHaveAttribute('aria-selected', 'true')
  await button('新增').click()
  await page.getByPlaceholder('请输入类别').fill('路上')
  await button('确认').click()
  await expect.element(tab('旅行药箱').last()).toHaveAttribute('aria-selected', 'true')
  await button('路上').last().click()
  await button('确认').click()
  const { id: medicineChestId } = await chestNamed('旅行药箱')
  await vi.waitFor(async () =>
    expect((await medicines()).find((medicine) => medicine.id === id)).toMatchObject({ medicineChestId }),
  )
})

test('a visitor with two medicines is asked to register before he adds the third', async () => {
  await signInVisitor()
  await addMedicine({ medicineName: '甲' })
  await openScreen('/virtualMedicine')
  await expect.element(card('甲')).toBeVisible()
  await button('添加药品').click()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/addVirtualMedicine?medicineChestId=0'))
  await addMedicine({ medicineName: '乙' })
  // The second medicine was added past the screen, which has to be told that its data is out of
  // date before it is shown again.
  tellScreens('chest')
  await router.push('/virtualMedicine')
  await expect.element(card('乙')).toBeVisible()
  await button('添加药品').click()
  const store = useAppStore()
  // With two medicines the visitor isn't taken to the form. The store asks for registration and
  // keeps the address he was going to.
  expect(store.bindTouch).toBe(true)
  expect(store.registerData).toMatchObject({ routePath: '/addVirtualMedicine?medicineChestId=0', mode: 'interrupt' })
  // Closes the request in the shared store, so that it doesn't stay open after this test.
  store.setBindTouch(false)
})
