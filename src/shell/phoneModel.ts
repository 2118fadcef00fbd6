import { localStore } from './storage.ts'
import { useAppStore } from './store.ts'

/** The native shell that hosts the page. */
export type PhoneModel = 'Android' | 'IOS' | 'HOM' | 'OpenHarmony' | 'unKnow'

/** An object that shells of the HarmonyOS kind install under an action's name: takes JSON text, answers at once. */
interface DirectAction {
  call?: (payload: string) => unknown
}

/**
 * Sends an action past the bridge, by the HarmonyOS convention, with its name and the given fields.
 * Answers `undefined` where the shell has no such action.
 */
export function callDirect(action: string, fields: object = {}): unknown {
  const target = (window as unknown as Record<string, DirectAction | undefined>)[action]
  return typeof target?.call === 'function' && typeof target !== 'function'
    ? target.call(JSON.stringify({ webAction: action, ...fields }))
    : undefined
}

export function offersDirect(action: string): boolean {
  const target = (window as unknown as Record<string, unknown>)[action]
  return typeof target === 'object' && typeof (target as DirectAction | null)?.call === 'function'
}

export function detectPhoneModel(agent: string = navigator.userAgent): PhoneModel {
  if (/android/i.test(agent)) {
    try {
      return callDirect('getSystem') === 'HarmonyOS' ? 'HOM' : 'Android'
    } catch {
      return 'Android'
    }
  }
  if (/iPad|iPhone|iPod/.test(agent)) return 'IOS'
  return /openharmony/i.test(agent) ? 'OpenHarmony' : 'unKnow'
}

/**
 * The shell, for everyone who must know it: the stored value, else the store's.
 * (Closing an account clears what is stored; the phone is still the same one.)
 */
export function currentPhoneModel(): PhoneModel | null {
  return localStore.known('phoneModel') ?? useAppStore().phoneModel
}
