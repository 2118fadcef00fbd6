import { ref, watch } from 'vue'
import { useOverlay } from '@/shell/popups/overlay.ts'

export type MenuName = 'relation' | 'case' | 'unit' | 'medicine' | 'stock'

/** A scroll so soon after the opening has made room for the list, or belongs to the touch before. */
const settling = 400

/** The lists that hang under a field, and the stock's explanation: one is open at most. */
export function useMenus() {
  const openMenu = ref<MenuName | ''>('')
  let openedAt = 0
  watch(openMenu, () => (openedAt = performance.now()))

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
