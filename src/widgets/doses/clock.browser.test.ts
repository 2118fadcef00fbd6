/*
 * Ticks doses off, takes them back, corrects their times and makes up missed ones on the home
 * screen, then asks the backend what it has stored. Each test starts as a visitor with two
 * reminders, 钙片 and 鱼油, both at 08:00 and 20:00. Faults, delays and held answers are set up before
 * the tap that is to meet them, and the clock is moved to play through midnight. Many steps wait
 * between taps, because the screen ignores a tap that follows too soon on a change.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { NativeCallbacks } from '@/contract/native.ts'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { $get, $post } from '@/shell/backend/http.ts'
import { router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { failNext, holdNext, signInRegistered, signInVisitor } from '../../../tests/setup/account.ts'
import { passQuestions, setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome, standStill } from '../../../tests/setup/home.ts'
import { lookAgain } from '../../../tests/setup/lookAgain.ts'
import { settle } from './quietHand.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'

/**
 * Read once, when the module loads: a test that moves the clock still means this day by it, even
 * where the screen is already on the next one.
 */
const today = dayOfDate(new Date())
/** Another day of the present week. */
const otherDay = addDays(today, weekdayOf(today) === 0 ? -1 : 1)
/**
 * Number() drops the leading zeros that the label lacks: 2025-01-06 is looked for as "1月6日 周".
 */
const dayButton = (day: string) =>
  page.getByRole('button', { name: new RegExp(`${Number(day.slice(5, 7))}月${Number(day.slice(8))}日 周`) })

const card = (name: string) => page.getByRole('listitem').filter({ hasText: name })
/**
 * The name needs to match only a part of the label, so the time alone finds the dose within its
 * card.
 */
const dose = (name: string, time: string) => card(name).getByRole('checkbox', { name: time })
const message = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible()
/** A tap on a card that has just moved was not meant for it. */
const pause = () => new Promise((resolve) => setTimeout(resolve, 500))
/** What has just been taken takes no tap for a while. */
const rest = () => new Promise((resolve) => setTimeout(resolve, 2100))

/**
 * What the backend holds for a day, as "钙片 20:00". It is sorted, so the order of the taps doesn't
 * matter to the tests.
 */
async function stored(day = today): Promise<string[]> {
  const { data } = await $get('/remind/getRemindList1', { clockDate: day })
  return data!
    .flatMap(({ medicineName, clockList }) => clockList!.map(({ clockTime }) => `${medicineName} ${clockTime}`))
    .sort()
}

async function openOn(day: string): Promise<void> {
  // Both entries must be there before the screen opens, as it takes the day to show from them.
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', day)
  await openHome()
  // The name of the day moves the cards.
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  await standStill()
}

beforeEach(async () => {
  passQuestions()
  localStore.set('isGuide', 'true')
  // The sign-in comes before the reminders, which are stored for whoever is signed in.
  await signInVisitor()
  await addReminds({ medicineName: '钙片' }, { medicineName: '鱼油' })
})

test('doses are ticked off in a row and taken back, here and on the backend', async () => {
  await openHome()
  await expect.element(page.getByText('用药(4)')).toBeVisible()
  const start = performance.now()
  /** On a busy machine more time passes between two taps than an unsteady hand takes. */
  const tapAt = (moment: number) => {
    // The click runs its handlers before it returns, so they alone see the given moment; the clock
    // is real again right after.
    const time = vi.spyOn(performance, 'now').mockReturnValue(moment)
    ;(dose('钙片', '20:00').element() as HTMLElement).click()
    time.mockRestore()
  }
  await dose('钙片', '20:00').click()
  await dose('鱼油', '08:00').click()
  await expect.element(dose('钙片', '20:00')).toBeChecked()
  await expect.element(dose('鱼油', '08:00')).toBeChecked()
  await message('打卡成功')
  // Two of the four doses are taken, so two are left to count.
  await expect.element(page.getByText('用药(2)')).toBeVisible()
  expect(await stored()).toEqual(['钙片 20:00', '鱼油 08:00'])

  // The start was read before the first tap, so this moment is less than 1900 ms after the dose
  // was taken: still within its rest, and the tap must not take it back.
  tapAt(start + 1900)
  await pause()
  expect(await stored()).toEqual(['钙片 20:00', '鱼油 08:00'])
  await rest()
  const back = performance.now()
  tapAt(back)
  await expect.element(dose('钙片', '20:00')).not.toBeChecked()
  await message('取消打卡成功')
  // The other way round: 450 ms after a dose was taken back, a second tap must not take it again.
  tapAt(back + 450)
  await pause()
  expect(await stored()).toEqual(['鱼油 08:00'])
})

test('a stored dose is told as taken, whatever fails beside it', async () => {
  // The tap's own request goes through; only the requests around it fail.
  await openHome()
  for (const path of ['/user/addRecord', '/remindFeedback/getRemindDetails', '/medicine/findById'])
    await failNext(path, { status: 500 })
  await dose('钙片', '20:00').click()
  await message('打卡成功')
  await pause()
  // Looked for a second time, as a late failure could have put another message in its place.
  await message('打卡成功')
  await expect.element(dose('钙片', '20:00')).toBeChecked()
})

// A refusal with a text shows that text, one without gets the general message, and so does a
// request that is lost before the backend has stored anything.
test.each([
  { fault: { code: 401, msg: '数据被占用' }, told: '数据被占用' },
  { fault: { code: 1005 }, told: '打卡失败，请重试' },
  { fault: { lost: true }, told: '打卡失败，请重试' },
])('after $fault nothing shows as taken', async ({ fault, told }) => {
  await addReminds({ medicineName: '铁剂', medicineCount: 10 })
  await openHome()
  await failNext('/remind/clockIn', fault)
  await dose('铁剂', '08:00').click()
  await message(told)
  await expect.element(dose('铁剂', '08:00')).not.toBeChecked()
  expect(await stored()).toEqual([])
  // The fault was for one request only, so the same tap works the second time.
  await pause()
  await dose('铁剂', '08:00').click()
  await expect.element(dose('铁剂', '08:00')).toBeChecked()
})

test('a dose shows as taken when only the answer was lost', async () => {
  await openHome()
  // With done, the backend stores the dose before the answer is lost. The screen has to find that
  // out instead of reporting a failure.
  await failNext('/remind/clockIn', { lost: true, done: true })
  await dose('钙片', '08:00').click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  await message('打卡成功')
})

test('while nobody knows whether a dose is stored, the next tap finds out and takes nothing twice', async () => {
  await openHome()
  const sent = vi.spyOn(window, 'fetch')
  await failNext('/remind/clockIn', { status: 502, done: true })
  // The look at the record fails too, so after the first tap the screen can't tell what was
  // stored.
  await failNext('/remindFeedback/getRemindDetails', { lost: true })
  await dose('钙片', '08:00').click()
  await message('打卡失败，请重试')
  await expect.element(dose('钙片', '08:00')).not.toBeChecked()
  await pause()
  await dose('钙片', '08:00').click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  // One request for two taps: the second found the dose already stored. The word boundary keeps
  // clockInBatch out of the count.
  expect(sent.mock.calls.filter(([request]) => /\/remind\/clockIn\b/.test((request as Request).url))).toHaveLength(1)
  sent.mockRestore()
})

test('an answer that comes when another day is shown belongs to the day of the tap', async () => {
  await openHome()
  // The backend stores the dose at once and only its answer waits, until the other day is shown.
  const release = await holdNext('/remind/clockIn', { done: true })
  await dose('钙片', '08:00').click()
  await dayButton(otherDay).click()
  await expect.element(dayButton(otherDay)).toHaveAttribute('aria-current', 'date')
  await release()
  await message('打卡成功')
  // The same medicine and time are on the screen, but for another day: the answer must not tick
  // them.
  await expect.element(dose('钙片', '08:00')).not.toBeChecked()
  await dayButton(today).click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  expect([await stored(otherDay), await stored()]).toEqual([[], ['钙片 08:00']])
})

test('nothing is taken before its day', async () => {
  await openOn(addDays(today, 1))
  await dose('钙片', '08:00').click()
  await message('未到服药时间')
  await expect.element(dose('钙片', '08:00')).not.toBeChecked()
})

test('a missed day is made up in one tap, also when its answer is lost', async () => {
  const yesterday = addDays(today, -1)
  await openOn(yesterday)
  await dose('钙片', '08:00').click()
  // One of the four doses of that day is taken, so the button offers the other three.
  await expect.element(page.getByRole('button', { name: '一键补卡' })).toHaveTextContent('3')
  await failNext('/remind/clockInBatch', { lost: true, done: true })
  await page.getByRole('button', { name: '一键补卡' }).click()
  await message('补卡成功')
  await expect.element(dose('鱼油', '20:00')).toBeChecked()
  // Nothing is left to make up, so the button goes.
  await expect.element(page.getByRole('button', { name: '一键补卡' })).not.toBeInTheDocument()
  expect(await stored(yesterday)).toEqual(['钙片 08:00', '钙片 20:00', '鱼油 08:00', '鱼油 20:00'])
})

test('the time of a dose that was just taken is corrected; what was typed outlives a failure', async () => {
  await openHome()
  await dose('钙片', '08:00').click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  await rest()
  await card('钙片').getByRole('button', { name: '修改时间' }).click()
  for (const key of ['2', '3', '5', '9']) await page.getByRole('button', { name: key, exact: true }).click()
  // 23:59 is still to come, and a dose can't have been taken later than now.
  await expect.element(page.getByText(/^不能晚于现在/)).toBeVisible()
  await expect.element(page.getByRole('button', { name: '确定时间' })).toBeDisabled()
  // A tap on the hours starts the entry over, so the next four digits replace 23:59 by 07:45.
  await page.getByRole('button', { name: /^小时/ }).click()
  for (const key of ['0', '7', '4', '5']) await page.getByRole('button', { name: key, exact: true }).click()
  await failNext('/remind/updateClock', { code: 401, msg: '请稍候' })
  await page.getByRole('button', { name: '确定时间' }).click()
  await message('请稍候')
  // The refused time is still there and can be sent again without typing.
  await expect.element(page.getByRole('button', { name: '小时 07' })).toBeVisible()
  await new Promise((resolve) => setTimeout(resolve, 400))
  await page.getByRole('button', { name: '确定时间' }).click()
  await expect.element(card('钙片').getByRole('button', { name: '07:45 钙片 已服用，修改时间' })).toBeVisible()
  const { data } = await $get('/remind/getRemindList1', { clockDate: today })
  // Matching against a list of one also proves that the correction changed the record and added no
  // second one.
  expect(data!.flatMap(({ clockList }) => clockList!)).toMatchObject([{ createTime: `${today} 07:45:00` }])
})

test('each card is made up by its own button, also while another one is on its way', async () => {
  const yesterday = addDays(today, -1)
  await openOn(yesterday)
  // The first request takes 800 ms, so the second card is tapped while it is still running.
  await failNext('/remind/clockInBatch', { delay: 800 })
  await card('钙片').getByRole('button', { name: '补卡' }).click()
  await card('鱼油').getByRole('button', { name: '补卡' }).click()
  await expect.element(dose('鱼油', '20:00')).toBeChecked()
  await expect.element(dose('钙片', '20:00')).toBeChecked()
  expect(await stored(yesterday)).toEqual(['钙片 08:00', '钙片 20:00', '鱼油 08:00', '鱼油 20:00'])
})

test('what was changed in another window shows with the next tap', async () => {
  await openHome()
  await dose('钙片', '08:00').click()
  await message('打卡成功')
  // By then the screen knows its record.
  await rest()
  // Reminder, day and time together name a dose, whichever record it has at the moment.
  const doseOf = async (name: string, clockTime: string) => {
    const { id } = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === name)!
    return { remindId: id, clockDate: today, clockTime }
  }
  // Taken back and clocked in again: the dose has another record now.
  const again = await doseOf('钙片', '08:00')
  await $post('/remind/cancelClockIn', again)
  await $post('/remind/clockIn', again, { count: 3 })
  // A late answer to an earlier test may have had the list read again by now.
  await failNext('/remind/updateClock', { code: 1004 })
  await card('钙片').getByRole('button', { name: '修改时间' }).click()
  for (const key of ['0', '7', '4', '5']) await page.getByRole('button', { name: key, exact: true }).click()
  await page.getByRole('button', { name: '确定时间' }).click()
  await message('修改失败，请重试')
  await pause()
  // The time is still typed in. This time the correction must reach the record that the dose has
  // now, not the one that the screen knew at first.
  await page.getByRole('button', { name: '确定时间' }).click()
  await expect.element(card('钙片').getByRole('button', { name: '07:45 钙片 已服用' })).toBeVisible()

  // Only the id of the reminder is used here; the time plays no part.
  await $post('/remind/deleteRemind', { id: (await doseOf('鱼油', '')).remindId })
  await dose('鱼油', '08:00').click()
  await message('没有保存：这条提醒已被删除，或对方改了你的权限')
  // Its room stays, so that no other dose comes under the hand.
  await expect.element(card('鱼油').getByText('(已取消)')).toBeVisible()
  // Only when the user looks at the screen anew may the cancelled card go.
  lookAgain()
  await expect.element(card('鱼油')).not.toBeInTheDocument()
})

test('who takes a dose that somebody else has ticked off before is told so, and when', async () => {
  await openHome()
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  const { id: remindId } = (await $get('/remind/getRemindList1')).data!.find(
    ({ medicineName }) => medicineName === '钙片',
  )!
  // A late answer to an earlier test would have the day read again, and its tick show before the tap.
  const release = await holdNext('/remind/getRemindClockList', { times: 99 })
  await $post('/remind/clockIn', { remindId, clockDate: today, clockTime: '08:00' }, { count: 3 })
  const { data } = await $get('/remind/getRemindList1', { clockDate: today })
  const { id } = data!.flatMap(({ clockList }) => clockList!)[0]!
  // A fixed time makes the text of the dialog known beforehand, whenever the test runs.
  await $post('/remind/updateClock', { id, createTime: `${today} 00:02:00` })
  await dose('钙片', '08:00').click()
  await expect.element(page.getByRole('dialog').getByText('钙片：00:02 打的卡')).toBeVisible()
  await release()
  await page.getByRole('button', { name: '知道了' }).click()
  // A new one is not told.
  await dose('鱼油', '08:00').click()
  await message('打卡成功')
  await pause()
  // Checked after a pause, as a dialog that came late would otherwise be missed.
  await expect.element(page.getByRole('button', { name: '知道了' })).not.toBeInTheDocument()
})

test('on a Monday that can’t be read yet, Sunday’s doses take no tap, unless the user has gone there', async () => {
  // Sunday counts as 0, so on a Wednesday, which is 3, this goes back three days; on a Sunday it
  // stays.
  const sunday = addDays(today, -weekdayOf(today))
  const monday = addDays(sunday, 1)
  setClock(`${sunday}T22:00`)
  await openHome()
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  // The hold has to be in place before the clock moves on, or the list of Monday could be read at
  // once.
  const release = await holdNext('/remind/getRemindClockList')
  setClock(`${monday}T07:00`)
  await expect.element(page.getByRole('status').getByText(/^今天的用药还没读取到/)).toBeVisible()
  await pause()
  await dose('钙片', '08:00').click()
  await pause()
  // Sunday's cards are still shown, but the tap on them was most likely meant for Monday: it is
  // stored for neither day.
  expect(await stored(sunday)).toEqual([])
  await release()
  await expect.element(page.getByText(/^今天的用药还没读取到/)).not.toBeInTheDocument()
  await pause()
  await dose('钙片', '08:00').click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  expect([await stored(sunday), await stored(monday)]).toEqual([[], ['钙片 08:00']])
})

test('where another screen has named yesterday on a new day, its doses can be taken', async () => {
  setClock(`${today}T23:58`)
  await openHome()
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  await router.push('/my')
  // Midnight passes while another screen is open. The home screen then opens on the new day with
  // yesterday as the day to show.
  setClock(`${addDays(today, 1)}T00:02`)
  localStore.set('isReminder', 'true')
  localStore.set('remindTime', today)
  await router.push('/remindMeds')
  // The entry is gone once the screen has taken the day from it; before that, a tap could meet the
  // wrong day.
  await vi.waitFor(() => expect(localStore.get('remindTime')).toBeNull())
  await expect.element(page.getByText(/^今天的用药还没读取到/)).not.toBeInTheDocument()
  await pause()
  await dose('钙片', '08:00').click()
  await expect.element(dose('钙片', '08:00')).toBeChecked()
  // The dose belongs to the day that was named, not to the one that the clock shows.
  expect(await stored()).toEqual(['钙片 08:00'])
})

test('just after midnight the button of a card takes the dose of the evening, and nothing else', async () => {
  setClock(`${today}T23:50`)
  await addReminds({ medicineName: '安眠药', takeTime: '08:00;23:45' })
  await openHome()
  // Opening and closing the menu is a touch shortly before midnight that takes nothing.
  await card('安眠药').getByRole('button', { name: '更多操作' }).click()
  await userEvent.keyboard('{Escape}')
  setClock(`${addDays(today, 1)}T00:05`)
  await standStill()
  await card('安眠药').getByRole('button', { name: '打卡' }).click()
  // At 00:05 the dose of 23:45 is the one meant. The one of 08:00 was missed as well, but stays
  // open, and so do the other cards.
  await vi.waitFor(async () => expect(await stored()).toEqual(['安眠药 23:45']))
})

test('the dose of midnight is there at midnight, though a hand is at work: the one of the night before is taken', async () => {
  setClock(`${today}T23:50`)
  await addReminds({ medicineName: '抗生素', takeTime: '00:00;12:00' })
  await openHome()
  await expect.element(dose('钙片', '20:00')).toBeVisible()
  await standStill()
  // A tap ten minutes before midnight: a hand is at work when the day changes.
  await dose('钙片', '20:00').click()
  await expect.element(dose('钙片', '20:00')).toBeChecked()
  const tomorrow = addDays(today, 1)
  setClock(`${tomorrow}T00:01`)
  // The new day shows all the same, since it has a dose at 00:00 that is due now.
  await expect.element(dayButton(tomorrow)).toHaveAttribute('aria-current', 'date')
  await standStill()
  await dose('抗生素', '00:00').click()
  await expect.element(dose('抗生素', '00:00')).toBeChecked()
  // The tap on 00:00 is stored for the new day.
  expect(await stored(tomorrow)).toEqual(['抗生素 00:00'])
})

test('a dose of the evening that was forgotten yesterday is not stored for tonight, unless its user says so', async () => {
  setClock(`${today}T07:10`)
  const yesterday = addDays(today, -1)
  await openHome()
  await standStill()
  // At 07:10 the dose of 20:00 may be the one of last night or the one of tonight, so the screen
  // asks which.
  await dose('钙片', '20:00').click()
  await page.getByRole('button', { name: '昨天 20:00' }).click()
  await message('昨天 20:00 的药已打卡')
  expect([await stored(yesterday), await stored()]).toEqual([['钙片 20:00'], []])
  // Now the coming one alone is open.
  await pause()
  // Last night's is stored by now, so no question comes and the tap takes tonight's.
  await dose('钙片', '20:00').click()
  await expect.element(dose('钙片', '20:00')).toBeChecked()
  // For this medicine last night's dose is still open, so the question comes again.
  await dose('鱼油', '20:00').click()
  await page.getByRole('button', { name: '今天 20:00' }).click()
  await expect.element(dose('鱼油', '20:00')).toBeChecked()
  expect([await stored(yesterday), await stored()]).toEqual([['钙片 20:00'], ['钙片 20:00', '鱼油 20:00']])
})

test('a screen that stays visible overnight shows the new day, and takes its doses', async () => {
  setClock(`${today}T23:50`)
  await openHome()
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  const tomorrow = addDays(today, 1)
  await standStill()
  setClock(`${tomorrow}T00:01`)
  // Nobody has touched the screen for a minute.
  settle()
  await expect.element(dayButton(tomorrow)).toHaveAttribute('aria-current', 'date')
  await pause()
  await dose('钙片', '08:00').click()
  // Just after midnight 08:00 could mean either day, so the day is asked for here too.
  await page.getByRole('button', { name: '今天 08:00' }).click()
  await message('打卡成功')
  expect([await stored(), await stored(tomorrow)]).toEqual([[], ['钙片 08:00']])
})

test('quick taps on the button of a card take one dose', async () => {
  // At noon the dose of 08:00 is due and the one of 20:00 is not. That second one is what a tap
  // too many could take.
  setClock(`${today}T12:00`)
  await openHome()
  const button = card('钙片').getByRole('button', { name: '打卡' })
  const tap = () => (button.element() as HTMLElement).click()
  const start = performance.now()
  // While the screen still finds its place, a tap takes nothing.
  await vi.waitFor(async () => {
    tap()
    expect(await stored()).toHaveLength(1)
  })
  await message('打卡成功')
  // On a busy machine seconds pass between the taps of a test: it says itself when these are.
  for (const later of [1500, 3000]) {
    const time = vi.spyOn(performance, 'now').mockReturnValue(start + later)
    tap()
    time.mockRestore()
  }
  // Still one: the later taps have not gone on to the dose of 20:00.
  expect(await stored()).toHaveLength(1)
})

test('no other card comes under a hand that was at work, also when the day is read anew', async () => {
  await addReminds({ medicineName: '维生素', takeTime: '07:00;21:00' })
  await openHome()
  // The topmost card, which is the one that could slip away under a finger.
  const first = () => document.querySelector('.remind_row')?.textContent
  await expect.poll(first).toContain('维生素')
  await standStill()
  await dose('维生素', '07:00').click()
  await message('打卡成功')
  // 06:00 is earlier than any other dose, so in a fresh order this card would be the first.
  await addReminds({ medicineName: '叶酸', takeTime: '06:00' })
  ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  await expect.element(card('叶酸')).toBeVisible()
  // Longer than a card celebrates.
  await new Promise((resolve) => setTimeout(resolve, 9000))
  // The list has been read and the new card is shown, yet the card that was touched keeps its
  // place.
  expect(first()).toContain('维生素')
  expect(await stored()).toEqual(['维生素 07:00'])
  lookAgain()
  await expect.poll(first).toContain('叶酸')
})

test('a dose that is taken back on a day which its plan no longer admits can be taken again', async () => {
  // The weekday is picked by its number, 0 for 日 and 3 for 三. It is that of the other day, so the
  // plan leaves today out.
  const repeatWeekFrequency = JSON.stringify(['日一二三四五六'[weekdayOf(otherDay)]])
  await addReminds({ medicineName: '叶酸', repeatWeekFrequency })
  const { id } = (await $get('/remind/getRemindList1')).data!.find(({ medicineName }) => medicineName === '叶酸')!
  // Stored directly on the backend, as the screen offers no dose on a day outside the plan.
  for (const clockTime of ['08:00', '20:00'])
    await $post('/remind/clockIn', { remindId: id, clockDate: today, clockTime }, { count: 0 })
  await openHome()
  // All doses of the card are taken, so it has to be looked for among the finished ones.
  await page.getByRole('button', { name: '已完成用药' }).click()
  await standStill()
  for (const time of ['08:00', '20:00']) {
    await dose('叶酸', time).click()
    await expect.element(dose('叶酸', time)).not.toBeChecked()
  }
  await message('取消打卡成功')
  // The day is read anew meanwhile.
  await addReminds({ medicineName: '维生素' })
  ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  await expect.element(card('维生素')).toBeVisible()
  await pause()
  // The plan alone would no longer bring this dose up, and the list has been read since. It must
  // still be there for whoever took it back by mistake.
  await dose('叶酸', '08:00').click()
  await expect.element(dose('叶酸', '08:00')).toBeChecked()
  await expect.element(dose('叶酸', '20:00')).not.toBeChecked()
  expect(await stored()).toEqual(['叶酸 08:00'])
})

test('the last dose of a card is celebrated, and the card makes room for the others once the hand rests', async () => {
  await addReminds({ medicineName: '维生素', takeTime: '09:00;10:00' })
  await openHome()
  // The first answer comes 300 ms late, so the second dose is tapped while the first is still on
  // its way.
  await failNext('/remind/clockIn', { delay: 300 })
  await dose('维生素', '09:00').click()
  await dose('维生素', '10:00').click()
  await expect.element(page.getByText('这个药今天都吃了')).toBeInTheDocument()
  await expect.element(page.getByText('共完成 1 项用药任务')).toBeVisible()
  await expect.element(page.getByText('这个药今天都吃了')).not.toBeInTheDocument()
  // The celebration is over, but the card stays where it is until the user looks anew.
  await expect.element(card('维生素')).toBeVisible()
  lookAgain()
  await expect.poll(() => card('维生素').query()).toBeNull()
  await page.getByRole('button', { name: '已完成用药' }).click()
  await rest()
  // From among the finished ones a dose can still be taken back.
  await dose('维生素', '09:00').click()
  await expect.element(dose('维生素', '09:00')).not.toBeChecked()
})

test('a reminder that is shared to look at can neither be ticked off nor changed', async () => {
  // The owner is a second account with a reminder of its own, so that the visitor can be the one
  // who only looks.
  await signInRegistered()
  await addReminds({ medicineName: '降压药' })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!
  const { data: share } = await $post('/remind/share/add', {
    type: 1,
    isEdit: false,
    userCategory: 1,
    remindIdList: [id],
  })
  await signInVisitor()
  await $get('/remind/share/bind', { code: String(share.data) })
  await openHome()
  await dose('降压药', '08:00').click()
  // The two messages differ in their comma, a full-width one here and a plain one below. As the
  // text is matched exactly, each must be written as it is shown.
  await message('无权限，不可操作')
  await card('降压药').getByRole('button', { name: '打卡' }).click()
  await message('无权限,不可操作')
  await card('降压药').getByRole('button', { name: '更多操作' }).click()
  // The guest may remove the card, but not pause the reminder.
  await expect.element(page.getByRole('dialog', { name: '降压药' }).getByRole('button', { name: '删除' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: '暂停服用' })).not.toBeInTheDocument()
})

test("a medicine without a stock gets one when the backend can't count its dose", async () => {
  await openHome()
  await expect.element(dose('钙片', '08:00')).toBeVisible()
  await standStill()
  // This refusal is about the stock. The screen answers it by giving the medicine a stock of 0 and
  // asks for another tap.
  await failNext('/remind/clockIn', { code: 401, msg: '库存异常' })
  await dose('钙片', '08:00').click()
  await message('检测到打卡失败，请重新打卡')
  const { medicineId } = (await $get('/remind/getRemindList1')).data!.find(
    ({ medicineName }) => medicineName === '钙片',
  )!
  const read = async () => (await $get('/medicine/findById', { id: medicineId! })).data!
  expect(await read()).toMatchObject({ medicineName: '钙片', medicineCount: 0 })

  // One that has a stock keeps it, whatever the backend refuses.
  await $post('/medicine/updateMedicine', { ...(await read()), medicineCount: 20 })
  // The same code with another text is not about the stock, so the 20 must remain.
  await failNext('/remind/clockIn', { code: 401, msg: '提醒已被修改' })
  await standStill()
  await dose('钙片', '20:00').click()
  await message('提醒已被修改')
  await pause()
  expect(await read()).toMatchObject({ medicineCount: 20 })
})

test('a visitor is asked to register after every seventh dose of the week', async () => {
  const store = useAppStore()
  // The store outlives a single test, so the flag is cleared before and after this one.
  store.setBindTouch(false)
  const takeTime = '01:00;02:00;03:00;04:00;05:00;06:00;07:00'
  await addReminds({ medicineName: '眼药水', takeTime })
  const [{ id }] = (await $get('/remind/getRemindList1')).data!.filter(({ medicineName }) => medicineName === '眼药水')
  // Of the seven times the first two are left for the taps. The other five are stored directly, so
  // the taps are the sixth and the seventh dose.
  const doses = takeTime
    .split(';')
    .slice(2)
    .map((clockTime) => ({ remindId: id, clockDate: today, clockTime }))
  await $post('/remind/clockInBatch', doses, { count: 0 })
  await openHome()
  await dose('眼药水', '01:00').click()
  await expect.element(dose('眼药水', '01:00')).toBeChecked()
  await pause()
  // Six doses are not enough. The pause gives a question that came too early the time to show.
  expect(store.bindTouch).toBe(false)
  await dose('眼药水', '02:00').click()
  await expect.poll(() => store.bindTouch).toBe(true)
  expect(store.registerData).toMatchObject({ mode: 'interrupt', routePath: '' })
  store.setBindTouch(false)
})

test('a dose taken is heard and felt, with the shell of OpenHarmony by its own player', async () => {
  // The host is set up before the screen opens, so that the screen finds it from the start.
  const phone = hostedBy('OpenHarmony')
  await openHome()
  await dose('钙片', '08:00').click()
  await message('打卡成功')
  await expect
    .poll(() => phone.actions.map(({ action }) => action))
    .toEqual(expect.arrayContaining(['shortSoundPlay', 'vibrator', 'updateCard']))
})
