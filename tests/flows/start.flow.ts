import { afterAll, beforeAll, expect, inject, test } from 'vitest'
import { chromium } from 'playwright-core'
import type { Browser } from 'playwright-core'
import { findChromium } from '../../scripts/chromium.ts'

let browser: Browser
beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findChromium() })
})
afterAll(() => browser.close())

test('the application starts in a plain browser', async () => {
  const page = await browser.newPage({ viewport: { width: 375, height: 812 } })
  await page.goto(inject('appUrl'))
  await page.getByText('这个页面正在准备中').waitFor()
  expect(await page.title()).toBe('Dosiva')
})
