/*
 * Checks that the home page leaves open doses where they are while its user is busy, and sorts
 * them when he looks again. The tests change plans directly through the backend, as another device
 * would, and then call `clockInUpdate` or `lookAgain` to make the page take notice. `places`
 * measures the open doses before and after, and `standStill` comes before the measurements that
 * are compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { NativeCallbacks } from '@/contract/native.ts'
import { addDays, dayOfDate } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { passQuestions, setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome, standStill } from '../../../tests/setup/home.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'

const today = dayOfDate(new Date())
/**
 * A text given as `name` matches part of a label, so this also finds a dose whose label goes on
 * after the medicine's name.
 */
const dose = (name: string) => page.getByRole('checkbox', { name })

/** Where the open doses stand, each under its name. */
function places(): Map<string, number> {
  // Adding the scroll offset gives positions within the list, so scrolling between two
  // measurements does not count as movement.
  const { scrollTop } = document.querySelector('.remindMeds')!
  const boxes = [...document.querySelectorAll('[role="checkbox"][aria-checked="false"]')]
  // Boxes without height are not on show and are left out. The map keeps the order of the
  // document, so its first key is the first open dose.
  return new Map(
    boxes
      .filter((box) => box.clientHeight)
      .map((box) => [box.getAttribute('aria-label')!, Math.round(box.getBoundingClientRect().top + scrollTop)]),
  )
}

beforeEach(async () => {
  passQuestions()
  localStore.set('isGuide', 'true')
  localStore.set('screenSortMigrated', '1')
  await signInVisitor()
  await addReminds(
    { medicineName: '钙片', takeTime: '08:00' },
    { medicineName: '深海鱼油软胶囊', takeTime: '08:00' },
    { medicineName: '叶酸', takeTime: '08:00;12:00' },
    { medicineName: '铁剂', takeTime: '12:00' },
    { medicineName: '锌片', takeTime: '12:00;20:00' },
    { medicineName: '维生素', takeTime: '20:00' },
  )
})

// The last test freezes `performance.now`, which must not reach the tests after it.
afterEach(() => vi.restoreAllMocks())

// The last number of `screenType` selects the view.
test.each([
  { view: 'cards', screenType: '4,1,1' },
  { view: 'list of times', screenType: '4,1,2' },
  { view: 'icons', screenType: '4,1,3' },
])('no open dose moves while a hand is at work, whatever is done here and elsewhere: $view', async ({ screenType }) => {
  localStore.set('screenType', screenType)
  await openHome()
  await expect.element(dose('08:00 钙片')).toBeVisible()
  await standStill()
  const before = places()
  // This tap is what sets the hand to work: from here on the order has to hold.
  await dose('08:00 钙片').click()
  await expect.element(dose('08:00 钙片')).toBeChecked()

  const reminds = (await $get('/remind/getRemindList1')).data!
  const idOf = (name: string) => reminds.find(({ medicineName }) => medicineName === name)!.id
  const elsewhere = { remindId: idOf('叶酸'), clockDate: today, clockTime: '08:00' }
  // From here four things happen elsewhere: a dose is recorded, a plan deleted, another paused,
  // and one added with a time before all others.
  await $post('/remind/clockIn', elsewhere, { count: 0 })
  await $post('/remind/deleteRemind', { id: idOf('深海鱼油软胶囊') })
  await $post('/remind/pauseToggle', { id: idOf('铁剂') })
  await addReminds({ medicineName: '晨药', takeTime: '07:00' })
  ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  // It shows at once, in its place.
  await expect.element(dose('07:00 晨药')).toBeVisible()
  await expect.element(dose('08:00 叶酸')).toBeChecked()
  await standStill()
  const during = places()
  // The open doses that none of the steps above touches. 钙片 and the 08:00 dose of 叶酸 are recorded
  // by now, 深海鱼油软胶囊 is deleted and 铁剂 is paused.
  const kept = ['12:00 叶酸', '12:00 锌片', '20:00 锌片', '20:00 维生素']
  // Compared by the beginning of the label, since its ending can change with the time of day.
  const topsIn = (given: Map<string, number>) =>
    kept.map((name) => [name, [...given].find(([label]) => label.startsWith(name))?.[1]])
  expect(topsIn(during)).toEqual(topsIn(before))
  // Though 07:00 is the earliest time, the new dose stands below all that were open before, where
  // it pushes none of them away. Whether its label says that the time has passed depends on when
  // the test runs.
  expect(during.get('07:00 晨药，已过时间') ?? during.get('07:00 晨药')).toBeGreaterThan(Math.max(...before.values()))

  // Who comes down there has seen it open: what somebody else has recorded is not taken back.
  await dose('08:00 叶酸').click()
  await expect.element(page.getByText('之前已经打过卡了')).toBeVisible()
  await expect.element(dose('08:00 叶酸')).toBeChecked()

  // Now the hand rests: the new dose moves to the top and the deleted plan disappears.
  lookAgain()
  await expect.poll(() => [...places().keys()][0]).toContain('07:00 晨药')
  await expect.element(page.getByText('深海鱼油软胶囊')).not.toBeInTheDocument()
})

test('a dose of a plan that was put off meanwhile, and is taken all the same, stays on its day', async () => {
  await openHome()
  await dose('08:00 钙片').click()
  await expect.element(dose('08:00 钙片')).toBeChecked()
  const plan = (await $get('/remind/getRemindList1')).data!.find(
    ({ medicineName }) => medicineName === '深海鱼油软胶囊',
  )!
  // With its start moved to tomorrow, the plan no longer covers today, yet its card stays and is
  // marked as cancelled.
  await $post('/remind/updateRemind', { ...plan, remindTime: addDays(today, 1) })
  ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  await expect.element(page.getByText('已取消')).toBeVisible()

  await dose('08:00 深海鱼油软胶囊').click()
  await expect.element(dose('08:00 深海鱼油软胶囊')).toBeChecked()
  await expect.element(page.getByText('已取消')).not.toBeInTheDocument()
  // The fresh look must count both doses, 钙片 and the one of the postponed plan. Were the latter
  // lost, there would be 1 and not 2.
  lookAgain()
  await expect.element(page.getByText('共完成 2 项用药任务')).toBeVisible()
})

test('who takes up his phone finds what others have added in its place, though the network is not quick', async () => {
  await openHome()
  await expect.element(dose('08:00 钙片')).toBeVisible()
  await standStill()
  await addReminds({ medicineName: '晨药', takeTime: '07:00' })
  // Each of the next nine reads of the day takes 800 ms longer, so the new order has to wait for a
  // slow answer.
  await failNext('/remind/getRemindClockList', { delay: 800, times: 9 })
  // Two minutes later by the clock, as if the phone had been put aside.
  setClock(new Date(Date.now() + 120_000))
  // On a busy machine much more time passes.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now())
  lookAgain()
  await expect.poll(() => [...places().keys()][0]).toContain('07:00 晨药')
})
