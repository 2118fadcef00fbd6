import { computed, getCurrentInstance, onActivated, shallowRef, watch } from 'vue'
import type { ComputedRef } from 'vue'
import { classicDarkVars, getThemeVars, readingVars } from './themeColours.ts'
import type { AccentId, SkinId, ThemeVars } from './themeColours.ts'
import { isDarkMode, isInDarkAutoRange, readDisplayModes, readSkinAccent } from './themeSettings.ts'

export interface Appearance {
  skin: SkinId
  accent: AccentId
  dark: boolean
  vars: ThemeVars
}

/** The colours of a skin with an accent, light or dark. */
export function appearanceVars(skin: SkinId, accent: AccentId, dark: boolean): ThemeVars {
  const vars = getThemeVars(skin, accent, dark)
  const shown = dark && skin === 'classic' ? { ...vars, ...classicDarkVars(accent) } : vars
  return { ...shown, ...readingVars(accent, dark, shown) }
}

/** The user's look as it is at this moment. */
export function readAppearance(now: Date = new Date()): Appearance {
  const { skin, accent } = readSkinAccent()
  const dark = isDarkMode(readDisplayModes()[skin], isInDarkAutoRange(now))
  return { skin, accent, dark, vars: appearanceVars(skin, accent, dark) }
}

/**
 * The one way by which screens and sheets take their colours from the user's skin, accent and dark mode:
 *
 *   const { theme, dark } = useAppearance(() => visible)
 *   <section v-bind="theme"> ... everything in here is drawn in its colours, the kit's widgets too
 *
 * The settings are read again each time `isOpen` turns on and each time a kept-alive screen is shown again, and
 * whenever `refresh` is called.
 */
export function useAppearance(isOpen?: () => boolean): {
  theme: ComputedRef<{ 'data-theme': 'light' | 'dark'; style: ThemeVars }>
  appearance: Readonly<{ value: Appearance }>
  dark: ComputedRef<boolean>
  refresh: () => void
} {
  const appearance = shallowRef(readAppearance())
  const refresh = () => {
    appearance.value = readAppearance()
  }
  if (isOpen) watch(isOpen, (open) => open && refresh())
  if (getCurrentInstance()) onActivated(refresh)

  return {
    theme: computed(() => {
      const { dark, vars } = appearance.value
      return { 'data-theme': dark ? 'dark' : 'light', style: vars }
    }),
    appearance,
    dark: computed(() => appearance.value.dark),
    refresh,
  }
}
