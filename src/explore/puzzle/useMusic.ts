import { onBeforeUnmount, onMounted, ref, watch } from 'vue'
import { settings } from '@/settings.ts'
import ownMusic from './music.mp3?url'

/**
 * The quiet music of the gallery. It belongs to the page: whoever leaves it, or looks at something else on his phone,
 * hears it no more. A web view plays nothing before the first touch.
 */
export function useMusic() {
  const isMusicOn = ref(true)
  let player: HTMLAudioElement | undefined

  function follow(): void {
    if (!isMusicOn.value || document.hidden) return player?.pause()
    if (!player) {
      player = new Audio(settings.puzzle.music || ownMusic)
      player.loop = true
    }
    player.volume = 0.15
    player.play().catch(() => {})
  }
  watch(isMusicOn, follow)

  /** After the control that was touched, which may be the switch itself. */
  const firstTouch = () => void (player || follow())
  const seen = () => void (player && follow())
  onMounted(() => {
    document.addEventListener('click', firstTouch)
    document.addEventListener('visibilitychange', seen)
  })
  onBeforeUnmount(() => {
    document.removeEventListener('click', firstTouch)
    document.removeEventListener('visibilitychange', seen)
    player?.pause()
    player?.removeAttribute('src')
  })
  return isMusicOn
}
