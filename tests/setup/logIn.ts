/*
 * Takes a page through the login by SMS code, and fetches from the sandbox's control address the
 * code that was sent to the phone.
 */
import type { Page } from 'playwright-core'
import { expect, inject } from 'vitest'

async function lastCode(phone: string): Promise<string | undefined> {
  const response = await fetch(`${inject('appUrl')}/sandbox-control/sms?phone=${phone}`)
  return (await response.json()).code
}

/** For flows: from the entry page of the login, by an SMS code. */
export async function logIn(page: Page, phone: string): Promise<void> {
  await page.getByRole('checkbox', { name: '我已阅读并同意' }).tap()
  await page.getByRole('button', { name: '手机验证码登录' }).tap()
  await page.getByLabel('手机号').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).tap()
  // The code arrives some time after the tap, so it is polled for before it is typed in.
  await expect.poll(() => lastCode(phone)).toBeTruthy()
  await page.getByLabel('验证码').fill((await lastCode(phone))!)
  await page.getByRole('button', { name: '登录', exact: true }).tap()
}
