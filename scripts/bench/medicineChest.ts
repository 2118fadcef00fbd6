import type { Browser, Page } from 'playwright-core'
import type { Result } from '../bench.ts'
import { slowPhone } from '../bench.ts'
import { newAccount } from './account.ts'
import { serve } from './serve.ts'

const count = 300
const rounds = 5

/** The chest tab with 300 medicines: how soon another chest, the other view and the results of a search show. */
export async function medicineChest(browser: Browser): Promise<Result[]> {
  const app = await serve()
  const token = await accountWithMedicines(app.url)
  const page = await slowPhone(browser)
  await page.addInitScript((known) => localStorage.setItem('token', known), token)
  await page.goto(`${app.url}#/virtualMedicine`)
  await page.getByRole('tab', { name: `书房 (${count})` }).waitFor({ timeout: 60_000 })

  const times: Record<string, number[]> = {
    'another chest': [],
    'the grid': [],
    'the list': [],
    'a search in a chest': [],
  }
  for (let round = 0; round < rounds; round++) {
    await tap(page, '[role="tab"]')
    times['another chest']!.push(await tap(page, '[role="tab"]:nth-of-type(3)'))
    times['the grid']!.push(await tap(page, '.view'))
    times['the list']!.push(await tap(page, '.view'))
    times['a search in a chest']!.push(await page.evaluate(untilFound, `药品${round + 1}1`))
    await page.getByRole('searchbox').fill('')
  }
  await page.context().close()
  await app.close()
  return Object.entries(times).map(([what, values]) => ({
    what: `${what} with ${count} medicines`,
    value: Math.min(...values),
    limit: 200,
    unit: 'ms',
  }))
}

/** From a tap to the end of the frame that shows what it has changed. */
async function tap(page: Page, selector: string): Promise<number> {
  await page.waitForTimeout(1500)
  return page.evaluate((wanted) => {
    const start = performance.now()
    document.querySelector<HTMLElement>(wanted)!.click()
    return new Promise<number>((resolve) =>
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start))),
    )
  }, selector)
}

/** Runs in the page: types a name, and waits from the end of the pause that follows to the frame that shows the results. */
function untilFound(name: string): Promise<number> {
  const field = document.querySelector<HTMLInputElement>('input[type="search"]')!
  field.value = name
  field.dispatchEvent(new Event('input', { bubbles: true }))
  const start = performance.now() + 300
  return new Promise((resolve) => {
    const look = () => {
      // While results show, the categories beside the list do not.
      const first = document.querySelector('.lists > .medicine-area:first-child strong')?.textContent
      if (first?.startsWith(name)) setTimeout(() => resolve(performance.now() - start))
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  })
}

async function accountWithMedicines(url: string): Promise<string> {
  const { token, api } = await newAccount(url)
  const chest = await api<{ id: number }>('/medicine/addMedicineChest', { medicineChestName: '书房', type: 1 })
  for (let n = 0; n < count; n++) {
    const medicineName = `药品${n}`
    const form = {
      medicineName,
      medicineCount: 3000,
      expirationDate: '2035-01-01',
      category: n % 15,
      medicineChestId: chest.id,
    }
    const { id: medicineId } = await api<{ id: number }>('/medicine/addMedicine', form)
    await api('/remind/addRemind', {
      medicineName,
      medicineId,
      takeTime: '08:00',
      dose: '1',
      unit: '片',
      remindTime: '2020-01-01',
      takeUser: '',
    })
  }
  return token
}
