/*
 * Fills in the form for a reminder as a user would and compares three places afterwards: the
 * screen, the simulated phone and the backend. The tests go through `openForm`, `fill` and mostly
 * `save`, in that order, since each begins where the one before has left the form. What the phone
 * and the backend then hold is read from inside the page. The tests in between break off the
 * saving, by a lost network, a silent phone or a reload, and check that no entry is left without
 * its reminder.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { ShellName } from '../../src/contract/native.ts'
import type { Remind } from '../../src/contract/remind.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import type { Opening } from '../setup/openApp.ts'

/**
 * `exact` applies to a name given as text; a regular expression matches by its own rules.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const isHome = (page: Page) => page.waitForURL((url) => url.hash.startsWith('#/remindMeds'))

/** From the home screen's plus into the form, as a new user sees it: one section at a time. */
async function openForm(shell: ShellName, opening: Opening = {}): Promise<Page> {
  // `opening` is spread last, so a test can replace the path or the login too.
  const page = await openApp({ shell, path: '/remindMeds', stored: await newLogin(), ...opening })
  await page.locator('.add .add_icon').click()
  await page.locator('.method_content .list_item').first().click()
  await button(page, /^药名/).click()
  // Typing may begin only once this section is the one in focus.
  await page.locator('#sec-basic.in-focus').waitFor()
  return page
}

/**
 * Sets no time, so the tests meet the form's own 08:15 and 19:15. The switch at the end leaves the
 * form in its overview, from which the callers choose the ways of reminding and save.
 */
async function fill(page: Page, medicineName: string): Promise<void> {
  await page.getByRole('textbox', { name: '药名' }).fill(medicineName)
  await button(page, /^用量/).click()
  await page.locator('#sec-meds.in-focus').waitFor()
  await page.getByRole('textbox', { name: '每次剂量' }).fill('0.5')
  await page.getByRole('switch', { name: '总览' }).click()
}

/**
 * Returns after the click, without waiting for the outcome: each test waits for the one it
 * expects.
 */
const save = (page: Page) => button(page, '保存').click()

/**
 * Runs inside the page and turns each entry into a short row that can be compared as a whole.
 */
const phoneOf = (page: Page) =>
  page.evaluate(() => {
    const { calendar, reminders, alarms } = window.sandboxPhone
    // Drops the ten characters of the date and the one after it, so that "08:15" remains whatever
    // the day. An entry that is not due again has no time.
    const timeOf = ({ next }: { next: string | null }) => next?.slice(11)
    return {
      calendar: calendar.map((entry) => [entry.id, entry.title, entry.dose, timeOf(entry)]),
      reminders: reminders.map((entry) => [entry.id, entry.title, timeOf(entry)]),
      alarms: alarms.map((entry) => [entry.description, timeOf(entry)]),
    }
  })

/**
 * Asked from the page, since the token there belongs to the visitor whom the application is using.
 */
const remindsOf = (page: Page): Promise<Remind[]> =>
  page.evaluate(async () => {
    const answer = await fetch('/api/remind/getRemindList1', { headers: { Token: localStorage.getItem('token')! } })
    return (await answer.json()).data
  })

// Both shells get calendar entries; beyond these, Android gets alarms and the iPhone its own
// reminders. The 3 in `remindWay` is expected on Android as well, though no local reminder may be
// in that phone.
test.each<[ShellName, string, string]>([
  ['Android', '系统闹钟', '1,2,3'],
  ['IOS', '本地提醒', '2,3'],
])('a visitor adds a first reminder, and %s reminds him of it', async (shell, way, remindWay) => {
  const page = await openForm(shell)
  await fill(page, '维生素C')
  await page.getByRole('checkbox', { name: way }).click()
  await page.getByRole('checkbox', { name: '日历提醒' }).click()
  await save(page)
  await isHome(page)
  await page.locator('.remindMeds').getByText('维生素C').first().waitFor()

  // `others` has to be empty: a single saving may create one reminder only.
  const [remind, ...others] = await remindsOf(page)
  expect(others).toEqual([])
  expect(remind).toMatchObject({ takeTime: '08:15;19:15', dose: '0.5', remindWay })
  // The ids are joined by commas in the order of the times: the first belongs to 08:15, the second
  // to 19:15.
  const [first, second] = remind!.calendarId!.split(',')
  const local = remind!.localhostId!.split(',')
  const phone = await phoneOf(page)
  expect(phone.calendar).toEqual([
    [first, '维生素C', '0.5单位', '08:15'],
    [second, '维生素C', '0.5单位', '19:15'],
  ])
  expect(phone.reminders).toEqual(
    shell === 'IOS'
      ? [
          [local[0], '维生素C:0.5单位', '08:15'],
          [local[1], '维生素C:0.5单位', '19:15'],
        ]
      : [],
  )
  expect(phone.alarms).toEqual(
    shell === 'Android'
      ? [
          ['维生素C    本人', '08:15'],
          ['维生素C    本人', '19:15'],
        ]
      : [],
  )
})

// The calendar must be empty after the failed saving, although that way was ticked. The second
// saving uses the form as it stands, without filling it in again. Two entries for two times and
// one reminder show that the first attempt left no duplicate.
test('offline nothing is lost, and nothing stays in the phone', async () => {
  const page = await openForm('HOM')
  await fill(page, '维生素C')
  await page.getByRole('checkbox', { name: '日历提醒' }).click()
  await page.context().setOffline(true)
  await save(page)
  await page.getByText('填写的内容都还在').waitFor()
  expect((await phoneOf(page)).calendar).toEqual([])
  await page.context().setOffline(false)
  await save(page)
  await isHome(page)
  expect((await phoneOf(page)).calendar.length).toBe(2)
  expect((await remindsOf(page)).length).toBe(1)
})

// The missing answer must end in a notice and not in endless waiting; the home screen comes once
// it is confirmed.
test('a phone that never says whether it may notify keeps nobody from saving, but is told of', async () => {
  const page = await openForm('IOS', { answers: { haveNotificationsPermission: 'never' } })
  await fill(page, '维生素C')
  await save(page)
  await page.getByText('手机没有回答是否允许通知').waitFor()
  await button(page, '确认').click()
  await isHome(page)
})

// The saving is cut off by a reload, once while the backend is busy and once while the phone is.
// `openEntries` is what the next start has to go by.
test.each<[string, ShellName, Opening]>([
  ['backend', 'Android', {}],
  ['phone', 'IOS', { answers: { addLocalReminder: 'late' } }],
])(
  'the application ends while the %s still works on a reminder: its next start settles it',
  async (busy, shell, opening) => {
    const page = await openForm(shell, opening)
    await fill(page, '维生素C')
    await page.getByRole('checkbox', { name: '日历提醒' }).click()
    if (busy === 'phone') await page.getByRole('checkbox', { name: '本地提醒' }).click()
    // The handler neither answers nor passes the request on, so the backend never gets this
    // reminder and the saving stays open.
    await page.route('**/remind/addRemind', () => {})
    await save(page)
    await expect.poll(() => page.evaluate(() => localStorage.getItem('openEntries'))).toBeTruthy()
    // Waiting begins before the reload, so the first look at the list can't be missed.
    const look = page.waitForResponse('**/remind/getRemindList1*')
    await page.reload()
    await (await look).finished()
    // The backend may still be at work: the first look is not the last.
    await page.waitForTimeout(500)
    // The list lacks the reminder, yet both calendar entries must still be there: the change is
    // too recent to be given up.
    expect((await phoneOf(page)).calendar.length).toBe(2)
    // Makes the change ten minutes older (600,000 ms) instead of waiting. At the next start it
    // counts as given up, and its entries are taken out of the calendar.
    await page.evaluate(() => {
      const changes: { since: number }[] = JSON.parse(localStorage.getItem('openEntries')!)
      localStorage.setItem(
        'openEntries',
        JSON.stringify(changes.map((change) => ({ ...change, since: change.since - 600_000 }))),
      )
    })
    await page.reload()
    await expect.poll(async () => (await phoneOf(page)).calendar).toEqual([])
  },
)

// One tap makes the next digit replace the dose, so 1 becomes 2, but a slash keeps it as the
// numerator: 1, then "/2", gives 0.5. After a second tap typing goes on at the end: 1 and ".5"
// give 1.5, and Backspace turns 125 into 12.
test('a typed dose replaces the one that stands there, halves it, or is added to it', async () => {
  const page = await openForm('Android')
  await fill(page, '华法林')
  const dose = page.getByRole('textbox', { name: '每次剂量' })
  const type = async (stood: string, taps: number, keys: string[], place = dose) => {
    await dose.fill(stood)
    // filling in leaves the field focused; without the blur the first tap would not be the one
    // that enters it.
    await dose.blur()
    for (let tap = 0; tap < taps; tap++) await place.tap()
    for (const key of keys) await page.keyboard.press(key)
    return dose.inputValue()
  }
  expect(await type('1', 1, ['2'])).toBe('2')
  expect(await type('3', 1, ['.'])).toBe('0.')
  expect(await type('1', 1, ['/', '2'])).toBe('0.5')
  // The typed 1 replaces the old one, and "1 1/2" is then read as a whole and a fraction.
  expect(await type('1', 1, ['1', 'Space', '1', '/', '2'])).toBe('1.5')
  expect(await type('1', 2, ['.', '5'])).toBe('1.5')
  expect(await type('125', 2, ['Backspace'])).toBe('12')
  // Tapping the label has to count like tapping the field itself.
  expect(await type('1', 2, ['.', '5'], page.getByText('每次剂量：'))).toBe('1.5')
})
