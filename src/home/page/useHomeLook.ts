import { computed, onActivated, onBeforeUnmount, onDeactivated, ref, shallowRef, watch } from 'vue'
import { setStatusBarColor } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/storage.ts'
import { readHeaderText } from '@/shell/themeSettings.ts'
import { useAppearance } from '@/shell/useAppearance.ts'
import type { Appearance } from '@/shell/useAppearance.ts'

function statusBarColour({ skin, accent, dark }: Appearance): string {
  if (dark) return skin === 'minimal' ? '#221E1B' : '#1B2330'
  if (skin === 'classic' && accent === 'green') return '#568B77'
  return skin === 'classic' && accent === 'pink' ? '#C47B8A' : '#608FF5'
}

/** The day colours of the health calendar that people with colour weakness can tell apart. */
const colourWeak = { 1: '#d6e9ff', 2: '#fff3c2', 3: '#e9d8fd' }

/** The user's look on the home screen and, while that is shown, on the tab bar and the phone's status bar. */
export function useHomeLook() {
  const { appearance, theme, refresh } = useAppearance()
  const headerText = ref('')
  /** the user's own grounds for the days of the strip, by day status */
  const dayColours = shallowRef<Partial<Record<number, string>>>()
  const barColour = computed(() => statusBarColour(appearance.value))

  const classes = computed(() => {
    const { skin, accent, dark } = appearance.value
    const colours = dayColours.value
    return [
      `theme-${skin}`,
      skin === 'classic' && accent !== 'blue' && `accent-${accent}`,
      dark && (skin === 'minimal' ? 'is-dark' : 'classic-dark'),
      colours && ([1, 2, 3] as const).every((status) => colours[status] === colourWeak[status]) && 'color-weak',
    ]
  })

  let timer = 0

  /** The tab bar and the dialogs lie beside the screen, so they take its colours from the page. */
  function syncHomeDarkBar(): void {
    clearHomeDarkBar()
    const { skin, dark, vars } = appearance.value
    const { body } = document
    body.dataset.theme = dark ? 'dark' : 'light'
    for (const [name, value] of Object.entries(vars)) body.style.setProperty(name, value)
    if (dark) body.classList.add(`home-dark-${skin}`)
  }

  function clearHomeDarkBar(): void {
    const { body } = document
    body.classList.remove('home-dark-minimal', 'home-dark-classic')
    for (const name of Object.keys(appearance.value.vars)) body.style.removeProperty(name)
    delete body.dataset.theme
  }

  function syncClassicStatusBar(): void {
    syncHomeDarkBar()
    setStatusBarColor(barColour.value)
  }

  onActivated(() => {
    headerText.value = readHeaderText()
    dayColours.value = localStore.readJson('statusColorMap')
    syncClassicStatusBar()
    // The automatic dark mode follows the clock.
    timer = window.setInterval(refresh, 60_000)
  })
  watch(
    () => [...classes.value, appearance.value.accent].join(),
    () => timer && syncClassicStatusBar(),
  )
  const leave = () => {
    window.clearInterval(timer)
    timer = 0
    clearHomeDarkBar()
  }
  onDeactivated(() => {
    leave()
    setStatusBarColor('#ffffff')
  })
  onBeforeUnmount(leave)

  return { theme, classes, barColour, isMinimal: computed(() => appearance.value.skin === 'minimal'), headerText, dayColours, refresh }
}
