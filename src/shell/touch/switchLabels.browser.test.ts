/*
 * Puts a switch inside a label and counts the clicks that reach it, from the words and from the
 * switch itself.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { h } from 'vue'
import 'vant/es/switch/style/index'
import { labelSwitches } from './switchLabels.ts'

test('a tap on the words beside a switch is one on the switch', async () => {
  labelSwitches()
  const onClick = vi.fn()
  const control = h('div', { class: 'van-switch', role: 'switch', tabindex: 0, onClick }, '关')
  const screen = await render({ render: () => h('label', [h('p', '喝水声音'), control]) })
  await screen.getByText('喝水声音').click()
  expect(onClick).toHaveBeenCalledOnce()
  await screen.getByRole('switch').click()
  // Two, not three: a click that starts inside the switch is not handed on again.
  expect(onClick).toHaveBeenCalledTimes(2)
})
