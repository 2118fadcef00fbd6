/*
 * Cuts the lazily loaded scripts off from a running page and checks how the application recovers.
 * Each test first waits until home stands, and only then sets a rule on script addresses, so that
 * the start itself is not hit. The rules stand for a lost network, for scripts that a release has
 * removed, and for an entry script that does not arrive. Each is lifted or relaxed before the step
 * that has to succeed.
 */
import { expect, test } from 'vitest'
import type { Page } from 'playwright-core'
import { newLogin, openApp } from '../setup/openApp.ts'

const openHome = async () => {
  const page = await openApp({
    shell: 'HOM',
    stored: await newLogin({ registered: true, family: true }),
    mayFail: true,
  })
  await page.getByRole('button', { name: '筛选' }).waitFor()
  return page
}
const openScreen = (page: Page) => page.evaluate(() => window.sandboxPhone.tapCard('/addReminder'))
const addReminder = (page: Page) => page.getByRole('heading', { name: '添加提醒' })
const scripts = /assets\/.*\.js/

test('a sheet and a screen that failed to load come with the next tap, also where the web view remembers the failure', async () => {
  const page = await openHome()
  const filter = page.getByRole('button', { name: '筛选' })
  // Plays a web view that keeps a failed module: an address that failed once as a script is
  // refused for as long as the page lives, even when the network is back.
  const failed = new Set<string>()
  // A page that is loaded anew remembers nothing.
  page.on('request', (request) => request.isNavigationRequest() && failed.clear())
  let isOffline = true
  await page.route(scripts, (route) => {
    const address = route.request().url()
    const isModule = route.request().resourceType() === 'script'
    if (isOffline && isModule) failed.add(address)
    // Offline, everything under assets is refused. Online, a script whose address is in the set is
    // still refused, while the same address fetched in another way, or a new address, gets
    // through. Plain repetition of the import would therefore fail on the second tap.
    return isOffline || (isModule && failed.has(address)) ? route.abort() : route.continue()
  })
  await filter.tap()
  await page.getByRole('alert').filter({ hasText: '请检查网络后重试' }).waitFor()
  await openScreen(page)
  await page.getByRole('alert').filter({ hasText: '页面没有加载出来' }).waitFor()
  isOffline = false
  await filter.tap()
  await page.getByRole('dialog', { name: '筛选' }).getByRole('button', { name: '取消' }).tap()
  await openScreen(page)
  await addReminder(page).waitFor()
})

test('after a new release the page is loaded anew where its user wanted to go, but not over what he has typed', async () => {
  const page = await openHome()
  await page.route(scripts, (route) => route.fulfill({ status: 404 }))
  // Set before the tap that brings the new load about. The rule goes as soon as the page
  // navigates, else the page loaded anew would get 404 for its scripts as well.
  page.once('framenavigated', () => page.unroute(scripts))
  await openScreen(page)
  await page.waitForEvent('load')
  await addReminder(page).waitFor()

  // The second half must not depend on what the reload above left under this key.
  await page.evaluate(() => sessionStorage.removeItem('pageRenewed'))
  const name = page.getByRole('textbox', { name: '药名' }).first()
  // Types a name, breaks the scripts, opens something that needs one, and declines the reload. The
  // text must still be there. The rule is lifted at the end, so that the next steps can load their
  // screens.
  const isAsked = async (open: () => Promise<unknown>) => {
    await name.fill('维生素')
    await page.route(scripts, (route) => route.fulfill({ status: 404 }))
    await open()
    await page.getByRole('button', { name: '先不刷新' }).tap()
    expect(await name.inputValue()).toBe('维生素')
    await page.unroute(scripts)
  }
  await isAsked(async () => {
    await page.evaluate(() => window.sandboxPhone.callBack('goPrivacyPolicy'))
    await page.getByRole('button', { name: '放弃修改' }).tap()
  })
  await page.evaluate(() => history.back())
  await page.getByRole('button', { name: '放弃修改' }).tap()
  await page.getByRole('button', { name: '添加用药提醒' }).tap()
  await page.getByText('记录临时用药').tap()
  await isAsked(() =>
    page.getByRole('dialog', { name: '按需用药' }).getByRole('button', { name: '药箱', exact: true }).tap(),
  )
})

test('a page whose frame does not arrive offers to try again', async () => {
  const page = await openHome()
  await page.route(/assets\/index.*\.js/, (route) => route.abort())
  await page.reload()
  await page.getByText('页面没有加载出来').waitFor()
  // Must come before the tap, or the retry would run into the same refusal.
  await page.unroute(/assets\/index.*\.js/)
  await page.getByRole('button', { name: '重试' }).tap()
  await page.getByRole('button', { name: '筛选' }).waitFor()
})
