import { computed, onActivated, onDeactivated, watch } from 'vue'
import { setStatusBarColor } from '../phone/shellCalls.ts'
import { useAppearance } from '../looks/useAppearance.ts'
import type { Appearance } from '../looks/useAppearance.ts'

/** The colour of the phone's status bar over a tab, in each of the user's looks. */
export function statusBarColour({ skin, accent, dark }: Appearance): string {
  if (dark) return skin === 'minimal' ? '#221E1B' : '#1B2330'
  if (skin === 'classic' && accent === 'green') return '#568B77'
  return skin === 'classic' && accent === 'pink' ? '#C47B8A' : '#608FF5'
}

/** Gives the phone's status bar the colour of a tab's head while the tab is shown. The classic skin's head goes on in it. */
export function useTabStatusBar() {
  const { appearance } = useAppearance()
  const barColour = computed(() => statusBarColour(appearance.value))
  const hasBarHead = computed(() => appearance.value.skin === 'classic' && !appearance.value.dark)
  let isShown = false

  onActivated(() => {
    isShown = true
    setStatusBarColor(barColour.value)
  })
  watch(barColour, (colour) => isShown && setStatusBarColor(colour))
  onDeactivated(() => {
    isShown = false
    // The other screens are white up there, or dark.
    setStatusBarColor(appearance.value.dark ? barColour.value : '#ffffff')
  })
  return { barColour, hasBarHead }
}
