import type { Directive } from 'vue'
import './wheels.css'

const isChosen = (option: Element) => option.matches('.van-picker-column__item--selected')

/** What turns a wheel without a finger. The kit has a button for each option: dozens of them, and none says what is chosen. */
function addSlider(wheel: Element): HTMLInputElement {
  const slider = wheel.appendChild(document.createElement('input'))
  slider.type = 'range'
  slider.addEventListener('input', () => {
    const option = optionsOf(wheel)[slider.valueAsNumber]
    slider.setAttribute('aria-valuetext', option?.textContent ?? '')
    option?.click()
  })
  return slider
}

const optionsOf = (wheel: Element) => [...wheel.querySelectorAll('li')]

function follow(wheel: Element, name: string): void {
  const options = optionsOf(wheel)
  wheel.querySelector('ul')!.setAttribute('aria-hidden', 'true')
  for (const option of options) option.tabIndex = -1
  // A dash between two numbers, say.
  if (options.length < 2) return
  const slider = wheel.querySelector('input') ?? addSlider(wheel)
  slider.setAttribute('aria-label', name)
  slider.max = String(options.length - 1)
  slider.value = String(options.findIndex(isChosen))
  slider.setAttribute('aria-valuetext', options.find(isChosen)?.textContent ?? '')
}

/**
 * The wheels of the kit's picker for keys and screen readers: the arrow keys, or the gesture that adjusts a value, turn them,
 * and each says what is chosen.
 *
 *     <van-picker v-wheels="['年', '月', '日']" ... />
 */
export const vWheels: Directive<HTMLElement, readonly string[]> = {
  mounted(picker, { value: names }) {
    const followAll = () =>
      picker.querySelectorAll('.van-picker-column').forEach((wheel, at) => follow(wheel, names[at] ?? ''))
    followAll()
    new MutationObserver(followAll).observe(picker, { subtree: true, childList: true, attributeFilter: ['class'] })
  },
}
