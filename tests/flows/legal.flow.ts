/*
 * Covers the legal texts as the different shells open them: when a title bar is drawn, how much
 * room the text gets, and that the bar stays put while the text scrolls. The later tests deal with
 * ways in and out, namely who handles the back step and which page may be read without a login.
 * Layout is compared in pixels, so the expected numbers depend on the size of the page that
 * openApp sets up.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import type { ShellName } from '../../src/contract/native.ts'
import { openApp } from '../setup/openApp.ts'

/** Height of the text pane and of the title bar above it. */
async function measure(page: Page) {
  // Gives undefined for an element that is not visible, which then fails the comparison with the
  // expected height.
  const height = async (selector: string) => (await page.locator(selector).boundingBox())?.height
  // Measuring has to wait until the text is there.
  await page.getByText('生效日期').waitFor()
  // The bar is recognised by its back button, so a bar without one would count as missing.
  return {
    pane: await height('.legal-page .content'),
    bar: (await page.getByRole('button', { name: '返回' }).count()) > 0,
  }
}

const query = (value: string) => `/privacyPolicy?isPrivacyPolicy=${value}`
// Without a bar the pane fills all 812 pixels. With one it loses 48 and a further 34, or 54 on
// iOS, which leaves 730 or 710. A small y does not bring the bar; a capital Y does. The token
// 'undefined' is a plain string and gets stored like any other.
test.each<{ shell: ShellName; path: string; token?: string; pane: number; bar: boolean }>([
  { shell: 'Android', path: '/privacyPolicy', pane: 812, bar: false },
  { shell: 'Android', path: query('y'), pane: 812, bar: false },
  { shell: 'Android', path: query('Y'), pane: 812 - 48 - 34, bar: true },
  { shell: 'IOS', path: query('Y'), pane: 812 - 48 - 54, bar: true },
  { shell: 'HOM', path: '/velkinPrivacyPolicy', token: 'undefined', pane: 812 - 48 - 34, bar: true },
  { shell: 'OpenHarmony', path: '/privacyPolicyOpen', pane: 812 - 48 - 34, bar: true },
])('$path on $shell, token $token: title bar $bar', async ({ shell, path, token, pane, bar }) => {
  const page = await openApp({ shell, path, stored: token ? { token } : {} })
  expect(await measure(page)).toEqual({ pane, bar })
})

// The last heading of each text is named so that the test can scroll right to its end.
test.each([
  { path: '/lumetPrivacyPolicy', title: '隐私政策', last: '九、联系我们' },
  { path: '/lumetUserAgreement', title: '用户协议', last: '八、联系我们' },
  { path: '/brellixPrivacyPolicy', title: '隐私政策', last: '八、关于我们' },
  { path: '/tarvoUserAgreement', title: '用户协议', last: '十四、运营与安全运行' },
])('the title of $path stays in view to the end of the text', async ({ path, title, last }) => {
  const page = await openApp({ shell: 'IOS', path: `${path}?isPrivacyPolicy=Y` })
  const bar = page.getByText(title, { exact: true })
  const before = await bar.boundingBox()
  await page.getByRole('heading', { name: last }).scrollIntoViewIfNeeded()
  // Position and size must both be the same as before the scrolling.
  expect(await bar.boundingBox()).toEqual(before)
})

test('a contents entry brings its section to the top of the text pane and moves nothing else', async () => {
  const page = await openApp({ shell: 'Android', path: query('Y') })
  const bar = page.getByRole('heading', { name: '隐私政策' })
  const before = await bar.boundingBox()
  // The same words stand in the contents and above the section; the role tells the button from the
  // heading.
  await page.getByRole('button', { name: '三、' }).tap()
  const heading = await page.getByRole('heading', { name: '三、' }).boundingBox()
  // The section has to start right below the bar, at 82, with less than half a pixel of
  // difference.
  expect(heading!.y).toBeCloseTo(48 + 34, 0)
  expect(await bar.boundingBox()).toEqual(before)
})

test('the OpenHarmony shell takes the back step itself', async () => {
  const page = await openApp({ shell: 'OpenHarmony', path: '/privacyPolicyOpen' })
  await page.getByRole('button', { name: '返回' }).tap()
  const sent = await page.evaluate(() => window.sandboxPhone.actions.filter(({ action }) => action === 'comeback'))
  // An array here must match in length too, so the message goes out exactly once. The unchanged
  // address below shows that the page does not also go back by itself.
  expect(sent).toMatchObject([{ payload: { webAction: 'comeback' } }])
  expect(page.url()).toContain('/privacyPolicyOpen')
})

test('a shell that opens a page keeps it without a login, except where the whole application starts', async () => {
  // Promise.all keeps the order of the paths, so kept is the first page and left the second,
  // whichever opens sooner.
  const [kept, left] = await Promise.all(
    ['/tarvoUserAgreement', '/savorinPrivacyPolicy'].map((path) => openApp({ shell: 'Android', path })),
  )
  // Waiting for this page to move on also gives the other one time to do so, which makes the check
  // after it meaningful.
  await left!.waitForURL(/#\/guide/)
  expect(kept!.url()).toContain('#/tarvoUserAgreement')
})

test('the back arrow returns to the screen that led here', async () => {
  const page = await openApp({ shell: 'Android', path: '/privacyPolicy', stored: { token: 'any' } })
  const policy = page.getByRole('heading', { name: '九、关于我们' })
  await policy.waitFor()
  // Setting the hash adds an entry to the history, and the back arrow needs one to return to.
  await page.evaluate(() => (location.hash = '#/lumetPrivacyPolicy'))
  // Had the first text not gone, the last wait would succeed at once and prove nothing.
  await policy.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '返回' }).tap()
  await policy.waitFor()
})
