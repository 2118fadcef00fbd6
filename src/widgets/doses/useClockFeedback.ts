import { nextTick, ref } from 'vue'
import ding from '@/assets/sounds/ding.mp3?url'
import { settings } from '@/settings.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { useAppStore } from '@/shell/store.ts'

/** What one hears and feels when a dose was taken. The sound comes from an `AudioDingDong` on the screen. */
export function useClockFeedback() {
  const store = useAppStore()
  const mp3Name = ref('ding.mp3')
  const playAudioFlag = ref<'0' | '1'>('0')

  const closePlay = () => (playAudioFlag.value = '0')

  async function playAudioByName(): Promise<void> {
    closePlay()
    await nextTick()
    playAudioFlag.value = '1'
  }

  function celebrateDose(): void {
    try {
      if (store.voiceSet.clockVoice) {
        if (store.isOpenHarmony) nativeBridge.shortSoundPlay(settings.dingSound || new URL(ding, location.href).href)
        else void playAudioByName()
      }
      nativeBridge.vibrator()
    } catch {
      // A shell that can do neither has stored the dose all the same.
    }
  }

  return { mp3Name, playAudioFlag, closePlay, celebrateDose }
}
