/*
 * Renders a page in a real browser and compares computed background colours while the clock goes
 * from day to night. The stored mode and the time are set first, then `refresh` makes the shared
 * look read both.
 */
import { afterEach, expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { Cell } from 'vant/es'
import 'vant/es/cell/style/index'
import { defineComponent, h } from 'vue'
import { $modalOverlay } from '../popups/modalOverlay.ts'
import { localStore } from '../state/storage.ts'
import { setClock } from '../../../tests/setup/clock.ts'
import { useAppearance, wearAppearance } from './useAppearance.ts'

const { refresh } = useAppearance()
const ground = (selector: string) => {
  const element = document.querySelector(selector)
  return element && getComputedStyle(element).backgroundColor
}

afterEach(() => {
  localStorage.clear()
  // The look is held at module level, so clearing the storage alone would leave the old one
  // standing for whatever runs next.
  refresh()
})

test('the whole page follows the look, at night by itself: the kit, the dialogs, and all but what is always light', async () => {
  const Page = defineComponent({
    setup() {
      wearAppearance()
      const light = h(
        'section',
        { 'data-theme': 'light' },
        h('p', { class: 'guide', style: 'background: var(--surface)' }),
      )
      return () => h('main', { class: 'screen' }, [h(Cell, { title: '药名' }), light])
    },
  })
  localStore.writeJson('homeDisplayMode', { classic: 'auto' })
  setClock('2024-05-06T19:59:00')
  refresh()
  await render(Page)
  expect(ground('.van-cell')).toBe('rgb(255, 255, 255)')

  // No `refresh` here: the minute alone must turn the look, light at 19:59 and dark at 20:00. The
  // styles follow later, hence the polling.
  setClock('2024-05-06T20:00:00')
  await expect.poll(() => ground('.van-cell')).toBe('rgb(36, 48, 68)')
  expect(ground('.guide')).toBe('rgb(255, 255, 255)')

  const answer = $modalOverlay.alert('已保存')
  await expect.poll(() => ground('.modal-overlay')).toBe('rgb(36, 48, 68)')
  document.querySelector<HTMLElement>('.modal-overlay .confirm')?.click()
  await answer
})
