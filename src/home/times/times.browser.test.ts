/*
 * Ticks doses off on the real home screen, in the list (view 2) and the icons (view 3), and
 * compares what is shown with what the backend holds. Each test signs in a new visitor, adds
 * reminders and sets the clock where the hour matters, then opens the screen. Failures are ordered
 * for a single request, so the second try of the same tap goes through. Records are read past the
 * screen, which shows whether a tick was really stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { passQuestions, setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome, standStill } from '../../../tests/setup/home.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'

/**
 * Taken once from the device's clock at loading; a test that moves the clock still means this day.
 */
const today = dayOfDate(new Date())
const yesterday = addDays(today, -1)

/** "钙片 08:00 2": what the backend holds of a day, with the amounts that were sent. */
async function stored(day = today): Promise<string[]> {
  // No answer counts as no records. An entry without an amount ends after its time, as in "钙片
  // 00:00", which tells a plain tick from one with a changed amount.
  const reminds = (await $read('/remind/getRemindClockList', { clockBeginDate: day, clockEndDate: day })) ?? []
  return reminds
    .flatMap(({ medicineName, clockList }) =>
      (clockList ?? []).map(({ clockTime, dose }) => [medicineName, clockTime, dose].join(' ').trim()),
    )
    .sort()
}

const button = (name: string | RegExp) => page.getByRole('button', { name })
const dose = (name: string) => page.getByRole('checkbox', { name })
async function showDay(day: string): Promise<void> {
  // The numbers lose their leading zeros, 2025-03-05 giving "3月5日 周". The day has to be in the
  // week that the strip shows.
  await button(new RegExp(`${Number(day.slice(5, 7))}月${Number(day.slice(8))}日 周`)).click()
  await standStill()
}

async function openView(view: 2 | 3): Promise<void> {
  // The last part is the view. It must be stored before the home screen opens and reads it.
  localStore.set('screenType', `4,1,${view}`)
  localStore.set('screenSortMigrated', '1')
  await openHome()
}

beforeEach(async () => {
  passQuestions()
  localStore.set('isGuide', 'true')
  await signInVisitor()
})

test('a time that was corrected is not taken for a tick by somebody else when the next dose is ticked off', async () => {
  setClock(`${today}T18:00`)
  await addReminds({ medicineName: '钙片' }, { medicineName: '铁片' })
  await openView(2)
  await failNext('/remindFeedback/getRemindDetails', { status: 500 })
  await button('08:00 一键补卡').click()
  await expect.element(page.getByText('补卡成功')).toBeVisible()
  const reminds = await $read('/remind/getRemindList1', { clockDate: today })
  // Changes the records behind the screen's back: the ticks made at 18:00 now claim to be from
  // 00:02, as after a correction by hand.
  for (const { id } of reminds!.flatMap(({ clockList }) => clockList!))
    await $post('/remind/updateClock', { id, createTime: `${today} 00:02:00` })
  for (const name of ['20:00 钙片', '20:00 铁片']) {
    await new Promise((resolve) => setTimeout(resolve, 600))
    await dose(name).click()
    await expect.element(dose(name)).toBeChecked()
  }
  // Absence is true at once, so without this pause the check would pass before a late notice could
  // appear.
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await expect.element(button('知道了')).not.toBeInTheDocument()
})

test('an amount goes with its dose on its day, alone or with the others, and ends there', async () => {
  // 00:00 has passed at whatever hour the test runs, so yesterday's button offers a late tick and
  // today's dose can be taken.
  await addReminds({ medicineName: '钙片', takeTime: '00:00' }, { medicineName: '铁片', takeTime: '00:00', dose: '2' })
  await openView(2)
  const amounts = button(/^本次/)
  await amounts.first().click()
  await page.getByLabelText('本次剂量').fill('3.456')
  // The third decimal is cut, not rounded: 3.456 becomes 3.45, and one step down gives 2.45.
  await expect.element(page.getByLabelText('本次剂量')).toHaveValue('3.45')
  await button('减少').click()
  await page.getByLabelText('本次剂量').click()
  await userEvent.keyboard('{Enter}')
  await expect.element(button('本次2.45')).toBeVisible()

  // On a Monday, yesterday is in the week before.
  const otherDay = weekdayOf(today) === 1 ? undefined : yesterday
  // Skipped on Mondays, when the strip would first have to be paged back.
  if (otherDay) {
    await showDay(otherDay)
    await button('00:00 一键补卡').click()
    await expect.element(button('00:00 一键补卡')).not.toBeInTheDocument()
    // The 2.45 chosen for today must not go along with yesterday's dose: both entries carry no
    // amount.
    expect(await stored(otherDay)).toEqual(['钙片 00:00', '铁片 00:00'])
    await showDay(today)
  }

  // A refused tick must keep the chosen amount, or the second try would silently store the usual
  // one.
  await failNext('/remind/clockInBatch', { code: 401, msg: '稍后再试' })
  await button(/^00:00 一键/).click()
  await expect.element(page.getByText('稍后再试')).toBeVisible()
  await expect.element(button('本次2.45')).toBeVisible()
  await button(/^00:00 一键/).click()
  await expect.poll(async () => (await stored()).some((text) => text.endsWith('00:00 2.45'))).toBe(true)

  // The plant of a completed day makes room for the doses.
  await button(/今日用药打卡全部完成/).click()
  // What was taken goes to its new place first, and nobody aims at that so soon.
  await expect.element(button('00:00 取消全部')).toBeVisible()
  await standStill()
  await button('00:00 取消全部').click()
  await button('取消打卡').click()
  await expect.poll(() => stored()).toEqual([])
  // Taking the dose back also drops its amount; the next tick starts from the plan again.
  await expect.element(button('本次2.45')).not.toBeInTheDocument()
})

test('a dose that was taken goes below the others when the hand rests, and its amount can still be changed', async () => {
  // The dose at 23:30 stays open, so the day is not complete and the list remains in view.
  await addReminds({ medicineName: '钙片', takeTime: '00:00;23:30' })
  await openView(2)
  await dose('00:00 钙片').click()
  await expect.element(dose('00:00 钙片')).toBeChecked()
  await expect.element(page.getByText('打卡成功')).toBeVisible()
  // The tick is stored but the dose has not moved yet: places are kept while the hand may still be
  // at work, and lookAgain ends that.
  await expect.element(page.getByText('已完成与停服')).not.toBeInTheDocument()
  lookAgain()
  await expect.element(page.getByText('已完成与停服')).toBeVisible()
  await expect.element(dose('00:00 钙片')).toBeChecked()
  const { color, backgroundColor } = getComputedStyle(dose('00:00 钙片').element().firstElementChild!)
  expect(color, 'the mark on its ground').not.toBe(backgroundColor)

  // Both doses show "本次1". The taken one stands below the open one by now, so it is the last.
  await button('本次1').last().click()
  await button('增加').click()
  // Changing the amount of a taken dose first cancels its record. When that fails, the field must
  // still hold 2 for another try.
  await failNext('/remind/cancelClockIn', { code: 1005 })
  await button('确定').click()
  await expect.element(page.getByLabelText('本次剂量')).toHaveValue('2')
  await button('确定').click()
  // Exactly one entry: the new amount replaces the old record and doesn't stand beside it.
  await expect.poll(() => stored()).toEqual(['钙片 00:00 2'])
  await expect.element(button('本次2')).toBeVisible()
})

test('the icons ask before a whole time is taken, and show nothing that is not stored', async () => {
  await addReminds({ medicineName: '钙片', takeTime: '23:30' }, { medicineName: '铁片', takeTime: '23:30' })
  await openView(3)
  await button('23:30 一键打卡').click()
  await expect.element(page.getByText('(23:30) 服药一键打卡')).toBeVisible()
  await button('取消').click()
  // A single dose is ticked without a question; only the button for the whole time asks.
  await dose('23:30 钙片').click()
  await expect.element(dose('23:30 钙片')).toBeChecked()
  expect(await stored()).toEqual(['钙片 23:30'])

  await failNext('/remind/clockInBatch', { code: 1005 })
  await button('23:30 一键打卡').click()
  await button('确认').click()
  // Wait until the refused request is over, otherwise the unticked dose would prove nothing about
  // the failure.
  await expect.element(page.getByRole('button', { name: '23:30 一键打卡' })).toHaveAttribute('aria-busy', 'false')
  await expect.element(dose('23:30 铁片')).not.toBeChecked()
  await button('23:30 一键打卡').click()
  await button('确认').click()
  await expect.element(button('23:30 取消全部')).toBeVisible()
  // The dose ticked singly before appears once: taking the whole time adds only what was still
  // open.
  expect(await stored()).toEqual(['钙片 23:30', '铁片 23:30'])
})

test('the icons ask only once where the day is in question', async () => {
  // At 07:10 a tick for 20:00 may mean last evening or the one to come, so the day is asked for.
  setClock(`${today}T07:10`)
  await addReminds({ medicineName: '钙片' }, { medicineName: '铁片' })
  await openView(3)
  await button('20:00 一键打卡').click()
  await button('昨天 20:00').click()
  // The answer about the day also confirms the time: the doses are stored with no further tap.
  await expect.poll(() => stored(yesterday)).toEqual(['钙片 20:00', '铁片 20:00'])
  expect(await stored()).toEqual([])
})

test('the button of a time turns late with the clock, and a question that was left open overnight takes nothing of the new day', async () => {
  const tomorrow = addDays(today, 1)
  await addReminds({ medicineName: '钙片', takeTime: '08:00' }, { medicineName: '铁片', takeTime: '08:00' })
  setClock(`${today}T07:00:00`)
  await openView(2)
  await expect.element(button('08:00 一键打卡')).toBeVisible()
  // Nothing is opened anew in between; the button has to change its words with the clock alone.
  setClock(`${today}T22:00:00`)
  await expect.element(button('08:00 一键补卡')).toBeVisible()

  // The view is changed in the store while the list is open, and shows after leaving the screen
  // and coming back.
  localStore.set('screenType', '4,1,3')
  await router.push('/my')
  setClock(`${today}T22:01:00`)
  localStore.set('isReminder', 'true')
  await router.push('/remindMeds')
  await standStill()
  await button('08:00 一键补卡').click()
  await expect.element(page.getByText('(08:00) 服药一键补卡')).toBeVisible()
  setClock(`${tomorrow}T09:00:00`)
  // Confirm only after the strip has gone over to the new day, or the tap could still fall into
  // the old one.
  await expect
    .element(button(new RegExp(`${Number(tomorrow.slice(5, 7))}月${Number(tomorrow.slice(8))}日`)))
    .toHaveAttribute('aria-current', 'date')
  await button('确认').click()
  await expect.element(page.getByText('日期已经变了，请重新选择')).toBeVisible()
  // Neither day may get the dose: the question was about a day that is over, and nobody has chosen
  // the new one.
  expect([await stored(), await stored(tomorrow)]).toEqual([[], []])
})

test('today’s list opens at the present hour, and is found as it was left', async () => {
  // Fourteen missed doses make the list longer than the screen, so 13:30 is in view only if the
  // list was scrolled.
  const missed = Array.from({ length: 14 }, (_, n) => ({ medicineName: `早药${n}`, takeTime: '07:00' }))
  await addReminds(...missed, { medicineName: '午药', takeTime: '13:30' }, { medicineName: '晚药', takeTime: '22:00' })
  setClock(`${today}T13:10:00`)
  await openView(2)
  await expect.element(dose('13:30 午药')).toBeInViewport()
  const screen = document.querySelector('.remindMeds')!
  expect(screen.scrollTop).toBeGreaterThan(0)

  // Any place other than the opening one will do; it shows whether coming back restores it.
  screen.scrollTop = 120
  await router.push('/addReminder')
  await router.push('/remindMeds')
  // Gives a late scroll to the present hour time to happen, which would spoil the 120.
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(screen.scrollTop).toBe(120)

  // Coming back from here opens at the present hour again, unlike the return from adding a
  // reminder above.
  await router.push('/my')
  await router.push('/remindMeds')
  await expect.element(dose('13:30 午药')).toBeInViewport()
})
