/*
 * Drives the developer pages in a browser: the bridge page under each simulated shell, the file
 * list with a signed-in account, and the scroll page with measurements that pretend a keyboard is
 * open. The tests share only the lookup of buttons by their exact name.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { failNext, signInRegistered } from '../../../tests/setup/account.ts'
import { hostedBy } from '../../../tests/setup/phone.ts'
import BridgeTest from './bridge/BridgeTest.vue'
import FileManager from './files/FileManager.vue'
import { putObject } from './files/folderStorage.ts'
import ScrollTest from './scroll/ScrollTest.vue'

const button = (name: string) => page.getByRole('button', { name, exact: true })

test('every shell understands what the bridge page sends', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  for (const shell of ['Android', 'IOS', 'HOM', 'OpenHarmony'] as const) {
    const phone = hostedBy(shell)
    const screen = await render(BridgeTest)
    for (const name of [
      '添加日历',
      '添加本地提醒',
      '添加闹钟',
      '拉起图片识别',
      '跳转兔小槽',
      '获取状态栏高度',
      '本地提醒列表',
      '获取版本',
      '跳转应用商店',
      '跳转微信',
      '跳转返回',
      '点我',
    ]) {
      await button(name).click()
    }
    // Comparing the filtered list itself, and not its length, shows the offending actions when
    // this fails.
    expect(phone.actions.filter(({ problem }) => problem)).toEqual([])
    expect([phone.calendar.length, phone.reminders.length, phone.alarms.length], shell).toEqual([1, 1, 1])
    // Phone and page both go before the next turn; a page left behind would give each button name
    // two matches.
    phone.remove()
    await screen.unmount()
  }
})

test('a scanned code is shown as text', async () => {
  // The code holds markup: rendered as HTML it would become an image, and the text looked for
  // below would not exist.
  hostedBy('IOS').set({ barCode: '<img src=x alt="点这里">' })
  await render(BridgeTest)
  await button('条形码扫描').click()
  await expect.element(page.getByText('<img src=x alt="点这里">')).toBeVisible()
  await button('取消').click()
})

test('the files of the folder are listed, and one that could not be deleted stays', async () => {
  await signInRegistered()
  // The time keeps the name apart from files of earlier runs, and & is a character with a meaning
  // of its own in addresses.
  const name = `${Date.now()}&.png`
  await putObject('star', new File(['x'], name, { type: 'image/png' }))
  await render(FileManager)
  const remove = button(`删除 star/${name}`)
  await remove.click()
  // Deleting needs credentials first, so one failed request for them is enough to make it fail.
  // The second attempt below meets no such failure and succeeds.
  await failNext('/tmpSecret/getTmpSecret', { code: 500 })
  await button('确认').click()
  await expect.element(page.getByText('删除失败')).toBeVisible()
  await remove.click()
  await button('确认').click()
  await expect.element(page.getByText('删除成功')).toBeVisible()
  await expect.element(remove).not.toBeInTheDocument()
})

test('under the keyboard the header stays in view and the field where it was, until the page is pulled against its end', async () => {
  await render(ScrollTest)
  const field = page.getByLabelText('输入框1', { exact: true })
  const heights = () =>
    [...document.querySelectorAll<HTMLElement>('.scroll-test > div:empty')].map(({ style }) => style.height)
  vi.spyOn(window, 'scrollY', 'get').mockReturnValue(100)
  // With the viewport 300 shorter than the window and the page scrolled by 100, the space before
  // the header becomes 100px and the one after it 300 - 100 = 200px. Both values must be in place
  // before the field is focused, as they are read a moment after that.
  vi.spyOn(window.visualViewport!, 'height', 'get').mockReturnValue(window.innerHeight - 300)
  await userEvent.click(field)
  await expect.poll(heights).toEqual(['100px', '200px'])

  const content = document.querySelector('.scroll-test .content')!
  // The content is now at its upper end, yet the first scroll event leaves the focus alone,
  // because no finger has moved. After the touchmove the same event blurs the field.
  content.scrollTop = 0
  window.dispatchEvent(new Event('scroll'))
  expect(document.activeElement).toBe(field.element())
  // It has to bubble, since the listener sits on the page around the content.
  content.dispatchEvent(new Event('touchmove', { bubbles: true }))
  window.dispatchEvent(new Event('scroll'))
  expect(document.activeElement).toBe(document.body)
  expect(heights()).toEqual(['0px', '0px'])
  vi.restoreAllMocks()
})
