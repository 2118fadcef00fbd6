/*
 * Checks where the two answers of the rating prompt lead: praise to an action of the phone, a
 * complaint to the feedback route. `ask` fills the store before rendering, and the phone has to be
 * set up before that.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { hostedBy } from '../../../tests/setup/phone.ts'
import { installRoutes, router } from '../navigation/router.ts'
import { useAppStore } from '../state/store.ts'
import DianZanPopUp from './DianZanPopUp.vue'

installRoutes(['/my', '/questFeedBack/:type/:level'].map((path) => ({ path, component: { template: '<p />' } })))
beforeEach(() => router.push('/my'))

function ask(type: string) {
  useAppStore().setDianZanData({ isDianZanPopup: true, type })
  render(DianZanPopUp, { global: { plugins: [router] } })
}
const button = (name: string) => page.getByRole('button', { name })

// On iOS the comments action is preferred, and jumpMarket takes over when the shell has no handler
// for it. Android has one way only, openAppStore.
test.each([
  { shell: 'IOS', lacks: false, action: 'jumpToComments' },
  { shell: 'IOS', lacks: true, action: 'jumpMarket' },
  { shell: 'Android', lacks: false, action: 'openAppStore' },
] as const)('praise on $shell, without its own action $lacks, goes to $action', async ({ shell, lacks, action }) => {
  const phone = hostedBy(shell)
  if (lacks)
    delete (window as unknown as { webkit: { messageHandlers: Record<string, unknown> } }).webkit.messageHandlers
      .jumpToComments
  ask('noNormal')
  await button('喜欢，给好评').click()
  // Compares the whole list, so a second action sent along with the right one would fail.
  expect(phone.actions.map((sent) => sent.action)).toEqual([action])
  await expect.element(button('喜欢，给好评')).not.toBeInTheDocument()
})

test('a complaint opens the feedback screen', async () => {
  ask('normal')
  await expect.element(button('不了，谢谢')).toBeVisible()
  await button('想吐槽').click()
  // The two parameters of the route are filled here: type is tab1 and level is 1.
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/questFeedBack/tab1/1'))
})
