/*
 * Follows one plan across two accounts of a family, each on a phone of its own. The mother's phone
 * puts the plan into its calendar and its reminders, then the daughter pauses it through the
 * backend. Nothing reaches the mother's phone at that moment; its entries go when her application
 * reads the plans again.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { Remind } from '../../src/contract/remind.ts'
import { api } from '../setup/api.ts'
import { memberLogin, newLogin, openApp } from '../setup/openApp.ts'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Gives the calendar's times first, then the reminders'. Dropping 11 characters removes the date
 * and its separator, as in 2025-01-06T21:00, which leaves 21:00.
 */
const timesIn = (page: Page) =>
  page.evaluate(() =>
    [window.sandboxPhone.calendar, window.sandboxPhone.reminders].map((entries) =>
      entries.map(({ next }) => next?.slice(11)),
    ),
  )

test('what a daughter pauses on her phone no longer rings on her mother’s, once that looks at the app again', async () => {
  const login = await newLogin({ registered: true, family: ['reminds'] })
  const hers = await memberLogin(login, '妈妈')
  const reminds = await api<Remind[]>(hers.token!, '/remind/getRemindList1')
  const { id } = reminds.find(({ medicineName }) => medicineName === '阿托伐他汀钙片')!
  const mother = await openApp({
    shell: 'HOM',
    path: `/editReminder?id=${id}`,
    stored: hers,
    phone: { notifications: 'granted' },
  })
  await mother.getByRole('checkbox', { name: '本地提醒' }).tap()
  await button(mother, '更多提醒方式').tap()
  await mother.getByRole('checkbox', { name: '日历提醒' }).tap()
  await button(mother, '确定').tap()
  await mother.getByText('记一下').waitFor()
  expect(await timesIn(mother)).toEqual([['21:00'], ['21:00']])

  const daughter = await openApp({ shell: 'Android', path: `/remindDetails?id=${id}`, stored: login })
  await button(daughter, '更多').tap()
  await button(daughter, '暂停用药').tap()
  await button(daughter, '确认').tap()
  await daughter.getByText('对方下次打开应用后才会更新').waitFor()

  // Leaving the reminders and coming back makes her application look again, without a reload.
  await mother.getByText('诊籍', { exact: true }).last().tap()
  await mother.getByText('我创建的').waitFor()
  await mother.getByText('提醒', { exact: true }).last().tap()
  await expect.poll(() => timesIn(mother)).toEqual([[], []])
})
