/*
 * Asks questions and shows notices through `$modalOverlay`, answers them as a user would, and
 * checks what each promise resolves to. `confirm` gives true or false, while `askInPassing` also
 * tells apart a question that got no answer. The tests share one page, so each waits until the
 * dialog of the one before has faded out. A promise is kept first and awaited only after the tap
 * that settles it; awaited earlier, it would block the test.
 */
import { page, userEvent } from 'vitest/browser'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, useId } from 'vue'
import { escapeHtml } from '@/domain/text.ts'
import { $modalOverlay } from './modalOverlay.ts'
import { installRoutes, router } from '../navigation/router.ts'
import { ToastSuccess } from '../toast/toast.ts'

const dialog = page.getByRole('dialog')
const button = (name: string) => dialog.getByRole('button', { name, exact: true })

/** Until it has faded out, no other comes by itself. */
const isGone = () =>
  vi.waitFor(() => expect(document.querySelector('[role="dialog"]')?.checkVisibility() ?? false).toBe(false))

beforeEach(isGone)

test('a question shows record names as text, and the next one can follow at once', async () => {
  const first = $modalOverlay.confirm(`<p>确定解除「${escapeHtml('<b>血压</b>')}」的绑定?</p>`)
  await expect.element(dialog.getByText('确定解除「<b>血压</b>」的绑定?')).toBeVisible()
  await expect.element(dialog.getByRole('heading', { name: '提示' })).toBeVisible()
  await button('确认').click()
  expect(await first).toBe(true)

  // There is no wait for the first dialog to fade: a `confirm` may follow at once, unlike
  // `askInPassing`. Without a `message` it shows a default text.
  const second = $modalOverlay.confirm({
    title: '放弃修改？',
    confirmButtonText: '放弃修改',
    cancelButtonText: '继续编辑',
  })
  await expect.element(dialog.getByText('确认执行该操作吗？')).toBeVisible()
  await button('继续编辑').click()
  expect(await second).toBe(false)
})

test('a question is described by its own words, not by what a screen calls the same', async () => {
  // `useId` counts per Vue application, so a screen and a dialog mounted apart could both get the
  // same id. The description would then be read from this paragraph.
  await render(defineComponent(() => () => h('p', { id: useId() }, '时间')))
  const asked = $modalOverlay.confirm('没有填错吗？')
  await expect.element(dialog).toHaveAccessibleDescription('没有填错吗？')
  const id = dialog.element().getAttribute('aria-describedby')
  expect(document.querySelectorAll(`[id="${id}"]`)).toHaveLength(1)
  await button('取消').click()
  await asked
})

test('a notice has one button, whatever its options say', async () => {
  const notice = $modalOverlay.alert({ message: '已保存', showCancelButton: true })
  await expect.element(dialog.getByText('已保存')).toBeVisible()
  expect(button('取消').query()).toBeNull()
  await button('确认').click()
  await notice
})

test('a notice and the passing messages before and during it can all be read', async () => {
  // A minute keeps the message on show while its place is measured. Its bottom has to lie above
  // the top of the heading, and coordinates grow downwards.
  ToastSuccess('已暂停提醒', 60_000)
  const notice = $modalOverlay.alert('闹钟需要自行删除')
  await expect.element(button('确认')).toBeVisible()
  const bottomOf = (message: string) => page.getByText(message).element().getBoundingClientRect().bottom
  const { top } = dialog.getByRole('heading').element().getBoundingClientRect()
  expect(bottomOf('已暂停提醒')).toBeLessThan(top)
  ToastSuccess('打卡成功', 60_000)
  expect(bottomOf('打卡成功')).toBeLessThan(top)
  await button('确认').click()
  await notice
  ToastSuccess('好')
})

test('a question about a dose is not answered by the next taps of an unsteady hand', async () => {
  const asked = $modalOverlay.confirm({ message: '现在就吃吗？', isUnhurried: true })
  await expect.element(button('确认')).toBeVisible()
  const { x, y, width, height } = button('确认').element().getBoundingClientRect()
  // Finds what a tap on the middle of the button would hit: with x 100 and width 80 that is 140
  // across. The button can be seen already, yet the tap must land outside the dialog.
  const struck = document.elementFromPoint(x + width / 2, y + height / 2)
  expect(dialog.element().contains(struck)).toBe(false)
  await button('取消').click()
  expect(await asked).toBe(false)
})

test('a later question takes the place of an open one, which counts as cancelled', async () => {
  const first = $modalOverlay.confirm('删除药品？')
  const second = $modalOverlay.confirm('删除药箱？')
  // Were the first promise left open, its caller would wait for ever. False is the answer that
  // changes nothing.
  expect(await first).toBe(false)
  await expect.element(dialog.getByText('删除药箱？')).toBeVisible()
  await button('确认').click()
  expect(await second).toBe(true)
})

test('a question that comes by itself takes nobody’s place, and without an answer it may be asked again', async () => {
  const asked = $modalOverlay.confirm('删除药品？')
  // Undefined means that nobody answered, here because another question was open and below because
  // a notice took its place. A tap on 取消 gives false instead, so a caller can tell a refusal from
  // a question still to be asked.
  expect(await $modalOverlay.askInPassing({ message: '同步日历？' })).toBeUndefined()
  await button('取消').click()
  expect(await asked).toBe(false)
  await isGone()

  const unanswered = $modalOverlay.askInPassing({ message: '同步日历？' })
  await expect.element(dialog.getByText('同步日历？')).toBeVisible()
  const notice = $modalOverlay.alert('已保存')
  expect(await unanswered).toBeUndefined()
  await button('确认').click()
  await notice
  await isGone()

  const refused = $modalOverlay.askInPassing({ message: '同步日历？' })
  await button('取消').click()
  expect(await refused).toBe(false)
  await isGone()

  const sentAway = $modalOverlay.askInPassing({ message: '同步日历？', otherButtonText: '不写入' })
  await expect.element(button('不写入')).toBeVisible()
  // With a third button on offer, Escape gives null, which is neither a refusal nor a displaced
  // question.
  await userEvent.keyboard('{Escape}')
  expect(await sentAway).toBeNull()
})

test('the background cancels only where it may', async () => {
  const overlay = () => document.querySelector<HTMLElement>('.van-overlay')!
  const firm = $modalOverlay.confirm('确定？')
  await expect.element(dialog.getByText('确定？')).toBeVisible()
  overlay().click()
  // `firm` stands first in the race, so it would win if the tap had settled it; 'open' comes out
  // only while it is pending.
  expect(await Promise.race([firm, Promise.resolve('open')])).toBe('open')
  await button('取消').click()
  expect(await firm).toBe(false)

  const loose = $modalOverlay.confirm({ message: '随便点', closeOnClickModal: true })
  await expect.element(dialog.getByText('随便点')).toBeVisible()
  overlay().click()
  expect(await loose).toBe(false)
})

test('a question leaves with the screen that asked it', async () => {
  installRoutes(['/list', '/details'].map((path) => ({ path, component: {} })))
  await router.push('/list')
  // The second entry gives `router.back()` a screen to return to while the question is open.
  await router.push('/details')
  const question = $modalOverlay.confirm('删除药品？')
  await expect.element(dialog.getByText('删除药品？')).toBeVisible()
  router.back()
  expect(await question).toBe(false)
  await expect.element(dialog).not.toBeInTheDocument()
})

test('mark-up that somebody forgot to escape does no harm', async () => {
  const told = $modalOverlay.alert('药：<img src="x" onerror="window.name = 1">钙片')
  await expect.element(dialog.getByText('药：钙片')).toBeVisible()
  // The tag was passed in unescaped, so the test looks at the elements that were really made: none
  // may carry the handler, while the words around it stay.
  expect(dialog.element().querySelector('[onerror]')).toBeNull()
  await button('确认').click()
  await told
})
