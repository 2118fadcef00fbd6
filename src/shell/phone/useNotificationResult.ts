import { onMounted } from 'vue'
import * as nativeBridge from './nativeBridge.ts'
import { installCallback } from './nativeCallbacks.ts'

/** What the iOS shell answers to `getSysVersion`. */
export interface VersionAnswer {
  type: 2
  /** "yes" or "no": a newer app exists */
  update: string
  IOSAPPVersion: string
}

/**
 * Receives the installed app's version and the phone's local reminders where they come later. The screen that was
 * mounted last gets them, also after it was left.
 */
export function useNotificationResult(hooks: {
  handleGetVersionResult: (answer: VersionAnswer) => void
  handleGetNotificationResult: (answer: unknown) => void
}) {
  onMounted(() =>
    installCallback('getDSVNotificationResult', (answer) => {
      if ((answer as VersionAnswer | null)?.type === 2) hooks.handleGetVersionResult(answer as VersionAnswer)
      else hooks.handleGetNotificationResult(answer)
    }),
  )
  return { getSystemReminder: nativeBridge.queryLocalReminders, getSysVersion: nativeBridge.getVersion }
}
