import type { Directive } from 'vue'

export interface LongTouchOptions<Data = unknown> {
  /** the press has lasted `time` */
  handleLongTouch?: (event: TouchEvent, data: Data, element: HTMLElement) => void
  /** a press has ended, long or short */
  handleLongTouchEnd?: (event: Event, data: Data) => void
  /** handed to both */
  data?: Data
  /** length of the press in ms; 0 or missing: 100 */
  time?: number
  /** the element takes this opacity as the press turns long, and keeps it */
  opacity?: number | string
  /** a finger that moves ends the press: for the rows of a list that scrolls */
  touchmove?: boolean
}

interface Press {
  options: LongTouchOptions<any>
  /** set from the touch start until the press ends, also after it has fired */
  timer?: number
}

const presses = new WeakMap<HTMLElement, Press>()
const endings = ['touchend', 'touchcancel', 'click', 'mousedown', 'mouseout', 'touchmove']

export const LongTouch: Directive<HTMLElement, LongTouchOptions<any>> = {
  beforeMount(element, { value }) {
    const press: Press = { options: value ?? {} }
    presses.set(element, press)

    element.addEventListener(
      'touchstart',
      (event) => {
        if (press.timer !== undefined) return
        press.timer = window.setTimeout(() => {
          const { opacity, handleLongTouch, data } = press.options
          if (opacity !== undefined) element.style.opacity = String(opacity)
          handleLongTouch?.(event, data, element)
        }, press.options.time || 100)
      },
      { passive: true },
    )

    const end = (event: Event) => {
      if (press.timer === undefined || (event.type === 'touchmove' && !press.options.touchmove)) return
      window.clearTimeout(press.timer)
      press.timer = undefined
      press.options.handleLongTouchEnd?.(event, press.options.data)
    }
    for (const ending of endings) element.addEventListener(ending, end, { passive: true })
  },
  // A row that is drawn anew for another record hands that record on.
  updated(element, { value }) {
    const press = presses.get(element)
    if (press) press.options = value ?? {}
  },
  unmounted(element) {
    window.clearTimeout(presses.get(element)?.timer)
  },
}
