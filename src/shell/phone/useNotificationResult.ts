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
 * Receives the installed app's version where it comes later. The same function receives the list of the phone's local
 * reminders, for which `localReminders.ts` stands in while it waits.
 */
export function useNotificationResult(hooks: { handleGetVersionResult: (answer: VersionAnswer) => void }) {
  onMounted(() =>
    installCallback('getDSVNotificationResult', (answer) => {
      if ((answer as VersionAnswer | null)?.type === 2) hooks.handleGetVersionResult(answer as VersionAnswer)
    }),
  )
  return { getSysVersion: nativeBridge.getVersion }
}
