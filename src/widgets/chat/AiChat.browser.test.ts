/*
 * Runs the chat sheet in a browser, with the conversation either handed in by the screen or kept
 * by the sheet itself. open() renders it with spies for sending and closing, and rerender() then
 * plays the part of the screen: an answer arrives, grows or ends. Converting, scrolling and
 * fitting to the keyboard happen later than their cause, so the checks on them wait.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import AiChat from './AiChat.vue'

/**
 * Speakers take turns, the user first: an even id is the user's, so an odd number of texts ends
 * with a question.
 */
const talk = (...contents: string[]) => contents.map((content, id) => ({ id, self: id % 2 === 0, content }))

type Props = InstanceType<typeof AiChat>['$props']

async function open(props: Props = {}) {
  const onSend = vi.fn()
  const onClose = vi.fn()
  // The spies come after the props, so a test can't replace them by accident; other listeners pass
  // through.
  const screen = await render(AiChat, { props: { visible: true, ...props, onSend, onClose } as Props })
  return { screen, onSend, onClose, input: screen.getByPlaceholder('有问题尽管问我...') }
}

test('answers are Markdown without what could harm; the user’s own words stay as typed', async () => {
  const answer =
    '**饭后**服用\n多喝水<script>window.hurt = 1</script> <b onclick="window.hurt = 1">勿饮酒</b>\n\n- [x] 已读'
  const { screen } = await open({ messages: talk('<i>几点</i>吃？', answer) })
  await expect.element(screen.getByText('<i>几点</i>吃？')).toBeVisible()
  await expect.element(screen.getByText('饭后', { exact: true })).toHaveProperty('tagName', 'STRONG')
  await expect.element(screen.getByText('☑ 已读')).toBeVisible()
  // Read at once, without waiting: this relies on the bold text found above, which is there only
  // after the converter has loaded. The converter lets HTML through, so it is the sanitising step
  // that has to drop the script and the onclick.
  const bubble = screen.getByRole('log').element().querySelector('.markdown')!
  expect(bubble.querySelector('script, [onclick]')).toBeNull()
  expect(bubble.querySelector('br')).not.toBeNull()
})

test('an answer on its way shows "…", and nothing can be sent until it is there', async () => {
  const { screen, input, onSend } = await open({ messages: talk('几点吃？', ''), sending: true })
  const log = screen.getByRole('log')
  await expect.element(log).toHaveTextContent('几点吃？…')
  await screen.getByRole('button', { name: '查看洞察' }).click()
  await expect.element(input).toHaveValue('')
  await input.fill('还有')
  await userEvent.keyboard('{Enter}')
  expect(onSend).not.toHaveBeenCalled()
  await expect.element(input).toHaveValue('还有')

  await screen.rerender({ sending: false })
  await expect.element(log).toHaveTextContent(/几点吃？$/)
  // The input still has the focus from fill(). A single call in the list also proves that the
  // earlier Enter was dropped and not kept for later.
  await userEvent.keyboard('{Enter}')
  expect(onSend.mock.calls).toEqual([['还有']])
  await expect.element(input).toHaveValue('')
  // The conversation is the screen's: it appends the question.
  await expect.element(log).toHaveTextContent(/几点吃？$/)
})

test('without a conversation of the screen the sheet keeps its own', async () => {
  const { screen, input, onSend, onClose } = await open({ initialMessage: '您好' })
  await input.fill('   ')
  await userEvent.keyboard('{Enter}')
  expect(onSend).not.toHaveBeenCalled()
  await screen.getByRole('button', { name: '查看洞察' }).click()
  await screen.getByRole('button', { name: '发送' }).click()
  await expect.element(screen.getByRole('log')).toHaveTextContent(/^您好\s*查看洞察$/)
  // A tap beside the sheet must not close it; only the button does.
  document.querySelector<HTMLElement>('.van-overlay')!.click()
  expect(onClose).not.toHaveBeenCalled()
  await screen.getByRole('button', { name: '关闭' }).click()
  expect(onClose).toHaveBeenCalledOnce()
})

test('the end of the conversation stays in sight, and the sheet fits the room while the user types', async () => {
  const { screen, input } = await open({ messages: talk(...Array(30).fill('一段话')) })
  const list = document.querySelector('.messages')!
  // The 2 px of tolerance match those in useListEnd(), as scroll positions may be fractions.
  const isAtEnd = () => expect(list.scrollTop + list.clientHeight).toBeGreaterThan(list.scrollHeight - 2)
  await vi.waitFor(isAtEnd)
  list.scrollTo(0, 0)
  // One message more brings the list to its end even from the very top, unlike a last message that
  // only grows.
  await screen.rerender({ messages: talk(...Array(31).fill('一段话')) })
  await vi.waitFor(isAtEnd)

  // An answer that grows on its own, as a picture in it loads.
  ;(screen.getByText('一段话').last().element() as HTMLElement).style.height = '500px'
  await vi.waitFor(isAtEnd)

  // Who reads further up is left in peace while the answer goes on.
  list.scrollTo(0, 0)
  await screen.rerender({ messages: talk(...Array(30).fill('一段话'), '一段话，还没有说完') })
  await expect.element(screen.getByText('还没有说完')).toBeInTheDocument()
  // A resize is observed within a frame and the scrolling follows after nextTick(), so two frames
  // give an unwanted jump the time to show.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)))
  expect(list.scrollTop).toBe(0)

  const sheet = screen.getByRole('dialog')
  await input.click()
  // No keyboard covers anything here, so fitHeight() gives nine tenths: 720 for a window of 800.
  await vi.waitFor(() => expect(sheet.element().clientHeight).toBe(Math.floor(window.innerHeight * 0.9)))
  expect((sheet.element() as HTMLElement).style.height).not.toBe('')
  ;(input.element() as HTMLElement).blur()
  // relax() runs 200 ms after the blur and gives the natural height back.
  await vi.waitFor(() => expect((sheet.element() as HTMLElement).style.height).toBe(''))
})

test('a pull at the top asks for earlier messages', async () => {
  const onLoadMore = vi.fn()
  const { screen } = await open({ messages: talk('几点吃？', '饭后'), 'onLoad-more': onLoadMore })
  const target = screen.getByText('几点吃？').element()
  const touch = (type: string, clientY: number) => {
    const touches = type === 'touchend' ? [] : [new Touch({ identifier: 1, target, clientX: 100, clientY })]
    target.dispatchEvent(new TouchEvent(type, { bubbles: true, cancelable: true, touches }))
  }
  touch('touchstart', 200)
  for (const y of [230, 300, 400]) touch('touchmove', y)
  // The release counts only once the pull is long enough, which this text tells.
  await vi.waitFor(() => expect(screen.getByText('释放即可刷新').query()).not.toBeNull())
  touch('touchend', 400)
  await vi.waitFor(() => expect(onLoadMore).toHaveBeenCalledOnce())
  await expect.element(screen.getByText('几点吃？')).toBeVisible()
  await expect.element(screen.getByText('加载中')).not.toBeInTheDocument()
})
