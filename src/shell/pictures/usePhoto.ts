import { onActivated, onMounted } from 'vue'
import type { NativeCallbacks, PhoneModel } from '@/contract/native.ts'
import { isTaken } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { pickPhoto } from './pickPhoto.ts'

type PhotoAnswer = Parameters<NativeCallbacks['takePhotoResult']>[0]

/** The address of a picture from the shell; empty when there is none. Android and iOS hand over bare Base64 text. */
export function readPhoto(answer: PhotoAnswer | undefined, phoneModel: PhoneModel | null): string {
  const text = typeof answer === 'string' ? answer : answer?.Image
  if (!text || text === 'error') return ''
  if (phoneModel !== 'Android' && phoneModel !== 'IOS') return text
  const base64 = text.replace(/^["']/, '').replace(/["']$/, '')
  return base64 && `data:image/png;base64,${base64}`
}

/**
 * Photos from the phone's camera or album. They reach the screen that asked or was shown last, and
 * nobody when the user turns back.
 */
export function usePhoto(hooks: { handleTakePhotoResult: (picture: string) => void }) {
  const install = () =>
    installCallback('takePhotoResult', (answer) => {
      const picture = readPhoto(answer, currentPhoneModel())
      if (picture) hooks.handleTakePhotoResult(picture)
    })
  onMounted(install)
  onActivated(install)

  /** The description tells the user what the picture is for. */
  const photograph = (description: string) => {
    // Something on this screen, such as the note editor, may have taken over the answers and be gone.
    install()
    if (!isTaken(() => nativeBridge.capturePhoto(description))) pickPhoto(hooks.handleTakePhotoResult)
  }
  return { photograph }
}
