/*
 * Tests the small shared widgets one by one, each rendered alone with a few props and spies in
 * place of the screen around it. The recurring question is what a widget reports to its screen, in
 * which order and how often, and how it takes what the screen hands back through `rerender`. The
 * pull-down is the exception: it needs a scrolling area around it and touch events made by hand.
 */
import { userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import DropDown from './DropDown.vue'
import EmptyBox from './EmptyBox.vue'
import OperateMenu from './OperateMenu.vue'
import PullDown from './PullDown.vue'
import SearchBox from './SearchBox.vue'

// The texts depend on several props together: `isCheckAll` turns 全选 into 取消全选, 移动 is missing for a
// `type` of 2, and `isShow` swaps 隐藏 for 显示.
test.each([
  [{}, ['全选', '取消', '移动', '删除']],
  [{ activeData: { type: 2 }, isCheckAll: true }, ['取消全选', '取消', '删除']],
  [{ operateText: 'remind' }, ['全选', '取消', '分享']],
  [{ operateText: 'category', isShow: true }, ['全选', '取消', '显示']],
  [{ operateText: 'category' }, ['全选', '取消', '隐藏']],
  [{ operateText: 'remindRecord' }, ['全选', '取消', '删除']],
])('the bar of %j offers %j', async (props, texts) => {
  const onOperate = vi.fn()
  const behind = vi.fn()
  const screen = await render(OperateMenu, { props: { ...props, onOperate } })
  // A click that bubbles out of the bar would arrive here, as it would at a page behind it.
  screen.container.addEventListener('click', behind)
  const buttons = screen.getByRole('button')
  expect(buttons.elements().map((button) => button.textContent?.trim())).toEqual(texts)
  // Dimmed without a selection, it reports all the same; the page behind it hears nothing.
  await buttons.last().click()
  expect(onOperate).toHaveBeenCalledOnce()
  expect(behind).not.toHaveBeenCalled()
})

// `prescript` offers a button in place of words: the given `content` must not appear, as the whole
// text has to be 添加.
test.each([
  [{}, '暂无病例~', []],
  [{ type: 'prescript' as const, content: '不显示' }, '添加', ['添加']],
])('an empty place with %j', async (props, text, buttons) => {
  const screen = await render(EmptyBox, { props })
  expect(screen.container.textContent?.trim()).toBe(text)
  expect(screen.getByRole('button').elements()).toHaveLength(buttons.length)
})

test('the search field reports what is written without the blanks around it', async () => {
  const onInput = vi.fn()
  const onChangeSubmit = vi.fn()
  const screen = await render(SearchBox, { props: { type: 'diableInput', onInput, onChangeSubmit } })
  const field = screen.getByRole('searchbox')
  await field.fill('  阿莫 ')
  expect(onInput).toHaveBeenLastCalledWith('阿莫')
  // The screen hands its copy back while the user goes on writing.
  await screen.rerender({ value: '阿莫' })
  // The value handed back equals the trimmed text, so the field is left alone. Writing it in would
  // take away the blank the user has just typed, before the next word.
  await expect.element(field).toHaveValue('  阿莫 ')
  await userEvent.type(field, '{Enter}')
  expect(onChangeSubmit).toHaveBeenCalledExactlyOnceWith('阿莫')
  // An empty value differs from what is written, so this time the screen prevails and the field is
  // cleared.
  await screen.rerender({ value: '' })
  await expect.element(field).toHaveValue('')
})

test('the search area opens the knowledge search of its kind', async () => {
  installRoutes([{ path: '/findSearch', component: {} }])
  const screen = await render(SearchBox, { props: { searchType: 3 } })
  await screen.getByRole('button', { name: '搜索' }).click()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/findSearch?type=3'))
})

test('the drop-down fills its field from the list, and follows the list', async () => {
  // Chosen items and reported texts go into one list, so their order can be checked too.
  const events: unknown[] = []
  const screen = await render(DropDown<{ id: number; nickName: string }>, {
    props: {
      name: 'nickName',
      selectValue: '本人',
      readonly: 'Y',
      itemlist: [
        { id: 1, nickName: '本人' },
        { id: 2, nickName: '妈妈' },
      ],
      'onItem-click': (item: object) => events.push(item),
      onInputValue: (text: string) => events.push(text),
    },
  })
  const field = screen.getByRole('combobox')
  // Opening empties the field to make room for a search, yet still reports the name chosen before.
  await field.click()
  await expect.element(field).toHaveValue('')
  // `splice(0)` returns the events and empties the list, so the next check starts from nothing.
  expect(events.splice(0)).toEqual(['本人'])

  // Closed without a choice: the person chosen before is still the one.
  await field.click()
  await expect.element(field).toHaveValue('本人')
  expect(events.splice(0)).toEqual(['本人'])

  await field.click()
  // What the third opening reports was checked above, so it is discarded.
  events.length = 0
  const renamed = { id: 2, nickName: '母亲' }
  // The list changes while it is open, and the choice must give the new object and name, not those
  // from the first rendering.
  await screen.rerender({ itemlist: [{ id: 1, nickName: '本人' }, renamed] })
  await screen.getByRole('button', { name: '母亲' }).click()
  await expect.element(field).toHaveValue('母亲')
  expect(screen.getByRole('listitem').elements()).toHaveLength(0)
  // The item comes first and its text second; a screen that handles both can rely on this order.
  expect(events).toEqual([renamed, '母亲'])
})

// Each row gives the way to the right and down in pixels, the scroll position, and how many
// refreshes are due. Only a long pull, mostly downwards and from the very top, counts.
test.each([
  ['down, far enough', [0, 130], 0, 1],
  ['down a little', [0, 40], 0, 0],
  ['to the side', [160, 90], 0, 0],
  ['down in a scrolled list', [0, 130], 20, 0],
])('a finger that goes %s', async (_way, [right, down], scrollTop, times) => {
  // Does nothing at first, so it can be called below even in the rows where `refresh` never ran.
  let answer = () => {}
  const refresh = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)))
  const screen = await render({
    render: () =>
      h(
        'div',
        { style: 'height: 300px; overflow: auto' },
        h('div', { style: 'height: 900px' }, [h(PullDown, { refresh }), '清单']),
      ),
  })
  const area = screen.getByText('清单').element()
  // The text lies in the high inner element; its parent is the one that scrolls.
  area.parentElement!.scrollTop = scrollTop
  const pull = () => {
    // `part` is the share of the way covered: at 0.6 of a pull by 130 the finger is at 20 + 78 =
    // 98. On `touchend` no finger is left, so the list is empty.
    const touch = (type: string, part: number) =>
      area.dispatchEvent(
        new TouchEvent(type, {
          bubbles: true,
          cancelable: true,
          touches:
            type === 'touchend'
              ? []
              : [new Touch({ identifier: 1, target: area, clientX: 50 + right! * part, clientY: 20 + down! * part })],
        }),
      )
    touch('touchstart', 0)
    // Several steps, as a real finger makes them, so the widget can judge the direction on the
    // way.
    for (const part of [0.2, 0.6, 1]) touch('touchmove', part)
    touch('touchend', 1)
  }
  pull()
  // The second pull comes while the first refresh is still unanswered, and must not start another:
  // the long pull expects one call, not two.
  pull()
  expect(refresh).toHaveBeenCalledTimes(times)
  // Ends the refresh, after which the status has to become empty again.
  answer()
  await expect.element(screen.getByRole('status')).toHaveTextContent(/^$/)
})
