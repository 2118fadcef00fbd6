import { onActivated, onMounted } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { setStatusBarColor } from '../phone/shellCalls.ts'
import { useAppearance } from '../looks/useAppearance.ts'

/** Gives the phone's status bar the colour of the screen below it while that is shown; in the dark it is dark. */
export function useStatusBar(colour: string): void {
  const { appearance } = useAppearance()
  const show = (light: string) => setStatusBarColor(appearance.value.dark ? appearance.value.vars['--surface']! : light)
  onMounted(() => show(colour))
  onActivated(() => show(colour))
  // The next screen may have a colour of its own, and is there before this one is gone.
  onBeforeRouteLeave(() => show('#ffffff'))
}
