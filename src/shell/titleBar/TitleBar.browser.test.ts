/*
 * Renders the title bar in a real browser and measures it: its height on each kind of phone, the
 * room a long title gets, and its heading and back button as assistive technology finds them.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import type { PhoneModel } from '@/contract/native.ts'
import { useAppStore } from '../state/store.ts'
import TitleBar from './TitleBar.vue'

test.each<[PhoneModel, number]>([
  ['IOS', 54],
  ['Android', 34],
  ['OpenHarmony', 34],
  ['HOM', 0],
  ['unKnow', 0],
])('on %s %i px stay free for the status bar, and the row is 48 px high', async (shell, gap) => {
  // Set before rendering, on the store that the whole page shares.
  useAppStore().setPhoneModel(shell)
  // An unusual root font size: a height given in rem would grow with it and miss the sum, such as
  // 54 + 48 = 102 on IOS.
  document.documentElement.style.fontSize = '22px'
  const screen = await render(TitleBar, { attrs: { title: '设置' } })
  expect(screen.container.firstElementChild?.getBoundingClientRect().height).toBe(gap + 48)
  // Undone here, since the next tests measure in the same document.
  document.documentElement.style.fontSize = ''
})

test.each(['阿托伐他汀钙分散片', '早晨起床以后空腹时量的腰围和臀围还有体重'])(
  'the long title %s ends where the buttons beside it begin',
  async (title) => {
    const screen = await render(TitleBar, {
      attrs: { title, leftArrow: true },
      slots: { right: '<button style="width: 7rem">更多</button>' },
    })
    const end = (name: string) => screen.getByText(name).element().getBoundingClientRect()
    expect(end(title).right).toBeLessThanOrEqual(end('更多').left)
  },
)

test('the title is a heading and the arrow a button that leads back', async () => {
  const back = vi.fn()
  const screen = await render(TitleBar, { attrs: { title: '设置', leftArrow: true, onClickLeft: back } })
  await expect.element(screen.getByRole('heading', { name: '设置' })).toBeVisible()
  await screen.getByRole('button', { name: '返回' }).click()
  expect(back).toHaveBeenCalledOnce()
})
