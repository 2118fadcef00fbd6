/*
 * Mounts the chest sheet on a reactive object in the shape of `Chests`, whose lists and flags the
 * test changes while the sheet is open. Search text and chosen chest stay in force from one step
 * to the next, so the order of the steps matters. Closing and opening again is what resets them.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { reactive } from 'vue'
import type { Medicine, MedicineChest } from '@/contract/medicine.ts'
import ChestSheet from './ChestSheet.vue'
import type { Chests } from './useChests.ts'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const choice = (name: string) => page.getByRole('radio', { name, exact: true })

const medicineOf = (id: number, medicineName: string, medicineChestId: number) =>
  ({ id, medicineName, medicineChestId }) as Medicine

test('a medicine is found by its chest and its name, and only one on show is chosen', async () => {
  const onChoose = vi.fn()
  const medicineChest = [{ id: '7', medicineChestName: '奶奶的药箱', medicineCount: 1 }] as MedicineChest[]
  const virtualMedicine = [medicineOf(1, 'Aspirin 肠溶片', 0), medicineOf(2, '布洛芬', 7)]
  const chests: Chests = reactive({
    medicineChest,
    virtualMedicine,
    hasFailed: false,
    isLoading: false,
    load: vi.fn(),
    chestOf: vi.fn(),
  })
  const screen = await render(ChestSheet, { props: { visible: true, chests, onChoose } })
  await choice('布洛芬').click()
  // Spaces and capitals do not count, so Aspirin stays on show; 布洛芬, chosen before, drops out and
  // can not be confirmed.
  await page.getByPlaceholder('搜索药品名称').fill(' aspirin ')
  await expect.element(button('确定')).toBeDisabled()
  // Both filters hold at once: this chest has only 布洛芬, which the search text leaves out.
  await choice('奶奶的药箱 (1)').click()
  await expect.element(page.getByText('没有找到相关药品')).toBeVisible()
  await choice('全部 (2)').click()
  await choice('Aspirin 肠溶片').click()
  await button('确定').click()
  expect(onChoose).toHaveBeenCalledExactlyOnceWith(virtualMedicine[0])

  await screen.rerender({ visible: false })
  await screen.rerender({ visible: true })
  await expect.element(choice('布洛芬')).toBeVisible()
  await expect.element(button('确定')).toBeDisabled()
  chests.virtualMedicine = []
  await expect.element(page.getByText('暂无药品~')).toBeVisible()
  // The list is still empty, but after a failed reading that says nothing about the chests.
  chests.hasFailed = true
  await expect.element(page.getByText('药箱没有读取成功')).toBeVisible()
  await button('重试').click()
  expect(chests.load).toHaveBeenCalledOnce()
})
