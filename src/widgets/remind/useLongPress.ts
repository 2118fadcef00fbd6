/**
 * A long press on a reminder opens its actions. `press` is for `v-long-touch`, `lift` for the end of a touch: what lies
 * under the finger by then, perhaps the menu that has just opened, must not take it for a tap.
 */
export function useLongPress(
  open: (event: Event) => void,
  {
    time = 500,
    isFree = () => true,
  }: {
    /** in ms: slow fingers rest on what they mean to tap */
    time?: number
    /** whether a press on this part of it counts */
    isFree?: (target: Element) => boolean
  } = {},
) {
  let isLong = false
  const press = {
    time,
    touchmove: true,
    handleLongTouch: (event: Event) => {
      if (!isFree(event.target as Element)) return
      isLong = true
      open(event)
    },
  }
  function lift(event: TouchEvent): void {
    if (isLong && event.cancelable) event.preventDefault()
    isLong = false
  }
  return { press, lift }
}
