/*
 * Renders the box with different props and checks its buttons, its events and when it is open.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import NewSelectPop from './NewSelectPop.vue'

// A btnClass of 1 gives both buttons as text or number, while 2 gives none and leaves only the
// content.
test.each<{ props: object; buttons: string[] }>([
  { props: {}, buttons: ['取消', '确认'] },
  { props: { btnClass: '1', showCancel: false, confimText: '我知道了' }, buttons: ['我知道了'] },
  { props: { btnClass: 1 }, buttons: ['取消', '确认'] },
  { props: { btnClass: 2 }, buttons: [] },
])('with $props it offers $buttons', async ({ props, buttons }) => {
  const screen = await render(NewSelectPop, { props, slots: { content: () => '内容' } })
  await expect.element(screen.getByText('内容')).toBeVisible()
  expect(
    screen
      .getByRole('button')
      .elements()
      .map((button) => button.textContent?.trim()),
  ).toEqual(buttons)
})

test('cancel closes the box, confirm leaves that to the screen, and it opens again with the flag', async () => {
  const onCancel = vi.fn()
  const onConfirm = vi.fn()
  const screen = await render(NewSelectPop, { props: { popSelectBox: true, onCancel, onConfirm } })
  await screen.getByRole('button', { name: '确认' }).click()
  expect(onConfirm).toHaveBeenCalledOnce()
  // Confirming only emits the event, so a screen can keep the box open, for instance while it
  // saves.
  await expect.element(screen.getByRole('dialog')).toBeVisible()
  await screen.getByRole('button', { name: '取消' }).click()
  expect(onCancel).toHaveBeenCalledOnce()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()

  // Cancelling closed the box while the flag stayed true, so the flag must go to false first for
  // true to count as a change.
  await screen.rerender({ popSelectBox: false })
  await screen.rerender({ popSelectBox: true })
  await expect.element(screen.getByRole('dialog')).toBeVisible()
})
