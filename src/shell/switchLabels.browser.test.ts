/*
 * Puts a Vant switch inside a label and checks that a tap on either reports one change.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-vue'
import { Switch } from 'vant'
import { h } from 'vue'
import { labelSwitches } from './switchLabels.ts'

test('a tap on the words beside a switch is one on the switch', async () => {
  labelSwitches()
  const onChange = vi.fn()
  const screen = await render({ render: () => h('label', ['喝水声音', h(Switch, { modelValue: false, 'onUpdate:modelValue': onChange })]) })
  // Near the label's left edge, so that the tap lands on the words and not on the switch.
  await screen.getByText('喝水声音').click({ position: { x: 5, y: 5 } })
  expect(onChange).toHaveBeenCalledExactlyOnceWith(true)
  await screen.getByRole('switch').click()
  expect(onChange).toHaveBeenCalledTimes(2)
})
