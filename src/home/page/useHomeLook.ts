/*
 * Turns the stored look into classes, texts and colours for the home screen, and keeps the status
 * bar and a class on the body in step with it. Settings are read again at each activation; while
 * the screen is shown, a change of look is passed on at once. The body and the bar are shared with
 * other screens, so leaving has to undo what was set there.
 */
import { computed, onActivated, onBeforeUnmount, onDeactivated, ref, shallowRef, watch } from 'vue'
import { setStatusBarColor } from '@/shell/phone/shellCalls.ts'
import { statusBarColour } from '@/shell/titleBar/tabStatusBar.ts'
import { applyColorWeak, readStatusColours } from '@/shell/looks/statusColours.ts'
import type { StatusColours } from '@/shell/looks/statusColours.ts'
import { readFoldClocked, readHeaderText } from '@/shell/looks/themeSettings.ts'
import { useAppearance } from '@/shell/looks/useAppearance.ts'

/** What the user's look changes on the home screen besides its colours, and on the phone's status bar above it. */
export function useHomeLook() {
  const { appearance, refresh: refreshAppearance } = useAppearance()
  const headerText = ref('')
  const foldClocked = ref(readFoldClocked())
  /** the user's own grounds for the days of the strip, by day status */
  const dayColours = shallowRef<StatusColours>()
  const barColour = computed(() => statusBarColour(appearance.value))

  // Entries that don't apply stay in the list as false, which Vue's class binding skips. A dark
  // minimal skin gives theme-minimal, false and is-dark, whatever its accent.
  const classes = computed(() => {
    const { skin, accent, dark } = appearance.value
    return [
      `theme-${skin}`,
      skin === 'classic' && accent !== 'blue' && `accent-${accent}`,
      dark && (skin === 'minimal' ? 'is-dark' : 'classic-dark'),
    ]
  })

  // Keeps a change of look made behind another screen from recolouring that screen's bar.
  let isShown = false

  // Clears first, or a change of skin in the dark would leave both classes on the body.
  function syncHomeDarkBar(): void {
    clearHomeDarkBar()
    const { skin, dark } = appearance.value
    if (dark) document.body.classList.add(`home-dark-${skin}`)
  }

  function clearHomeDarkBar(): void {
    document.body.classList.remove('home-dark-minimal', 'home-dark-classic')
  }

  function syncClassicStatusBar(): void {
    syncHomeDarkBar()
    setStatusBarColor(barColour.value)
  }

  /** The settings may have changed. */
  function refresh(): void {
    headerText.value = readHeaderText()
    foldClocked.value = readFoldClocked()
    dayColours.value = readStatusColours()
    applyColorWeak(dayColours.value)
    refreshAppearance()
  }

  // Settings are read before the bar is coloured, so that it doesn't start with the look of the
  // last visit.
  onActivated(() => {
    refresh()
    isShown = true
    syncClassicStatusBar()
  })
  // Joined to a string, as a new array would count as a change at each run. The accent is added
  // because classes names it only for the classic skin.
  watch(
    () => [...classes.value, appearance.value.accent].join(),
    () => isShown && syncClassicStatusBar(),
  )
  const leave = () => {
    isShown = false
    clearHomeDarkBar()
  }
  onDeactivated(() => {
    leave()
    // The other screens are white up there, or dark.
    setStatusBarColor(appearance.value.dark ? barColour.value : '#ffffff')
  })
  // May run after a deactivation too; doing it twice changes nothing.
  onBeforeUnmount(leave)

  return {
    classes,
    barColour,
    isMinimal: computed(() => appearance.value.skin === 'minimal'),
    headerText,
    foldClocked,
    dayColours,
    refresh,
  }
}
