/*
 * Opens the help screens by their addresses and follows them to the guides, which are HTML pages
 * of their own inside an iframe. One guide is opened through the menu; the pages of all topics are
 * then fetched directly and their files checked, without clicking through each.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { router } from '@/shell/navigation/router.ts'
import { signInRegistered } from '../../../tests/setup/account.ts'
import { isAt, openScreen } from '../../../tests/setup/openScreen.ts'
import { topics } from './topics.ts'

beforeEach(async () => void (await signInRegistered()))

const frame = () => document.querySelector('iframe')!

test('each topic of the menu opens its guide, whose pictures are all there', async () => {
  await openScreen('/helpGuide')
  await page.getByRole('button', { name: '如何使用药箱管理功能' }).click()
  await isAt('/Versionlog')
  await expect.element(page.getByRole('heading', { name: '如何使用药箱管理功能' })).toBeVisible()
  // The frame loads separately from the screen around it, so its heading may come later than the
  // one outside.
  await expect.poll(() => frame().contentDocument?.querySelector('h1')?.textContent).toBe('如何使用药箱管理功能')

  for (const { page: name } of topics) {
    // Only the file name is exchanged, so each guide is looked for where the frame found the first
    // one.
    const address = new URL(frame().src.replace(/\w+\.html/, `${name}.html`))
    const guide = new DOMParser().parseFromString(await (await fetch(address)).text(), 'text/html')
    expect(guide.querySelectorAll('h3').length, name).toBeGreaterThan(2)
    const needed = [...guide.querySelectorAll('img, link')].map(
      (needs) => needs.getAttribute('src') ?? needs.getAttribute('href')!,
    )
    for (const file of needed) {
      // The attributes are read as written and resolved against the guide's own address. The type
      // is checked because a server may answer an unknown path with a page instead of an error.
      const type = (await fetch(new URL(file, address))).headers.get('Content-Type')
      expect(type, file).toMatch(/image\/webp|text\/css/)
    }
  }
})

test('an address without a known guide shows the menu, which opens one in its place', async () => {
  await openScreen('/Versionlog', { type: '9' })
  await page.getByRole('button', { name: '轻松创建喝水提醒' }).click()
  // There is no frame while the menu is shown, so frame() can give null here despite its type.
  await expect.poll(() => frame()?.src).toMatch(/water\.html/)
})

test('the fourth dot always begins with the medicine cards, and Back closes what is explained', async () => {
  await openScreen('/newGuide')
  const dot = page.getByRole('button', { name: '4 药品视角卡片' })
  const explained = (name: string) => page.getByRole('dialog', { name })
  await dot.click()
  await page.getByRole('tab', { name: '时间视角卡片' }).click()
  await expect.element(explained('时间视角卡片')).toBeVisible()
  // The open explanation uses up this step back, so the route stays at /newGuide.
  router.back()
  await expect.element(explained('时间视角卡片')).not.toBeInTheDocument()
  await isAt('/newGuide')
  // The tab was changed before the explanation was closed, so this shows that the choice is not
  // carried over.
  await dot.click()
  await expect.element(explained('药品视角卡片')).toBeVisible()
})
