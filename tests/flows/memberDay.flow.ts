/*
 * Takes a family member's evening dose from the home of the account that looks after her, and
 * checks it on both sides. A helper logs in with the seeded reminders and opens the 21:00 dose
 * again, because both tests tick that very box. The first test reads the tick back with the
 * mother's own login. The second holds the request back, goes home and lets it through only then.
 */
import { expect, test } from 'vitest'
import type { Remind } from '../../src/contract/remind.ts'
import { dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { memberLogin, newLogin, openApp } from '../setup/openApp.ts'

const today = dayOfDate(new Date())

/** Her dose of the evening is still open, also at night. */
async function familyWithOpenDose() {
  const login = await newLogin({ registered: true, family: ['reminds'] })
  const reminds = await api<Remind[]>(login.token!, '/remind/getRemindList1')
  const { id: remindId } = reminds.find(({ medicineName }) => medicineName === '阿托伐他汀钙片')!
  await api(login.token!, '/remind/cancelClockIn', { remindId, clockDate: today, clockTime: '21:00' })
  return login
}

test('a dose ticked off for a member is taken for her as well', async () => {
  const login = await familyWithOpenDose()
  const page = await openApp({ shell: 'Android', stored: { ...login, screenType: '4,1,4' } })
  await page.getByRole('button', { name: /^妈妈/ }).tap()
  await page.getByRole('heading', { name: '妈妈' }).waitFor()
  const card = page.getByRole('listitem').filter({ hasText: '阿托伐他汀钙片' })
  const dose = card.getByRole('checkbox', { name: '21:00' })
  await dose.tap()
  await expect.poll(() => dose.isChecked()).toBe(true)

  const mother = await memberLogin(login, '妈妈')
  const reminds = await api<Remind[]>(
    mother.token!,
    `/remind/getRemindClockList?clockBeginDate=${today}&clockEndDate=${today}`,
  )
  // An array given to toMatchObject must match in length too: no entry, or a second one for the
  // same day, fails here.
  expect(reminds.find(({ medicineName }) => medicineName === '阿托伐他汀钙片')?.clockList).toMatchObject([
    { clockTime: '21:00' },
  ])
  await page.getByRole('button', { name: '返回' }).tap()
  await page.getByRole('img', { name: /阿托伐他汀钙片已全部服用/ }).waitFor()
})

test('a dose that is stored only after its user has gone home does not look open there', async () => {
  const login = await familyWithOpenDose()
  const page = await openApp({ shell: 'Android', stored: { ...login, screenType: '4,1,4' } })
  let release = () => {}
  // A promise runs its function at once, so release is already the real resolver when the next
  // line uses held.
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/remind/clockIn?*', (route) => held.then(() => route.continue()))
  await page.getByRole('button', { name: /^妈妈/ }).tap()
  await page.getByRole('listitem').filter({ hasText: '阿托伐他汀钙片' }).getByRole('checkbox', { name: '21:00' }).tap()
  await page.getByRole('button', { name: '返回' }).tap()
  // Home still shows the dose as waiting while the request is held. The other label may come only
  // after release().
  await page.getByRole('img', { name: /阿托伐他汀钙片待服用/ }).waitFor()
  release()
  await page.getByRole('img', { name: /阿托伐他汀钙片已全部服用/ }).waitFor()
})
