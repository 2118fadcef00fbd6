/*
 * Runs the pop-ups against a real browser history, with real focus and real keys, through two
 * kinds of box: a `PopBox` that a small test screen opens, and the questions of `$modalOverlay`.
 * The tests share one router and one history, so their order counts: the first has to start on
 * `/first` with nothing behind it, and each of them ends on `/second`, where the next one begins.
 * Most of them take a step back and then compare the events that the box reported with the path
 * the router holds.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, KeepAlive, nextTick, ref } from 'vue'
import { back } from '../../../tests/setup/back.ts'
import { $modalOverlay } from './modalOverlay.ts'
import { installRoutes, router } from '../navigation/router.ts'
import PopBox from './PopBox.vue'

const path = () => router.currentRoute.value.path

// The first test needs a `/first` that has no screen behind it: a step is lent only where
// `history.state.back` is empty.
beforeAll(async () => {
  installRoutes(['/first', '/second', '/third'].map((path) => ({ path, component: { template: '<p />' } })))
  await router.push('/first')
})

// With nothing behind `/first`, `lendStep` adds an entry of its own for Back to use up. The box
// stays open here, so the step is lent anew after each Back: two steps back give two events, and
// the path remains `/first`.
test('on the first screen Back has a step to take while a box is open, and none is left afterwards', async () => {
  const { events, isOpen } = await open({ closes: false })
  for (const times of [1, 2]) {
    await back()
    expect([events.length, path()]).toEqual([times, '/first'])
  }
  // The second Back has used up its entry as well, so this one was lent again in the tick after
  // it.
  expect(history.state.overlay).toBeTruthy()
  isOpen.value = false
  // Going on and coming back shows that the lent entry is gone: one Back from `/second` lands on
  // `/first` itself, without the `overlay` mark.
  await router.push('/second')
  await back()
  expect([path(), history.state.overlay]).toEqual(['/first', undefined])
  // Leaves `/second` with `/first` behind it, which the next tests start from.
  await router.push('/second')
})

/**
 * A screen with a button that opens a box. `closes`: the screen follows what the box reports. `stays`: the box is there
 * also while it is closed.
 */
async function open({ closes = true, stays = true } = {}) {
  const events: string[] = []
  const isOpen = ref(false)
  const answer = (event: string) => {
    events.push(event)
    if (closes) isOpen.value = false
  }
  // With `stays` false the box is mounted by opening and unmounted by closing, so `useOverlay` has
  // to let go of it in `onBeforeUnmount` as well as when its flag changes.
  const box = () =>
    (stays || isOpen.value) &&
    h(PopBox, { open: isOpen.value, cancelText: '取消', onCancel: () => answer('cancel') }, () => '内容')
  const screen = defineComponent(
    () => () => h('main', [h('button', { onClick: () => (isOpen.value = true) }, '打开'), box()]),
  )
  // The test tools replace transitions by stubs unless told otherwise; here the real ones run.
  await render(screen, { global: { stubs: { transition: false } } })
  await page.getByRole('button', { name: '打开' }).click()
  // The dialog takes the focus some time after the click. Keys pressed before that would go to the
  // button behind it.
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('role')).toBe('dialog'))
  return { events, isOpen }
}

// The first Back is refused by the router's guard and reported as `cancel`, so the path stays
// `/second` and the focus returns to the button that opened the box. The second finds nothing open
// and leaves for `/first`.
test.each([{ stays: true }, { stays: false }])(
  'Back closes the box, then leaves the screen (%o)',
  async ({ stays }) => {
    const { events } = await open({ stays })
    await back()
    expect([events, path()]).toEqual([['cancel'], '/second'])
    expect(document.activeElement?.textContent).toBe('打开')
    await back()
    expect(path()).toBe('/first')
    await router.push('/second')
  },
)

test('a box that stays open keeps the user', async () => {
  const { events, isOpen } = await open({ closes: false })
  await back()
  await back()
  expect([events, path()]).toEqual([['cancel', 'cancel'], '/second'])
  // The screen ignores what the box reports, so the flag is turned off by hand.
  isOpen.value = false
})

test('Tab stays in the box; Escape closes it as well, and leaves no step behind', async () => {
  const { events } = await open()
  await userEvent.keyboard('{Tab}{Tab}{Tab}')
  expect(document.activeElement?.textContent).toBe('取消')
  await userEvent.keyboard('{Escape}')
  expect(events).toEqual(['cancel'])
  // A single Back reaches `/first`: closing by Escape took no step in the history and left no
  // entry to be used up first.
  await back()
  expect(path()).toBe('/first')
  await router.push('/second')
})

// The three cases differ in where the focus is when the question opens. A disabled button has lost
// it, at once or during the 100 ms of the request, and is recalled from `lastFocused`. In the
// sheet it is on a button that disappears, so the question has to inherit the origin of the sheet.
test.each([
  { asked: 'at once', wait: 0, inSheet: false },
  { asked: 'after a request', wait: 100, inSheet: false },
  { asked: 'by a sheet that closes', wait: 0, inSheet: true },
])('a question $asked gives the focus back to the button that was busy meanwhile', async ({ wait, inSheet }) => {
  const [isBusy, isOpen] = [ref(false), ref(false)]
  async function save() {
    // In the sheet case the button behind stays enabled, as it did not start the saving itself.
    isBusy.value = !inSheet
    isOpen.value = false
    if (wait) await new Promise((resolve) => setTimeout(resolve, wait))
    await $modalOverlay.confirm('没有填错吗？')
    // The button is enabled again only after the answer, so it may still refuse the focus when the
    // dialog closes; `focusAgain` then tries once more with the next frame.
    isBusy.value = false
  }
  const start = () => (inSheet ? void (isOpen.value = true) : save())
  const screen = defineComponent(
    () => () =>
      h('main', [
        h('button', { disabled: isBusy.value, onClick: start }, '保存'),
        h(PopBox, { open: isOpen.value, confirmText: '好', onConfirm: save }, () => '内容'),
      ]),
  )
  await render(screen)
  await page.getByRole('button', { name: '保存' }).click()
  if (inSheet) await page.getByRole('button', { name: '好' }).click()
  await expect.element(page.getByText('没有填错吗？')).toBeVisible()
  // The label is the default title of a question. Its focus is awaited so that the answer comes
  // after the origin was recorded.
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe('提示'))
  await page.getByRole('button', { name: '取消' }).click()
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('保存'))
})

test('letters typed in a box leave what is behind it alone: a long list would get its style anew with each', async () => {
  await open()
  const behind = page.getByText('打开').element()
  // What lies beside the box is closed off a tick after it opens. The observer starts after that,
  // so it sees changes caused by typing alone.
  await vi.waitFor(() => expect(behind.closest('[inert]')).not.toBeNull())
  const changed = vi.fn()
  // Writing `inert` again with the same value counts as a change too, so this also catches a
  // needless renewal.
  new MutationObserver(changed).observe(document.body, { subtree: true, attributeFilter: ['inert'] })
  await userEvent.keyboard('abc')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(changed).not.toHaveBeenCalled()
  await userEvent.keyboard('{Escape}')
  expect(behind.closest('[inert]')).toBeNull()
})

// Two sides want the form inert: the box while it is open, and the form's own binding while it is
// saved. The binding changes under the open box, so closing must not simply put back the value
// from before, which was false.
test('a form that is being saved by the time its box closes stays closed off', async () => {
  const [isOpen, isSaving] = [ref(true), ref(false)]
  const screen = defineComponent(
    () => () =>
      h('main', [h('form', { inert: isSaving.value }, '表单'), h(PopBox, { open: isOpen.value }, () => '内容')]),
  )
  await render(screen, { global: { stubs: { transition: false } } })
  const form = page.getByText('表单').element() as HTMLElement
  await vi.waitFor(() => expect(form.inert).toBe(true))
  isSaving.value = true
  await nextTick()
  isOpen.value = false
  // The first tick closes the box; the second lets the work run that closing has put off by
  // `nextTick`.
  await nextTick()
  await nextTick()
  expect(form.inert).toBe(true)
  isSaving.value = false
  await nextTick()
  expect(form.inert).toBe(false)
})

test('Back is no to a question, and yes can open another screen', async () => {
  const refused = $modalOverlay.confirm('删除吗？')
  await expect.element(page.getByText('删除吗？')).toBeVisible()
  await back()
  expect([await refused, path()]).toEqual([false, '/second'])

  // The new screen is opened by the answer itself, so `/third` must lie directly on `/second`,
  // with no step of the dialog between them.
  const agreed = $modalOverlay
    .confirm('前往吗？')
    .then(async (isSure) => void (isSure && (await router.push('/third'))))
  await page.getByRole('button', { name: '确认' }).click()
  await agreed
  expect(path()).toBe('/third')
  await back()
  expect(path()).toBe('/second')
})

// Back has already moved the address when the guard refuses it, and the router then steps forward
// again. The push to `/third` has to wait for that step, or it would be mixed up with it.
// Therefore the address is compared as well as the route.
test('Back can be an answer that opens another screen', async () => {
  const refused = $modalOverlay
    .confirm('注册吗？')
    .then(async (isSure) => void (isSure || (await router.push('/third'))))
  await expect.element(page.getByText('注册吗？')).toBeVisible()
  await back()
  await refused
  expect([path(), location.hash]).toEqual(['/third', '#/third'])
  await back()
  expect([path(), location.hash]).toEqual(['/second', '#/second'])
})

test('a box that was left open closes with Back also when its screen came back by a tab', async () => {
  const onCancel = vi.fn()
  const isAway = ref(false)
  // The number of calls is not reactive: the box stays open until the screen is rendered again.
  const screen = defineComponent(() => () => h(PopBox, { open: !onCancel.mock.calls.length, onCancel }, () => '内容'))
  await render(defineComponent(() => () => h(KeepAlive, () => (isAway.value ? h('p') : h(screen)))))
  // The screen is left with its box open and comes back by a push, so the entry behind `/second`
  // is now `/third`. If the box were not registered again on activation, Back would end there.
  for (const [path, away] of [
    ['/third', true],
    ['/second', false],
  ] as const) {
    await router.push(path)
    isAway.value = away
    await nextTick()
  }
  await back()
  expect(onCancel).toHaveBeenCalledOnce()
  expect(path()).toBe('/second')
})

// The box is mounted while its screen is kept alive but hidden, so it must not count as open yet:
// the first Back goes from `/third` to `/second` with no event. Once the screen is shown again,
// the next Back closes the box and the path stays.
test('a box that a screen brings up only after it was left leaves Back to the shown one', async () => {
  const onCancel = vi.fn()
  const [isAway, isOpen] = [ref(false), ref(false)]
  const screen = defineComponent(() => () => isOpen.value && h(PopBox, { open: true, onCancel }, () => '内容'))
  await render(defineComponent(() => () => h(KeepAlive, () => (isAway.value ? h('p') : h(screen)))))
  await router.push('/third')
  isAway.value = true
  await nextTick()
  isOpen.value = true
  await nextTick()
  await back()
  expect([onCancel.mock.calls.length, path()]).toEqual([0, '/second'])
  isAway.value = false
  await nextTick()
  await back()
  expect([onCancel.mock.calls.length, path()]).toEqual([1, '/second'])
})
