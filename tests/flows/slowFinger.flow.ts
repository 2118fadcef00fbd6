/*
 * Rests a finger on a dose for 450 ms in four views of home and checks that this counts as a tap.
 * Each view is chosen by what is stored before the page opens. The plan has one dose at 08:00 and
 * the page's clock stands at 08:05, so the dose is due and can be taken at once.
 */
import { expect, test } from 'vitest'
import { dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'
import { pressLong } from '../setup/pressLong.ts'

const today = dayOfDate(new Date())

test.each<{ view: string; stored: Record<string, string>; name: string | RegExp }>([
  { view: 'cards', stored: { screenType: '4,1,1' }, name: /^08:00/ },
  { view: 'list of times', stored: { screenType: '4,1,2' }, name: /^08:00/ },
  { view: 'icons', stored: { screenType: '4,1,3' }, name: /^08:00/ },
  { view: 'large print', stored: { miniRemind: 'true' }, name: '吃药打卡' },
])('a finger that rests on a dose for 450 ms takes it: $view', async ({ stored, name }) => {
  const login = await newLogin({ registered: true })
  const [self] = await api<[{ id: number }]>(login.token!, '/remind/takeUserList')
  const plan = { medicineName: '钙片', takeTime: '08:00', dose: '1', takeUser: self.id, remindTime: today }
  await api(login.token!, '/remind/addRemind', plan)
  const page = await openApp({
    shell: 'Android',
    stored: { ...login, screenSortMigrated: '1', ...stored },
    at: `${today}T08:05:00+08:00`,
  })
  // Large print offers one button for the dose, the other views a checkbox that is named by its
  // time.
  const dose = page.getByRole(stored.miniRemind ? 'button' : 'checkbox', { name })
  await dose.waitFor()
  // Nobody aims at a new list as fast as a test.
  await page.waitForTimeout(500)
  await pressLong(page, dose, 450)
  const taken = () =>
    api<{ clockList?: unknown[] }[]>(
      login.token!,
      `/remind/getRemindClockList?clockBeginDate=${today}&clockEndDate=${today}`,
    )
  // Exactly one entry: the press must neither be lost nor count twice.
  await expect.poll(async () => (await taken())[0]!.clockList).toHaveLength(1)
  // Nor may it have opened the dialog of a long press. Hidden dialogs in the page are not counted.
  expect(await page.getByRole('dialog').filter({ visible: true }).count()).toBe(0)
})
