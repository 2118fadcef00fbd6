import { computed, ref, watchEffect } from 'vue'
import type { ComputedRef } from 'vue'
import { minute, now } from '../time/now.ts'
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
export function readAppearance(time: Date = now()): Appearance {
  const { skin, accent } = readSkinAccent()
  const dark = isDarkMode(readDisplayModes()[skin], isInDarkAutoRange(time))
  return { skin, accent, dark, vars: appearanceVars(skin, accent, dark) }
}

const readings = ref(0)
const appearance = computed(() => {
  void readings.value
  return readAppearance(minute.value)
})

/**
 * The user's skin, accent and dark mode, one look for the whole page: every screen, sheet, dialog and picker is drawn
 * in it through the style variables, and needs nothing for that. Only what does more than take its colours asks here:
 *
 *   const { appearance, dark, refresh } = useAppearance()
 *
 * Automatic dark mode follows the clock; after the settings were changed, `refresh` shows them. What is always light
 * says so on its root element: `data-theme="light"`.
 */
export function useAppearance(): {
  appearance: ComputedRef<Appearance>
  dark: ComputedRef<boolean>
  refresh: () => void
} {
  return { appearance, dark: computed(() => appearance.value.dark), refresh: () => void readings.value++ }
}

/** Puts the look on the page; the frame calls it once. */
export function wearAppearance({ dataset, style } = document.documentElement): void {
  watchEffect(() => {
    const { dark, vars } = appearance.value
    dataset.theme = dark ? 'dark' : 'light'
    for (const [name, value] of Object.entries(vars)) style.setProperty(name, value)
  })
}
