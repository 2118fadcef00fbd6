import type { Browser } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { newAccount } from './account.ts'
import { serve } from './serve.ts'

const rounds = 5

/** How soon the editor shows a stored reminder once it is read. */
export async function editForm(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const { token, api } = await newAccount(app.url, { family: true })
  const [remind] = await api<{ id: number }[]>('/remind/getRemindList1')
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const page = await slowPhone(browser)
    await page.addInitScript((known) => localStorage.setItem('token', known), token)
    await page.goto(`${app.url}#/remindMeds`)
    await page.locator('.remind_row').first().waitFor()
    await page.waitForTimeout(3000)
    times.push(await page.evaluate(untilFormShows, `/editReminder?id=${remind!.id}`))
    await page.context().close()
  }
  await app.close()
  return [
    {
      what: 'the form of a stored reminder, from the reply to its frame',
      value: Math.min(...times),
      limit: 200,
      unit: 'ms',
    },
  ]
}

/** Runs in the page: opens the editor, and waits from the reminder's reply to the frame that shows its take times. */
function untilFormShows(path: string): Promise<number> {
  return new Promise((resolve) => {
    const { text } = Response.prototype
    Response.prototype.text = async function () {
      const body = await text.call(this)
      if (this.url.includes('/findRemind')) {
        const start = performance.now()
        const look = () => {
          if (document.querySelector('#sec-meds .time')) setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(look)
        }
        requestAnimationFrame(look)
      }
      return body
    }
    sessionStorage.setItem('stopRouter', 'Y')
    location.hash = path
  })
}
