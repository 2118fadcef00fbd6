import type { Browser, Page } from 'playwright-core'
import { afterAll, afterEach, inject } from 'vitest'
import { answerModes } from '../../sandbox/phone/answers.ts'
import type { AnswerMode, AnswerPlan } from '../../sandbox/phone/answers.ts'
import type { PhoneSettings } from '../../sandbox/phone/device.ts'
import type { OperationName } from '../../sandbox/phone/operations.ts'
import type { ShellName } from '../../src/contract/native.ts'
import { findChromium } from '../../scripts/chromium.ts'
import type { NewAccount } from './account.ts'
import { keepMessages } from './messages.ts'
import { setClockAhead } from './moment.ts'

export interface Opening {
  /** the native shell around the application; none: a plain browser */
  shell?: ShellName
  /** the route to start on, such as "/my"; none: the start address */
  path?: string
  /** what the phone is, knows and allows from the start */
  phone?: Partial<PhoneSettings>
  /** how the shell answers from the start, where not as usual */
  answers?: Partial<Record<OperationName, AnswerMode | AnswerPlan>>
  /** what the application has stored in an earlier run */
  stored?: Record<string, string>
  /** what the phone's clock says when it opens the application, where not the time of the run */
  at?: string
  /** errors in the page are part of the test */
  mayFail?: boolean
  /** the test takes the phone to other zones: until then it is where the tests run */
  travels?: boolean
}

/** A new account on the backend of the flows, and what a phone that uses it has stored. */
export const newLogin = (account: NewAccount & { registered?: boolean } = {}) => signIn('/account', account)

/** The account of somebody in the seeded family of a login, such as "妈妈", on a phone of her own. */
export const memberLogin = ({ token = '' }: Record<string, string>, nickName: string) =>
  signIn('/member', { nickName }, token)

async function signIn(path: string, body: object, Token = ''): Promise<Record<string, string>> {
  const init = { method: 'POST', headers: { Token }, body: JSON.stringify(body) }
  const response = await fetch(`${inject('appUrl')}/sandbox-control${path}`, init)
  const { token, user } = await response.json()
  const id = String(user.id)
  const known = { token, isGuide: 'true', isViewSelect: 'true' }
  if (user.accountSource === 3) return { ...known, noLoginId: id }
  return { ...known, loginUser: id, loginCheckFlag: 'Y', phone: user.phone }
}

let browser: Promise<Browser> | undefined

/** An old browser needs a driver of its time: `scripts/oldWebView.ts` names both. */
async function launch(): Promise<Browser> {
  const driver = process.env.BROWSER_DRIVER ?? 'playwright-core'
  const { chromium } = (await import(/* @vite-ignore */ driver)) as typeof import('playwright-core')
  return chromium.launch({ executablePath: findChromium() })
}
let pages: { page: Page; errors: string[] }[] = []

/** Opens the built application on a phone of its own. One browser serves a file; each page closes with its test. */
export async function openApp({
  shell,
  path,
  phone,
  answers = {},
  stored = {},
  at,
  mayFail,
  travels,
}: Opening = {}): Promise<Page> {
  browser ??= launch()
  const origin = inject('appUrl')
  const plans = Object.fromEntries(
    Object.entries(answers).map(([operation, mode]) => [
      operation,
      typeof mode === 'string' ? answerModes[mode] : mode,
    ]),
  )
  const items = {
    ...stored,
    ...(shell && { [`sandboxPhone:${shell}`]: JSON.stringify({ settings: phone, answers: plans }) }),
  }
  const context = await (
    await browser
  ).newContext({
    viewport: { width: 375, height: 812 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    timezoneId: travels ? undefined : 'Asia/Shanghai',
    storageState: {
      cookies: [],
      origins: [{ origin, localStorage: Object.entries(items).map(([name, value]) => ({ name, value })) }],
    },
  })
  // On a busy machine a screen may take longer than the usual half minute.
  context.setDefaultTimeout(60_000)
  await context.addInitScript(setClockAhead, inject('clockLead'))
  // No hand is as fast as a test's: for the application, a second lies between its taps.
  await context.addInitScript(() => {
    let taps = 0
    Object.defineProperty(MouseEvent.prototype, 'timeStamp', { get: () => ++taps * 1000 })
  })
  await context.addInitScript(keepMessages)
  const page = await context.newPage()
  if (at) await page.clock.install({ time: at })
  const errors: string[] = []
  pages.push({ page, errors })
  if (!mayFail) {
    page.on('pageerror', (error) => errors.push(error.stack ?? error.message))
    // The phone says so when it was sent something that a real shell would not understand.
    page.on('console', (message) => {
      if (message.type() === 'error' && message.text().startsWith('sandbox phone')) errors.push(message.text())
    })
  }
  await page.goto(`${origin}/${shell ? `?shell=${shell}` : ''}${path ? `#${path}` : ''}`)
  return page
}

afterEach(async () => {
  const opened = pages
  pages = []
  await Promise.all(opened.map(({ page }) => page.context().close()))
  const errors = opened.flatMap((each) => each.errors)
  if (errors.length) throw new Error(`errors in the page:\n${errors.join('\n')}`)
})

afterAll(async () => (await browser)?.close())
