import { onActivated, onMounted } from 'vue'
import { isTaken } from '../phone/nativeAnswers.ts'
import * as nativeBridge from '../phone/nativeBridge.ts'
import { installCallback } from '../phone/nativeCallbacks.ts'

/**
 * The shell's reading of a medicine box: "error", or what it recognised, a record or its JSON text, which may hold
 * raw line breaks. It reaches the screen with this composable that was shown last.
 */
export function useImageIdentify(hooks: { handleImageIdentifyResult: (answer: string | object) => void }) {
  const install = () => installCallback('imageIdentifyResult', (answer) => hooks.handleImageIdentifyResult(answer))
  onMounted(install)
  onActivated(install)

  const imageIdentify = (picture: string) => {
    if (!isTaken(() => nativeBridge.imageIdentify(picture))) hooks.handleImageIdentifyResult('error')
  }
  return { imageIdentify }
}
