import { test } from 'vitest'
import { addDays, dayOfDate } from '../../src/domain/days.ts'
import { api } from '../setup/api.ts'
import { newLogin, openApp } from '../setup/openApp.ts'

const today = dayOfDate(new Date())

test('cards that have changed places before and after a question all take taps', async () => {
  const login = await newLogin({ registered: true })
  const [self] = await api<[{ id: number }]>(login.token!, '/remind/takeUserList')
  const names = ['甲片', '乙片', '丙片', '丁片', '戊片', '己片', '庚片', '辛片']
  for (const [place, medicineName] of names.entries())
    await api(login.token!, '/remind/addRemind', {
      medicineName,
      takeTime: `20:0${place};21:0${place}`,
      dose: '1',
      takeUser: self.id,
      remindTime: addDays(today, -1),
    })
  const page = await openApp({ stored: login })
  const tick = (name: string) => page.getByRole('button', { name: new RegExp(`^打卡 .*${name}`) })
  // The minute for which cards wait passes in a second.
  await page.evaluate(() => {
    const { setTimeout } = window
    window.setTimeout = ((act: TimerHandler, ms = 0) => setTimeout(act, ms === 60_000 ? 1000 : ms)) as typeof setTimeout
  })
  await tick('辛片').waitFor()
  // Nobody aims at a new list as fast as a test.
  await page.waitForTimeout(500)

  for (const [place, name] of names.slice(0, 5).entries()) {
    if (place === 4) {
      await page.getByRole('button', { name: '添加用药提醒' }).tap()
      await page.getByRole('button', { name: '添加日常用药' }).waitFor()
      await page.touchscreen.tap(200, 100)
      await page.getByRole('button', { name: '添加日常用药' }).waitFor({ state: 'detached' })
    }
    await tick(name).tap()
    await page.getByRole('button', { name: `今天 20:0${place}` }).tap()
    await page.getByRole('button', { name: `打卡 21:0${place} ${name}` }).waitFor()
    // The hand rests, and the cards slide to their new places. After shorter rests Chromium never took up an old style.
    await page.waitForTimeout(9000)
  }
  for (const name of names) await tick(name).tap({ trial: true, timeout: 10_000 })
}, 240_000)
