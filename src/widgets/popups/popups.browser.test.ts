/*
 * Mounts the pop-ups in a real browser, acts on them as a user would, and reads both the page and
 * the events that come out. Handlers push into one list or are spies, so an event that should not
 * come shows up as clearly as one that should. The permission tips also run against a simulated
 * phone, whose recorded actions tell whether the tip asked anything of it.
 */
import { userEvent } from 'vitest/browser'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import PopBox from '@/shell/popups/PopBox.vue'
import { hostedBy } from '../../../tests/setup/phone.ts'
import ActionMenu from './ActionMenu.vue'
import BottomSheet from './BottomSheet.vue'
import MessageTips from './MessageTips.vue'
import PermissionTip from './PermissionTip.vue'
import SelectionBox from './SelectionBox.vue'

test.each([
  ['a box', PopBox, '确定'],
  ['a sheet', BottomSheet, '保存'],
])('%s that goes takes no second tap, and neither does the page under it', async (_name, Frame, confirmText) => {
  const events: string[] = []
  const props = { open: true, confirmText, onConfirm: () => events.push('confirm'), onMask: () => events.push('mask') }
  // The test renderer replaces transitions with a stub by default. With the real one the frame
  // stays in the page for a while after closing, and that stretch is what is tested here.
  const screen = await render(Frame, { props, global: { stubs: { transition: false } } })
  const confirm = screen.getByRole('button', { name: confirmText }).element()
  await userEvent.click(confirm)
  const { x, y, width, height } = confirm.getBoundingClientRect()
  await screen.rerender({ open: false })
  // One rectangle means that the leaving button is still laid out, so the tap below really falls
  // during the transition and not after it.
  expect(confirm.getClientRects()).toHaveLength(1)
  const struck = document.elementFromPoint(x + width / 2, y + height / 2) as HTMLElement
  struck.click()
  // The topmost element at the button's centre is the mask: it still covers the page, yet a click
  // on it adds no event to the list.
  expect(struck.className).toContain('van-overlay')
  expect(events).toEqual(['confirm'])
})

test('a menu takes the focus, and Back leaves it', async () => {
  const props = { open: true, title: '高血压随访', actions: [{ name: '删除' }] }
  const screen = await render(ActionMenu, { props, global: { stubs: { transition: false } } })
  await expect.element(screen.getByRole('dialog', { name: '高血压随访' })).toHaveFocus()
  await userEvent.keyboard('{Escape}')
  // The assertion retries, which leaves the closing transition time to finish.
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  expect(screen.emitted('select')).toBeUndefined()
})

test('the selection box tells cancel from close', async () => {
  const events: string[] = []
  const listeners = { onCancel: () => events.push('cancel'), onClose: () => events.push('close') }
  const screen = await render(SelectionBox, { props: { isCancel: false, closeBtn: true, ...listeners } })
  expect(screen.getByRole('button', { name: '取消' }).query()).toBeNull()
  await screen.getByRole('button', { name: '关闭' }).click()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  // Both handlers write to the same list, so this also proves that cancel was not emitted along
  // with close.
  expect(events).toEqual(['close'])
})

test.each([
  { title: undefined, asks: false },
  { title: '自动打卡说明', asks: true },
])('a tip titled $title offers not to come again: $asks', async ({ title, asks }) => {
  const onNotRemind = vi.fn()
  const onConfirm = vi.fn()
  const screen = await render(MessageTips, {
    props: { visible: true, title, message: '第一行\n第二行', checkValFlag: false, onNotRemind },
    attrs: { confimText: '继续', onConfirm },
  })
  await expect.element(screen.getByText('第二行')).toBeVisible()
  await screen.getByRole('button', { name: '继续' }).click()
  expect(onConfirm).toHaveBeenCalledOnce()

  const box = screen.getByRole('checkbox', { name: '不再提醒' })
  expect(box.query() !== null).toBe(asks)
  if (!asks) return
  await box.click()
  expect(onNotRemind).toHaveBeenCalledOnce()
  // The click is only reported through onNotRemind. The parent answers by passing checkValFlag as
  // true, and the box has to show that.
  await screen.rerender({ checkValFlag: true })
  await expect.element(box).toBeChecked()
})

test.each<{ kind: 'denied' | 'noCritical'; isCritical: boolean; missing: string }>([
  { kind: 'denied', isCritical: false, missing: '没有通知权限' },
  { kind: 'denied', isCritical: true, missing: '没有通知权限及重要通知权限' },
  { kind: 'noCritical', isCritical: true, missing: '没有重要通知权限' },
])('on iOS the tip says that $missing and leaves it at that', async ({ missing, ...props }) => {
  const phone = hostedBy('IOS')
  const onClose = vi.fn()
  const screen = await render(PermissionTip, { props: { visible: true, ...props, onClose } })
  await expect.element(screen.getByText(missing, { exact: true })).toBeVisible()
  // A single button means that no way to the settings is offered.
  expect(screen.getByRole('button').elements()).toHaveLength(1)
  await screen.getByRole('button', { name: '我知道了' }).click()
  expect(onClose).toHaveBeenCalledOnce()
  expect(phone.actions).toEqual([])
})

test('elsewhere the tip leads to the settings and waits', async () => {
  const phone = hostedBy('HOM')
  const onClose = vi.fn()
  const screen = await render(PermissionTip, { props: { visible: true, isCritical: true, onClose } })
  await expect.element(screen.getByText('暂无应用通知权限', { exact: true })).toBeVisible()
  await screen.getByRole('button', { name: '去设置' }).click()
  expect(phone.actions.map(({ operation }) => operation)).toEqual(['jumpPermissionSettings'])
  // Going to the settings must leave the tip open, so the close is counted only after the second
  // button.
  expect(onClose).not.toHaveBeenCalled()
  await screen.getByRole('button', { name: '取消' }).click()
  expect(onClose).toHaveBeenCalledOnce()
})
