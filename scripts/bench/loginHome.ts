import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { accountWithReminders } from './homeDay.ts'
import { serve } from './serve.ts'

const rounds = 3

/** How soon the home screen shows 200 reminders after a login, on a phone that leaves the application without an answer. */
export async function loginHome(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { api, phone } = await accountWithReminders(app.url, { registered: true })
  const plan = {
    medicineName: '药品',
    takeTime: '08:00',
    dose: '1',
    remindTime: '2020-01-01',
    takeUser: '',
    remindWay: '3',
    localhostId: '7',
  }
  await api('/remind/addRemind', plan)
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const page = await slowPhone(browser)
    const silent = JSON.stringify({
      answers: { addLocalReminder: { after: null }, haveNotificationsPermission: { after: null } },
    })
    await page.addInitScript((phone) => {
      // Somebody has logged out, and the page was loaded anew.
      sessionStorage.setItem('noLogin', 'Y')
      Object.assign(localStorage, {
        isGuide: 'true',
        isViewSelect: 'true',
        screenSortMigrated: '1',
        screenType: '4,1,1',
        'sandboxPhone:OpenHarmony': phone,
      })
    }, silent)
    await page.goto(`${app.url}?shell=OpenHarmony#/loginSelect`)
    await page.getByLabel('手机号').fill(phone!)
    await page.getByRole('button', { name: '获取验证码' }).click()
    await page.waitForTimeout(1000)
    const { code } = await (await fetch(new URL(`/sandbox-control/sms?phone=${phone}`, app.url))).json()
    await page.getByLabel('验证码').fill(code)
    times.push(await page.evaluate(untilHomeShows))
    await page.context().close()
  }
  await app.close()
  return [
    {
      what: 'the home screen with 200 reminders, from the reply to a login',
      value: Math.min(...times),
      limit: 1000,
      unit: 'ms',
    },
  ]
}

/** Runs in the page: logs in, and waits from the reply to the frame that shows the reminders. */
function untilHomeShows(): Promise<number> {
  return new Promise((resolve) => {
    const { text } = Response.prototype
    Response.prototype.text = async function () {
      const body = await text.call(this)
      if (this.url.includes('/verificationLogin')) {
        const start = performance.now()
        const look = () => {
          if (document.querySelectorAll('.remind_row').length > 5) setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      }
      return body
    }
    document.querySelector<HTMLElement>('form .main-button')!.click()
  })
}
