/*
 * Mounts OperateMove in a browser and follows what it shows and reports while medicines are moved
 * between chests, or notes between cases. Signing in comes first in each test, because the backend
 * is asked on behalf of that user. Replies set with answerNext or holdNext must be in place before
 * the step that reads them: some before open, others just before a tab is tapped. The props
 * onChange and onOperate are spies, so the tests judge the widget by its rows, tabs and calls.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import type { Medicine, MedicineCategory } from '@/contract/medicine.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { answerNext, holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import OperateMove from './OperateMove.vue'

type Props = InstanceType<typeof OperateMove>['$props']

/**
 * The spies come after the spread, so a test cannot replace them, while it can still override
 * visible.
 */
async function open(more: Props) {
  const onChange = vi.fn()
  const onOperate = vi.fn()
  const props: Props = { visible: true, ...more, onChange, onOperate }
  return { screen: await render(OperateMove, { props }), onChange, onOperate }
}

const tab = (name: string) => page.getByRole('tab', { name })
/**
 * Names must match exactly because a row can carry a count, as in "未归类(2)". Looking inside list
 * items leaves out buttons that stand beside the list.
 */
const row = (name: string) => page.getByRole('listitem').getByRole('button', { name, exact: true })
const add = page.getByRole('button', { name: '新增' })

/** A chest that somebody else shares, beside the user's own. */
async function answerSharedChest() {
  // The own chests are read first, since the prepared reply stands for the whole list. Type 2
  // sends the choice of this chest down the shared route, and the foreign createBy rules out
  // adding categories.
  const { data: own = [] } = await $get('/medicine/getMedicineChestList')
  const shared = { id: 9999, medicineChestName: '妈妈的药箱', createBy: 'someone', type: 2, medicineCount: 1 }
  await answerNext('/medicine/getMedicineChestList', [...own, shared])
}

test('medicines go to a category of a chest, each with what the chest holds of it', async () => {
  await signInVisitor({ family: true })
  // The ids -1 and "-1" both count as uncategorised, since ids are compared across number and
  // string. 12345 is not that category, so the row says 2 and not 3.
  const medicines = [
    { id: 1, category: -1 },
    { id: 2, category: '-1' },
    { id: 3, category: 12345 },
  ] as Medicine[]
  await answerNext('/medicine/findByCategory', medicines)
  const { onChange, onOperate } = await open({ selectArr: [1, 2, 3], setId: 0, categoryId: -1 })
  await expect.element(tab('全部')).toHaveAttribute('aria-selected', 'true')
  await expect.element(row('未归类(2)')).toHaveAttribute('aria-current', 'true')
  await expect.element(row('急救药')).toBeVisible()

  const [chest] = (await $get('/medicine/getMedicineChestList')).data!
  await tab(chest!.medicineChestName).click()
  await row('急救药').click()
  // One call in all shows that tapping the chest's tab reports nothing; only the row does,
  // together with the id of its chest.
  expect(onChange).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ categoryName: '急救药' }), chest!.id)
  await page.getByRole('button', { name: '添加药箱' }).click()
  await add.click()
  // Adding a chest reports 1 alone. Adding a category reports 2 with the chosen chest, since the
  // new category needs an owner.
  expect(onOperate.mock.calls).toEqual([[1], [2, chest!.id]])
})

test('a chest of somebody else has its own categories, and none can be added', async () => {
  await signInVisitor({ family: true })
  await answerSharedChest()
  const { onChange } = await open({ setId: 0 })
  const category: MedicineCategory = { id: 77, categoryName: '妈妈的降压药', createBy: 'someone' }
  // This reply is read only once the shared chest is chosen; opening with chest 0 asks for the
  // categories and the medicines separately.
  await answerNext('/medicine/getShareMedicineChestInfo', {
    categoryList: [category],
    medicineList: [],
    userList: [],
    medicineChestRecordList: [],
  })
  await tab('妈妈的药箱').click()
  await row('妈妈的降压药').click()
  // The category comes back with an empty medicineList, because the list is attached even when no
  // medicine matches.
  expect(onChange).toHaveBeenCalledExactlyOnceWith({ ...category, medicineList: [] }, 9999)
  await expect.element(add).not.toBeInTheDocument()
  await tab('全部').click()
  await expect.element(add).toBeVisible()
})

test('when a chest cannot be read, the one before stays chosen with its categories', async () => {
  await signInVisitor({ family: true })
  await answerSharedChest()
  const { onChange } = await open({ setId: 0 })
  // Before the first read only the uncategorised row exists. Waiting for this one makes sure that
  // there is a loaded chest to fall back on.
  await expect.element(row('急救药')).toBeVisible()
  const release = await holdNext('/medicine/getShareMedicineChestInfo', { status: 500 })
  await tab('妈妈的药箱').click()
  // While the reply is held, chest 9999 is chosen but the rows still belong to chest 0. They are
  // disabled so that no category is reported with the wrong chest.
  await expect.element(row('急救药')).toBeDisabled()
  await release()
  await row('急救药').click()
  expect(onChange).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ categoryName: '急救药' }), 0)
  await expect.element(tab('全部')).toHaveAttribute('aria-selected', 'true')
})

test('notes go to a case, of the user or shared with him; each opening reads the cases anew', async () => {
  await signInVisitor()
  const { screen, onOperate } = await open({ type: 'randomNotes', selectArr: [1] })
  await expect.element(page.getByText('暂无病例~')).toBeVisible()
  // Leaves the second tab chosen, so that the next opening has something to reset.
  await tab('与我共享的').click()
  await screen.rerender({ visible: false })

  // The case is added while the widget is hidden, so it can only show up if the next opening reads
  // the lists again.
  const { data: reply } = await $post('/case/addCase', { caseName: '小宝感冒' })
  await screen.rerender({ visible: true, setId: reply.data!.id })
  await expect.element(tab('我创建的')).toHaveAttribute('aria-selected', 'true')
  await expect.element(row('小宝感冒')).toHaveAttribute('aria-current', 'true')
  await tab('与我共享的').click()
  await expect.element(row('小宝感冒')).not.toBeInTheDocument()
  await tab('我创建的').click()
  await row('小宝感冒').click()
  expect(onOperate).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ id: reply.data!.id, caseName: '小宝感冒' }),
  )
})
