/*
 * Drives the home screen through taps in a browser and compares what shows with the record that
 * readTodayPlant returns. The setup gives a visitor two doses at 08:00, so the day is complete
 * only once both are taken. From then on usePlant waits 800 ms before it looks for a plant, which
 * is why checks for its presence retry.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { $get, $post } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { localStore } from '@/shell/state/storage.ts'
import { readTodayPlant, unfoldTodayPlant } from '@/shell/records/todayPlant.ts'
import { holdNext, signInVisitor } from '../../../tests/setup/account.ts'
import { passNight } from '../../../tests/setup/clock.ts'
import { addReminds, openHome, standStill } from '../../../tests/setup/home.ts'

const dose = (name: string) => page.getByRole('listitem').filter({ hasText: name }).getByRole('checkbox')
const plant = page.getByText('今日随身植物')
const summary = page.getByRole('button', { name: /今日用药打卡全部完成/ })
/** Another tap on a dose counts only after a moment. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 500))

beforeEach(async () => {
  passNight()
  for (const key of ['isGuide', 'isViewSelect'] as const) localStore.set(key, 'true')
  await signInVisitor()
  await addReminds({ medicineName: '钙片', takeTime: '08:00' }, { medicineName: '鱼油', takeTime: '08:00' })
})

test('the last dose brings the plant, which makes room for the cards and comes back', async () => {
  await openHome()
  await dose('钙片').click()
  // One of two doses leaves the day incomplete, so no record may exist yet.
  await pause()
  expect(readTodayPlant()).toBeUndefined()
  await dose('鱼油').click()
  await expect.element(plant).toBeVisible()
  await expect.element(summary).toHaveTextContent('共完成 2 项用药任务')

  await summary.click()
  await expect.element(dose('钙片')).toBeChecked()
  expect(readTodayPlant()?.view).toBe('list')
  await page.getByRole('button', { name: '收起卡片' }).click()
  await expect.element(plant).toBeVisible()

  await summary.click()
  await expect.element(dose('钙片')).toBeChecked()
  // Only the record is unfolded here: the cards stay on screen, so the dose below can still be
  // tapped. Taking it back makes the day incomplete, and usePlant then forgets the record whatever
  // its view.
  unfoldTodayPlant()
  expect(readTodayPlant()?.view).toBe('plant')
  await dose('钙片').click()
  await expect.element(dose('钙片')).not.toBeChecked()
  expect(readTodayPlant()).toBeUndefined()
  await expect.element(page.getByRole('button', { name: '收起卡片' })).not.toBeInTheDocument()
})

test('while every medicine is paused no plant hides that', async () => {
  for (const { id } of (await $get('/remind/getRemindList1')).data!) await $post('/remind/pauseToggle', { id })
  await openHome()
  for (const name of ['钙片', '鱼油']) {
    await expect.element(page.getByRole('listitem').filter({ hasText: name })).toHaveTextContent('停服中')
  }
  // A check for absence passes at once, so a plant first gets time to turn up.
  await pause()
  await expect.element(plant).not.toBeInTheDocument()
  expect(readTodayPlant()).toBeUndefined()
})

test('a plant that comes after a dose was taken back is not shown', async () => {
  // Order 4, member 1, view 2: the list by time. The migration mark keeps readScreenChoice from
  // rewriting this order.
  localStore.set('screenType', '4,1,2')
  localStore.set('screenSortMigrated', '1')
  await openHome()
  // Set up before the tap, so that the request can't slip through first.
  const release = await holdNext('/plant/clockIn')
  const taken = page.getByRole('button', { name: /08:00 一键/ })
  await taken.click()
  await expect.element(page.getByText('用药(0)')).toBeVisible()
  // The doses go to their new place first, and nobody aims at that so soon.
  const takeBack = page.getByRole('button', { name: '08:00 取消全部' })
  await expect.element(takeBack).toBeVisible()
  await standStill()
  await takeBack.click()
  await page.getByRole('button', { name: '取消打卡' }).click()
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  // Both doses are open again by now, so the condition that usePlant hands to claimPlant is false
  // when the answer arrives.
  await release()
  await pause()
  expect(readTodayPlant()).toBeUndefined()
  await expect.element(plant).not.toBeInTheDocument()
})

test('who does not want to see it has his cards, and the plant all the same', async () => {
  // Written before the home screen opens, because usePlant reads the switch during its setup.
  localStore.writeJsonOf('plantShowOnHomePage_', accountId()!, false)
  await openHome()
  await dose('钙片').click()
  await pause()
  await dose('鱼油').click()
  // A last dose taken here earns the plant even with the switch off; only the record can show
  // that.
  await expect.poll(() => readTodayPlant()?.plant?.name, { timeout: 15_000 }).toBeTruthy()
  await expect.element(page.getByText('共完成 2 项用药任务')).toBeVisible()
  await expect.element(plant).not.toBeInTheDocument()
})
