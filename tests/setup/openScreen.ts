import { expect, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-vue'
import { defineComponent, h } from 'vue'
import type { LocationQueryRaw, RouteRecordRaw } from 'vue-router'
import { routes } from '@/routes.ts'
import App from '@/shell/root/App.vue'
import { $routPush, installRoutes, router } from '@/shell/navigation/router.ts'

/** A plain page stands for the home screen: nothing of it loads, and Back leads there. */
const home = defineComponent({ name: 'remindMeds', render: () => h('main', h('h1', '首页')) })
let isInstalled = false

/** Opens a screen in its frame, as the application does. Sign in before. */
export async function openScreen(path: string, query: LocationQueryRaw = {}): Promise<void> {
  if (!isInstalled)
    installRoutes(
      routes.map((route) => (route.path === '/remindMeds' ? { ...route, component: home } : route) as RouteRecordRaw),
    )
  isInstalled = true
  await router.replace('/remindMeds')
  await render(App, { global: { plugins: [router], stubs: { transition: false } } })
  await expect.element(page.getByText('首页')).toBeVisible()
  await $routPush({ path, query })
}

/**
 * Resolves once the screen before is gone as well: until then its buttons are found, too. When a screen first opens, a busy
 * machine takes more than ten seconds to compile it.
 */
export const isAt = (path: string): Promise<void> =>
  vi.waitFor(() => {
    expect(router.currentRoute.value.path).toBe(path)
    expect(document.querySelector('.screen[class*="-leave-active"]')).toBeNull()
  }, 40_000)
