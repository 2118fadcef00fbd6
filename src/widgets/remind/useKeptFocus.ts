import { onBeforeUpdate, onUpdated } from 'vue'
import type { Ref } from 'vue'
import { focusInPlace } from '@/shell/screen/focusInPlace.ts'
import { framePainted } from '@/shell/screen/framePainted.ts'

/**
 * Who ticks off a dose by keys or by ear stays with it: an element that moves in its list loses the focus on the way. Where
 * it was folded away, `fold` has it: the button that opens the fold now, or closes it.
 */
export function useKeptFocus(
  list: Readonly<Ref<HTMLElement | null>>,
  fold: () => HTMLElement | null | undefined = () => undefined,
): void {
  let focused: Element | null = null
  /** what had it last: on a busy phone the wait for an earlier one may end later */
  let latest: Element | undefined

  /** A card that is done is gone for a moment before it celebrates. */
  async function keep(element: Element): Promise<void> {
    latest = element
    await framePainted()
    if (element !== latest) return
    const { activeElement } = document
    if (activeElement !== document.body && activeElement !== element) return
    const isAway = !element.isConnected || element.closest('[hidden]')
    const target = isAway ? fold() : element
    if (target instanceof HTMLElement && target !== activeElement) focusInPlace(target)
  }

  onBeforeUpdate(() => {
    const { activeElement } = document
    focused = list.value?.contains(activeElement) || activeElement === fold() ? activeElement : null
  })
  onUpdated(() => {
    if (focused) void keep(focused)
  })
}
