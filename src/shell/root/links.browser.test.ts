/*
 * Calls goPage as a touched tag would and checks whether the question about unsaved input comes
 * before the move. Calls expected to ask are started with `void`, because their promise settles
 * only after the test itself has pressed an answer. Calls expected to pass are awaited, so a
 * question nobody answers would hold the test until it times out. Steps within a test build on the
 * screen and input that earlier steps left.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { Medicine } from '@/contract/medicine.ts'
import { $get } from '@/shell/backend/http.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { holdNext, signInRegistered } from '../../../tests/setup/account.ts'
import { back } from '../../../tests/setup/back.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { goPage } from './links.ts'

/**
 * `exact` applies to names given as strings; a regular expression matches by its own rules.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
const drawer = page.getByRole('dialog', { name: '编辑药品' })

test('a tag that is touched over a form asks once before it takes the place of what was typed', async () => {
  await signInRegistered({ family: true })
  await openScreen('/addReminder')
  const name = page.getByRole('textbox', { name: '药名' })
  await expect.element(name).toBeVisible()
  await name.fill('阿司匹林')
  void goPage('/medicalRecord')
  await button('继续编辑').click()
  await expect.element(name).toHaveValue('阿司匹林')
  // Staying must not use up the question: the same form has to ask again.
  void goPage('/medicalRecord')
  await button('放弃修改').click()
  await isAt('/medicalRecord')
  // Nothing is left there that could be lost.
  await goPage('/virtualMedicine')
  await isAt('/virtualMedicine')
})

test('a tag that is touched over a form in which nothing is unsaved leads on at once', async () => {
  await signInRegistered({ family: true })
  // The reply is held until the switch has been touched, so what the form fills in by itself comes
  // after the first touch and still must not count as typed.
  const release = await holdNext('/remind/takeUserList')
  await openScreen('/addReminder')
  await page.getByRole('switch', { name: '总览' }).click()
  await release()
  await expect.element(button(/^用药人：.+/)).toBeVisible()
  await goPage('/medicalRecord')
  await isAt('/medicalRecord')

  const { id } = (await $get('/case/caseList', { type: 1 })).data!.find(({ caseName }) => caseName === '高血压随访')!
  await $routPush({ path: '/medicalRecordImg', query: { caseId: String(id) } })
  await button('编辑').click()
  await page.getByRole('textbox', { name: '照片名称' }).first().fill('血脂')
  await button('完成').click()
  await expect.element(page.getByText('修改成功')).toBeVisible()
  await goPage('/virtualMedicine')
  await isAt('/virtualMedicine')

  // A search text and a chosen tab are input too, but nothing that could be lost.
  await $routPush('/plantCollection')
  await page.getByPlaceholder('按名称搜索...').fill('玫瑰')
  await page.getByRole('tab', { name: '已收集' }).click()
  await goPage('/medicalRecord')
  await isAt('/medicalRecord')
})

test('a tag for another chest closes the drawer of a medicine first, which asks if it was changed', async () => {
  await signInRegistered({ family: true })
  const chests = (await $get('/medicine/getMedicineChestList')).data!
  // Only a chest with medicines has a drawer to open, and the test needs two of them.
  const [first, other] = chests.filter(({ medicineCount }) => medicineCount)
  const tagOf = (chest: unknown) => `/virtualMedicine?medicineInfo=${encodeURIComponent(JSON.stringify(chest))}`
  const shownChest = () => page.getByRole('tab', { selected: true }).element().textContent
  const medicines: Medicine[] = (await $get('/medicine/findByCategory', { medicineChestId: first!.id })).data!
  const openDrawer = async () => {
    await page.getByText(medicines[0]!.medicineName).first().click()
    await expect.element(drawer).toBeVisible()
  }
  await openScreen(tagOf(first))
  await openDrawer()
  // Both addresses share one path, so goPage replaces the route and only a typed sheet can make it
  // ask.
  await goPage(tagOf(other))
  await expect.element(drawer).not.toBeInTheDocument()
  // The path stays the same, so the selected tab has to tell when the other chest has come.
  await expect.poll(shownChest).toContain(other!.medicineChestName)

  await goPage(tagOf(first))
  await openDrawer()
  await button('换图标').click()
  await button('滴液').click()
  // Each refused Back must leave the drawer guarded for the next one.
  for (let time = 0; time < 3; time++) {
    await back()
    await button('继续编辑').click()
  }
  void goPage(tagOf(other))
  await button('继续编辑').click()
  await expect.element(drawer).toBeVisible()
  expect(shownChest()).toContain(first!.medicineChestName)
  // What is typed in a box over it is part of the same question.
  await button(/点击修改名称/).click()
  await page.getByRole('textbox', { name: '药品名称' }).fill('碘伏 100ml')
  void goPage(tagOf(other))
  // One answer gives up both the name box and the changed drawer beneath it.
  await button('放弃修改').click()
  await expect.element(drawer).not.toBeInTheDocument()
  await expect.poll(shownChest).toContain(other!.medicineChestName)
})

test('a sheet that was given up, or saved, is no reason to ask once more', async () => {
  await signInRegistered({ family: true })
  await openScreen('/memberFamily')
  await button('添加').click()
  await button(/^手动添加/).click()
  await page.getByRole('textbox', { name: '姓名或昵称' }).fill('小明')
  await back()
  await button('放弃修改').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await goPage('/medicalRecord')
  await isAt('/medicalRecord')
})
