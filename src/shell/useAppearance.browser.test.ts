/*
 * Checks in a real browser that colours changed while a screen is away reach it on its return,
 * along with a Vant cell in it and a dialog over it. Computed styles are compared, so the style
 * sheets take part.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { Cell } from 'vant/es'
import 'vant/es/cell/style/index'
import { defineComponent, h, KeepAlive, ref } from 'vue'
import { $modalOverlay } from './modalOverlay.ts'
import { localStore } from './storage.ts'
import { useAppearance } from './useAppearance.ts'

test('a screen that is shown again has the new colours, and so have the kit\'s widgets and the dialogs over it', async () => {
  const Screen = defineComponent({
    setup() {
      const { theme } = useAppearance()
      return () => h('main', { ...theme.value, class: 'screen' }, h(Cell, { title: '药名' }))
    },
  })
  const isShown = ref(true)
  const screen = await render({ render: () => h(KeepAlive, () => (isShown.value ? h(Screen) : null)) })
  const cell = () => getComputedStyle(document.querySelector('.van-cell')!).backgroundColor
  expect(cell()).toBe('rgb(255, 255, 255)')

  // `KeepAlive` keeps the instance, so `setup` does not run again on return. The new colours are
  // stored only once the screen has left the page.
  isShown.value = false
  await expect.element(screen.getByText('药名')).not.toBeInTheDocument()
  localStore.writeJson('homeDisplayMode', { classic: 'dark' })
  isShown.value = true
  await expect.element(screen.getByText('药名')).toBeVisible()
  expect(cell()).toBe('rgb(36, 48, 68)')

  // Not awaited yet: the answer comes with the tap on the confirm button below.
  const answer = $modalOverlay.alert('已保存')
  const dialog = () => document.querySelector<HTMLElement>('.modal-overlay')
  await expect.poll(() => dialog() && getComputedStyle(dialog()!).backgroundColor).toBe('rgb(36, 48, 68)')
  dialog()?.querySelector<HTMLElement>('.confirm')?.click()
  await answer
})
