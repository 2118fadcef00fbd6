import { nextTick, ref } from 'vue'
import ding from '@/assets/sounds/ding.mp3?url'
import waterMusic from '@/assets/sounds/waterMusic.mp3?url'
import { settings } from '@/settings.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { useAppStore } from '@/shell/state/store.ts'

/** Each with its switch in the sound settings, and the address from which the OpenHarmony shell plays it. */
const sounds = {
  dose: { file: 'ding.mp3', voice: 'clockVoice', address: settings.dingSound || ding },
  water: { file: 'waterMusic.mp3', voice: 'waterVoice', address: settings.waterSound || waterMusic },
} as const

/** What one hears and feels when a dose was taken, or a cup drunk. The sound comes from an `AudioDingDong` on the screen. */
export function useClockFeedback(kind: keyof typeof sounds = 'dose') {
  const store = useAppStore()
  const { file, voice, address } = sounds[kind]
  const mp3Name = ref<string>(file)
  const playAudioFlag = ref<'0' | '1'>('0')

  const closePlay = () => (playAudioFlag.value = '0')

  async function playAudioByName(): Promise<void> {
    closePlay()
    await nextTick()
    playAudioFlag.value = '1'
  }

  /** `isMute`: the page stays silent. Where the shell plays the sounds it does so all the same. */
  function celebrate({ isMute = false } = {}): void {
    try {
      if (store.voiceSet[voice]) {
        if (store.isOpenHarmony) nativeBridge.shortSoundPlay(new URL(address, location.href).href)
        else if (!isMute) void playAudioByName()
      }
      nativeBridge.vibrator()
    } catch {
      // A shell that can do neither has stored it all the same.
    }
  }

  return { mp3Name, playAudioFlag, closePlay, celebrate }
}
