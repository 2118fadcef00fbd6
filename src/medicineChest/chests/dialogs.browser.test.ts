/*
 * Drives the chest and category dialogs in a browser, then compares what `onSaved` received with
 * what the backend holds. Signing in before each test supplies the chests and family members that
 * the tests name. `failNext` and `holdNext` are set up ahead of the click or opening whose request
 * they are meant to hit. Replies that come late are polled with `vi.waitFor`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { MedicineChest } from '@/contract/medicine.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { $read } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { failNext, holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import CategoryDialog from './CategoryDialog.vue'
import ChestDialog from './ChestDialog.vue'

const name = page.getByRole('textbox')
const confirm = page.getByRole('button', { name: '确认' })
const sharing = page.getByRole('switch', { name: '设置为共享' })
/**
 * Asks the backend at each call, so a test sees what is stored now and not the list that a dialog
 * was opened with.
 */
const chests = async () => (await $read('/medicine/getMedicineChestList'))!

beforeEach(async () => {
  await signInRegistered({ family: ['medicines'] })
})

/**
 * `props` may replace the default chest list, but `onSaved` is spread last, so the returned spy is
 * the one in use.
 */
async function openChest(props: Partial<InstanceType<typeof ChestDialog>['$props']> = {}) {
  const onSaved = vi.fn()
  await render(ChestDialog, { props: { visible: true, chests: await chests(), ...props, onSaved } })
  return onSaved
}

test('a new shared chest takes in the picked members, and its log names them', async () => {
  const onSaved = await openChest({ isUnique: true, hasMembers: true })
  await confirm.click()
  await expect.element(page.getByText('药箱名称不能为空')).toBeVisible()
  await name.fill('老家药箱')
  await confirm.click()
  await expect.element(page.getByText('药箱名称已存在！')).toBeVisible()

  await name.fill('新家药箱')
  await page.getByRole('button', { name: '妈妈' }).click()
  await expect.element(page.getByText('已选 1/10')).toBeVisible()
  // Two quick taps make one chest.
  await confirm.dblClick()
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce())
  const [chest, members] = onSaved.mock.lastCall as [MedicineChest, object]
  expect(members).toEqual({ picked: 1, failed: 0 })
  // Counted in the backend, because a second chest from the double tap would not show in the
  // number of `onSaved` calls alone.
  expect((await chests()).filter(({ medicineChestName }) => medicineChestName === '新家药箱')).toHaveLength(1)
  // `addMembers` starts `logChest` without awaiting it, so the entry may arrive after `onSaved`.
  // Reading is repeated until it is there.
  await vi.waitFor(async () => {
    const { userList, medicineChestRecordList } = (await $read('/medicine/getShareMedicineChestInfo', {
      medicineChestId: chest.id,
    }))!
    expect(userList.map(({ nickName }) => nickName)).toContain('妈妈')
    // An array given to `toMatchObject` must agree in length too, so exactly one entry is
    // expected.
    expect(medicineChestRecordList.map(({ operatorType }) => readActivity(operatorType))).toMatchObject([
      { type: 6, pushBy: '妈妈' },
    ])
  })
})

test('whoever shares ten chests of his own can only add a private one', async () => {
  // These chests exist only in the list handed to the dialog. All ten are of type 2 and created by
  // the account, so `canShareMore` gets 10 < 10 and says no.
  const shared = Array.from({ length: 10 }, (_, id) => ({
    id,
    medicineChestName: `${id}`,
    type: 2,
    createBy: accountId()!,
    medicineCount: 0,
  }))
  const onSaved = await openChest({ chests: shared, hasMembers: true })
  await expect.element(sharing).toHaveAttribute('aria-disabled', 'true')
  expect(page.getByText('选择共享成员').query()).toBeNull()
  await name.fill('书房')
  await confirm.click()
  await vi.waitFor(() =>
    expect(onSaved).toHaveBeenCalledWith(expect.objectContaining({ type: 1 }), { picked: 0, failed: 0 }),
  )
})

test('a refused name stays to be corrected; a chest keeps its kind when it is renamed', async () => {
  const chest = (await chests()).find(({ type }) => Number(type) === 2)!
  const onSaved = await openChest({ chest })
  await expect.element(name).toHaveValue(chest.medicineChestName)
  expect(sharing.query()).toBeNull()
  await name.fill('客厅')
  // Only the next request is refused, and with a reply that carries a message. The second click
  // below therefore sends the same name again and gets through.
  await failNext('/medicine/updateMedicineChest', { code: 401, msg: '名称不可用' })
  await confirm.click()
  await expect.element(page.getByText('名称不可用')).toBeVisible()
  expect(onSaved).not.toHaveBeenCalled()
  await confirm.click()
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce())
  // `renameChest` sends the type along with the new name, and the stored chest must still be of
  // type 2.
  expect((await chests()).find(({ id }) => id === chest.id)).toMatchObject({ medicineChestName: '客厅', type: 2 })
})

test('members that could not be read can be asked for again', async () => {
  // Has to be set before the dialog opens, since opening it is what reads the members.
  await failNext('/remind/takeUserList', { status: 500 })
  await openChest({ hasMembers: true })
  await page.getByRole('button', { name: /重试/ }).click()
  await expect.element(page.getByRole('button', { name: '妈妈' })).toBeVisible()
})

test('a category is added once, also when the answer is lost', async () => {
  const onSaved = vi.fn()
  const props: InstanceType<typeof CategoryDialog>['$props'] = { visible: true, onSaved }
  const screen = await render(CategoryDialog, { props })
  await confirm.click()
  await expect.element(page.getByText('类别名称不能为空')).toBeVisible()
  await name.fill('宠物')
  // The request is held until the click is through, then its answer is dropped although the
  // backend has added the category. The dialog has to find out by itself that nothing needs adding
  // again.
  await holdNext('/medicine/addCategory', { lost: true, done: true }).then((release) => confirm.click().then(release))
  // Finding the category after a lost answer takes longer than the one second that `vi.waitFor`
  // allows by default.
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce(), { timeout: 8000 })
  const [category] = onSaved.mock.lastCall!
  // The same mounted dialog is closed and reopened, this time with the category to be renamed.
  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true, category })
  await expect.element(name).toHaveValue('宠物')
  await name.fill('猫')
  await confirm.click()
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledTimes(2))
  const own = (await $read('/medicine/getCategoryList'))!.filter(({ createBy }) => createBy !== 'admin')
  // One entry proves two things: the lost answer led to no second category, and the renaming
  // changed the first one instead of adding another.
  expect(own.map(({ categoryName }) => categoryName)).toEqual(['猫'])
})
