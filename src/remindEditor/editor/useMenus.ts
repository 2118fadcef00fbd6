import { nextTick, ref, watch } from 'vue'
import type { Ref } from 'vue'
import { useOverlay } from '@/shell/popups/overlay.ts'

export type MenuName = 'relation' | 'case' | 'unit' | 'medicine' | 'stock'

/** A scroll so soon after the opening has made room for the list, or belongs to the touch before. */
const settling = 400

/**
 * The lists that hang under a field, and the stock's explanation: one is open at most. A list that opens below the
 * visible part of the content is brought into view.
 */
export function useMenus(content: Readonly<Ref<HTMLElement | null>>) {
  const openMenu = ref<MenuName | ''>('')
  let openedAt = 0

  watch(openMenu, async (name) => {
    if (!name) return
    openedAt = performance.now()
    await nextTick()
    content.value?.querySelector('.option-menu')?.scrollIntoView({ block: 'nearest' })
  })

  const toggle = (name: MenuName) => (openMenu.value = openMenu.value === name ? '' : name)
  const closePopop = () => (openMenu.value = '')
  function closeByScroll() {
    if (performance.now() - openedAt > settling) closePopop()
  }
  // The suggestions come and go with every character.
  useOverlay(() => openMenu.value !== '' && openMenu.value !== 'medicine', closePopop)
  return { openMenu, toggle, closePopop, closeByScroll }
}
export type Menus = ReturnType<typeof useMenus>
