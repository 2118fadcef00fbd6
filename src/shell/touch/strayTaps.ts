/**
 * An unsteady finger often taps twice. When the first tap has changed the page, the second strikes whatever lies there
 * now: an entry of the list that has just opened, the next time to delete, a button of the next screen. Such a tap is
 * dropped, so nothing is chosen that nobody has seen. Quick taps on one and the same control all count.
 */
const pause = 350
const reach = 24

/** What the tap is for; a label and its field are one. */
function controlAt(target: EventTarget | null): EventTarget | null {
  if (!(target instanceof Element)) return target
  const control = target.closest('button, a, label, input, textarea, select, [role], [tabindex]') ?? target
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control
}

export function dropStrayTaps(): void {
  let last = { control: null as EventTarget | null, x: 0, y: 0, time: -Infinity }

  function isStray({ target, clientX, clientY, timeStamp }: MouseEvent): boolean {
    if (timeStamp - last.time > pause || Math.hypot(clientX - last.x, clientY - last.y) > reach) return false
    return controlAt(target) !== last.control
  }

  // The one before a click moves the focus and selects text.
  window.addEventListener('mousedown', (event) => isStray(event) && event.preventDefault(), true)
  window.addEventListener(
    'click',
    (event) => {
      // Keys and screen readers click without a place.
      if (!event.detail) return
      if (isStray(event)) {
        event.preventDefault()
        event.stopImmediatePropagation()
      } else last = { control: controlAt(event.target), x: event.clientX, y: event.clientY, time: event.timeStamp }
    },
    true,
  )
}
