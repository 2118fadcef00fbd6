import { ref } from 'vue'

export type MenuName = 'relation' | 'case' | 'unit' | 'medicine' | 'stock'

/** The lists that hang under a field, and the stock's explanation: one is open at most. */
export function useMenus() {
  const openMenu = ref<MenuName | ''>('')
  const toggle = (name: MenuName) => (openMenu.value = openMenu.value === name ? '' : name)
  const closePopop = () => (openMenu.value = '')
  return { openMenu, toggle, closePopop }
}
export type Menus = ReturnType<typeof useMenus>
