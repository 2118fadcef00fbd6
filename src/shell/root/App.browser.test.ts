import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h, nextTick, ref } from 'vue'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { enterAccount } from '../state/enterAccount.ts'
import { $routPush, installRoutes, router } from '../navigation/router.ts'
import { localStore, sessionFlags } from '../state/storage.ts'
import { AppStore, useAppStore } from '../state/store.ts'
import App from './App.vue'

/** A screen longer than the view, with a counter to tell whether it was rebuilt. */
const tallScreen = (name: string) =>
  defineComponent({
    name,
    // The count belongs to the instance and is part of the button's name, by which the focus tests
    // also recognise it.
    setup() {
      const count = ref(0)
      return () =>
        h('main', [
          h('h1', name),
          h('button', { onClick: () => count.value++ }, `${name} ${count.value}`),
          h('input', { type: 'search' }),
          h('div', { style: 'height: 3000px' }),
        ])
    },
  })
/**
 * Index 0 against 1 gives a slide its direction, and reload has no index at all. Of these names,
 * remindMeds and my are in the list of `keptAlive`; the others are rebuilt.
 */
const screens = [
  { name: 'remindMeds', meta: { index: 0, showFooter: true } },
  { name: 'my', meta: { index: 0, showFooter: true } },
  { name: 'setting', meta: { index: 1 } },
  { name: 'notice', meta: { index: 1 } },
  { name: 'reload', meta: {} },
]
beforeAll(() =>
  installRoutes(screens.map(({ name, meta }) => ({ path: `/${name}`, name, meta, component: tallScreen(name) }))),
)

beforeEach(async () => {
  localStore.set('token', 'anything')
  await router.replace('/remindMeds')
  // The test utilities put a stub in place of transitions unless told not to, and no slide class
  // would then appear.
  render(App, { global: { plugins: [router], stubs: { transition: false } } })
  // `root` reads its element at once, without waiting, so the first screen has to be there before
  // a test begins.
  await screen('remindMeds').expectToShow()
})
// Puts the store's fields back to their first values; a tab bar hidden by one test would otherwise
// be missing in the next.
afterEach(() => Object.assign(useAppStore(), new AppStore()))

/**
 * The pattern leaves the count open: the same locator finds "my 0" and, after a click, "my 1".
 */
const screen = (name: string) => {
  const button = page.getByRole('button', { name: new RegExp(`^${name} `) })
  return { button, expectToShow: () => expect.element(button).toBeVisible() }
}
const tab = (name: string) => page.getByRole('button', { name, exact: true })
const sliding = () => document.querySelector('[class*="slide-"].screen')
/**
 * The button's parent is the `main` of the screen, the element that scrolls and that leaves the
 * document with it.
 */
const root = (name: string) => screen(name).button.element().parentElement!

test('a tab that was left comes back as it was, scrolled as far; other screens are built anew', async () => {
  await screen('remindMeds').button.click()
  root('remindMeds').scrollTop = 500
  await $routPush('/setting')
  await screen('setting').button.click()
  await vi.waitFor(() => expect(sliding()).toBeNull())
  router.back()
  await vi.waitFor(() => expect(root('remindMeds').scrollTop).toBe(500))
  await expect.element(screen('remindMeds').button).toHaveTextContent('remindMeds 1')

  await $routPush('/setting')
  // The click on the first visit had made it 1, so 0 proves a new instance.
  await expect.element(screen('setting').button).toHaveTextContent('setting 0')
})

test('a new screen begins at its heading, unless a field has the focus, and the way back leads to what was tapped', async () => {
  const focused = () => document.activeElement?.textContent
  await screen('remindMeds').button.click()
  await $routPush('/setting')
  await expect.poll(focused).toBe('setting')
  await screen('setting').button.click()
  await $routPush('/notice')
  await expect.poll(focused).toBe('notice')
  router.back()
  // Built anew, its button has another name now: the heading has the focus.
  await expect.poll(focused).toBe('setting')
  // This screen was kept, so the tapped button still exists under the name it had, and gets the
  // focus back.
  router.back()
  await expect.poll(focused).toBe('remindMeds 1')
})

test('on the way back no field calls up the keyboard', async () => {
  // The field has the focus when the screen is left. On return the heading gets it instead,
  // because a focused field would open the keyboard.
  root('remindMeds').querySelector('input')!.focus()
  await $routPush('/setting')
  await expect.poll(() => document.activeElement?.textContent).toBe('setting')
  router.back()
  await expect.poll(() => document.activeElement?.textContent).toBe('remindMeds')
})

test('another person finds the tabs as they are for him, and not as the last one left them', async () => {
  enterAccount(1)
  await screen('remindMeds').button.click()
  await $routPush('/setting')
  enterAccount(2)
  // The change of person empties `keptAlive` for one tick. Going back before that has taken effect
  // could still meet the first person's screen, with its count of 1.
  await nextTick()
  router.back()
  await expect.element(screen('remindMeds').button).toHaveTextContent('remindMeds 0')

  // The list is full again by now, so the second person's own click does survive a visit to
  // setting.
  await screen('remindMeds').button.click()
  await $routPush('/setting')
  router.back()
  await expect.element(screen('remindMeds').button).toHaveTextContent('remindMeds 1')
  await expect.poll(sliding).toBeNull()
})

test.each([
  ['remindMeds', 'setting', 'slide-left'],
  ['setting', 'remindMeds', 'slide-right'],
  ['setting', 'notice', ''],
  ['reload', 'setting', ''],
])('from %s to %s the slide is "%s"', async (from, to, slide) => {
  await $routPush(`/${from}`)
  await screen(from).expectToShow()
  // The way to the starting screen may slide too, as from remindMeds to setting. That class has to
  // be gone, or it would be taken for the one under test.
  await expect.poll(sliding).toBeNull()
  // Taken before the move, since the locator cannot find the screen once it has left the document.
  const old = root(from)
  await $routPush(`/${to}`)
  await nextTick()
  expect(sliding()?.className.match(/slide-\w+/)?.[0] ?? '').toBe(slide)
  await vi.waitFor(() => expect(old.isConnected).toBe(false))
})

test('the tab bar follows the screen without navigating, and a tap always does', async () => {
  const phone = hostedBy('OpenHarmony')
  await $routPush('/my?time=1')
  await expect.element(tab('我的')).toHaveAttribute('aria-current', 'page')
  // The query is still there, so marking the tab did not navigate; the tap below drops it.
  expect(router.currentRoute.value.fullPath).toBe('/my?time=1')
  expect(phone.actions.map(({ action }) => action)).toContain('clearPageList')

  await tab('我的').click()
  await vi.waitFor(() => expect(router.currentRoute.value.fullPath).toBe('/my'))
  // Refused as a duplicate: the next Back must not pass for a navigation of ours.
  await tab('我的').click()
  await vi.waitFor(() => expect(sessionFlags.get('stopRouter')).toBeNull())
})

test('the tab bar goes with the keyboard, and its screen takes the room', async () => {
  // A function, so that the height is measured afresh once the bar is gone.
  const height = () => root('remindMeds').clientHeight
  const before = height()
  useAppStore().setIsTabbar(false)
  await expect.element(tab('我的')).not.toBeInTheDocument()
  expect(height()).toBeGreaterThan(before)
})
