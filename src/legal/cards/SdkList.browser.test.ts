import { afterEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { useAppStore } from '@/shell/state/store.ts'
import SdkList from './SdkList.vue'

const shell = window as { AndroidWebView?: object }
// The bridge sits on the global window, so it is removed lest a later test find it.
afterEach(() => delete shell.AndroidWebView)

test('links open through the shell, and the page stays', async () => {
  const opened: string[] = []
  shell.AndroidWebView = { openWebview: (json: string) => opened.push(JSON.parse(json).url) }
  useAppStore().setPhoneModel('Android')
  const page = location.href
  const screen = await render(SdkList)
  const links = screen.getByRole('link').elements() as HTMLAnchorElement[]
  for (const link of links) link.click()
  // Equal in order as well: a link that bypassed the bridge would be absent here.
  expect(opened).toEqual(links.map((link) => link.href))
  expect(opened).toHaveLength(12)
  expect(new Set(opened).size).toBe(11) // Xiaomi's statement stands on its site's first page
  expect(location.href).toBe(page)
})
