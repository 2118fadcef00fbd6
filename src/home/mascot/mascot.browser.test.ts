/*
 * Drives the home screen in a browser and reads what the mascot says there. The tests prepare
 * stored values, reminders and the backend's lines first and open the screen afterwards, since its
 * lines are fetched when it opens. Later steps then act through taps, a native callback or the
 * clock.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import type { NativeCallbacks } from '@/contract/native.ts'
import { addDays, dayOfDate, weekdayOf } from '@/domain/days.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { localStore } from '@/shell/state/storage.ts'
import { answerNext, failNext, signInVisitor } from '../../../tests/setup/account.ts'
import { passNight, setClock } from '../../../tests/setup/clock.ts'
import { addReminds, openHome } from '../../../tests/setup/home.ts'

const today = dayOfDate(new Date())
const says = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible()
const dose = (name: string) =>
  page.getByRole('listitem').filter({ hasText: name }).getByRole('checkbox', { name: '08:00' })

beforeEach(async () => {
  passNight()
  localStore.set('isGuide', 'true')
  localStore.set('isViewSelect', 'true')
  await signInVisitor()
})

test('each day begins with the next line of the backend’s, and goes on with the sentence of the day', async () => {
  await addReminds({ medicineName: '钙片' })
  await answerNext(
    '/remind/ip/writing',
    ['一', '二', '三'].map((content) => ({ type: 0, content: `第${content}句` })),
  )
  // With place 1 stored for yesterday, the new day takes (1 + 1) % 3 = 2, the third line.
  localStore.set('randomIndex', '1')
  localStore.set('currenTime', addDays(today, -1))
  await openHome()
  await says('第三句')
  expect(localStore.get('randomIndex')).toBe('2')

  localStore.set('isReminder', 'true')
  await page.getByRole('heading', { name: '提醒' }).click()
  await expect.element(page.getByText('第三句')).not.toBeInTheDocument()
  // A greeting, a festival or a solar term. The plain weekday sentences, which come outside the
  // known years, would not match.
  await says(/^([早中晚]上?午?好。|今日|..时节，)/)
})

test('a reminder that was added for somebody is spoken of once, by the name', async () => {
  await addReminds({ medicineName: '钙片' })
  // The day counts as begun, so no rotating line is due and the added reminder is spoken of in
  // place of the sentence of the day.
  localStore.set('currenTime', today)
  localStore.writeJson('ipParams', { medicineName: '钙片', relationName: '妈妈', isOneself: 0 })
  await openHome()
  await says('妈妈的提醒放好了，有你真好。')
  // The entry is removed as it is used; otherwise the next occasion would repeat the line.
  expect(localStore.readJson('ipParams')).toBeUndefined()
})

test('after a dose it tells what is worth knowing, and stays with it when it is touched', async () => {
  // Two days lie within the three on which the end of a course is mentioned. The second medicine
  // stays open, so the day is not done and the praise is a random one; that is why only the end of
  // the text is matched.
  const remindTimeEnd = addDays(today, 2)
  await addReminds(
    { medicineName: '青霉素', takeTime: '08:00', remindTimeEnd },
    { medicineName: '钙片', takeTime: '08:00' },
  )
  await openHome()
  await dose('青霉素').click()
  await says(/青霉素快结束了，还剩 2 天。$/)
  // After a dose the movement is not `idle`, so a tap on the header changes nothing.
  await page.getByRole('heading', { name: '提醒' }).click()
  await says(/青霉素快结束了，还剩 2 天。$/)
})

test('that all is taken is said only while it is true', async () => {
  await addReminds({ medicineName: '钙片', takeTime: '08:00' })
  localStore.writeJsonOf('plantShowOnHomePage_', accountId()!, false)
  await answerNext('/remind/ip/writing', [{ type: 3, content: '都吃完了' }])
  await openHome()
  const praise = page.getByText(/都吃完了/)
  const tick = async (name: string) => {
    // A dose that was just taken rests for two seconds.
    await new Promise((resolve) => setTimeout(resolve, 2200))
    await dose(name).click()
  }
  async function addAnother(): Promise<void> {
    await addReminds({ medicineName: '鱼油', takeTime: '08:00' })
    ;(window as Partial<NativeCallbacks>).clockInUpdate?.()
  }
  // Each entry names the dose that completes the day, then what ends that state: taking it back,
  // one more open dose, or a new day. The order matters: the first end leaves 钙片 open for the
  // second round, and the second leaves 鱼油 open for the third.
  const ends: [last: string, end: () => unknown][] = [
    ['钙片', () => tick('钙片')],
    ['钙片', addAnother],
    ['鱼油', () => setClock(`${addDays(today, 1)}T07:00`)],
  ]
  for (const [last, end] of ends) {
    await tick(last)
    await expect.element(praise).toBeVisible()
    await end()
    await expect.element(praise).not.toBeInTheDocument()
  }
})

test('after one dose of Sunday, ticked off on Monday after midnight, it does not say that all were taken', async () => {
  // Monday of the current week: on a Wednesday, 1 - 3 goes two days back.
  const monday = addDays(today, 1 - weekdayOf(today))
  setClock(`${monday}T00:10`)
  await addReminds({ medicineName: '钙片', takeTime: '08:00;23:00' })
  // Both lines for doses made up are on offer, so a day wrongly taken as complete would show the
  // second one. An empty list of yesterday's cards must not count as all taken, though `every` is
  // true for it.
  await answerNext('/remind/ip/writing', [
    { type: 7, content: '补上了一次' },
    { type: 8, content: '昨天的都补完了' },
  ])
  await openHome()
  const card = page.getByRole('listitem').filter({ hasText: '钙片' })
  await expect.element(card).toBeVisible()
  // A tap on a card that has just come was not meant for it.
  await new Promise((resolve) => setTimeout(resolve, 500))
  await card.getByRole('button', { name: '打卡' }).click()
  await page.getByRole('button', { name: '昨天 23:00' }).click()
  await says('补上了一次')
})

test('without its lines the header stays silent, and the doses don’t', async () => {
  await addReminds({ medicineName: '钙片', takeTime: '08:00' })
  await failNext('/remind/ip/writing', { code: 1005 })
  await openHome()
  await dose('钙片').click()
  await expect.element(dose('钙片')).toBeChecked()
  // The pose is set even where no line is found. Waiting for it matters, because the check of the
  // text below looks only once and would otherwise pass before the mascot has reacted.
  await expect.poll(() => document.querySelector('.home-header .done')).toBeTruthy()
  expect(document.querySelector('.header-words')!.textContent).toBe('')
})
