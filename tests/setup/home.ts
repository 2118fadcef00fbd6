import { render } from 'vitest-browser-vue'
import { h, KeepAlive } from 'vue'
import type { VNode } from 'vue'
import { RouterView } from 'vue-router'
import type { RemindBody } from '@/contract/remind.ts'
import RemindMeds from '@/home/RemindMeds.vue'
import { $get, $post } from '@/shell/backend/http.ts'
import { installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'

/** The home screen for component tests, with other screens beside it to go to. */

const other = { render: () => h('p', '别的页面') }
installRoutes([
  { path: '/remindMeds', name: 'remindMeds', component: RemindMeds },
  ...['/my', '/login', '/addReminder', '/remindDetails'].map((path) => ({
    path,
    name: path.slice(1),
    component: other,
  })),
])

/** Two doses a day for the signed-in account, since long ago, unless said otherwise. */
export async function addReminds(...reminds: (Partial<RemindBody> & { medicineName: string })[]): Promise<void> {
  const users = await $get('/remind/takeUserList')
  for (const remind of reminds) {
    await $post('/remind/addRemind', {
      takeTime: '08:00;20:00',
      dose: '1',
      takeUser: users.data![0]!.id,
      remindTime: '2025-01-06',
      ...remind,
    })
  }
}

/** Opens the home screen as the application does: it scrolls by itself, and stays alive while others are shown. Who `isNew` is offered its views. */
export async function openHome({ isNew = false } = {}): Promise<void> {
  if (!isNew) localStore.set('isViewSelect', 'true')
  await router.push('/remindMeds')
  const slots = {
    default: ({ Component }: { Component: VNode }) =>
      h(KeepAlive, { include: 'remindMeds' }, () => h(Component, { class: 'screen' })),
  }
  await render({ render: () => h(RouterView, null, slots) }, { global: { plugins: [router] } })
}

/** Waits until nothing moves any more: a tap on what has just moved was not meant for it, and counts for nothing. */
export async function standStill(): Promise<void> {
  const places = () => Array.from(document.querySelectorAll('main button'), (each) => each.getBoundingClientRect().top)
  let before: string
  do {
    before = places().join()
    await new Promise((resolve) => setTimeout(resolve, 500))
  } while (!before || places().join() !== before)
}
