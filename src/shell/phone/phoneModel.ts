import type { DirectActions, PhoneModel } from '@/contract/native.ts'
import { localStore } from '../state/storage.ts'
import { useAppStore } from '../state/store.ts'

/** An object that shells of the HarmonyOS kind install under an action's name: takes JSON text, answers at once. */
interface DirectObject {
  call: (json: string) => unknown
}

/** Functions have a `call` of their own: the page's callbacks are no such objects. */
export function directObject(action: string): DirectObject | undefined {
  const target = (window as unknown as Record<string, unknown>)[action]
  const found = typeof target === 'object' && typeof (target as DirectObject | null)?.call === 'function'
  return found ? (target as DirectObject) : undefined
}

export const offersDirect = (action: keyof DirectActions): boolean => directObject(action) !== undefined

/**
 * Sends an action past the bridge, by the HarmonyOS convention, with its name and the given fields.
 * Answers `undefined` where the shell has no such action.
 */
export function callDirect<Name extends keyof DirectActions>(
  action: Name,
  ...[fields]: {} extends DirectActions[Name] ? [] : [fields: DirectActions[Name]]
): unknown {
  return directObject(action)?.call(JSON.stringify({ webAction: action, ...fields }))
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

/** False in a plain browser. */
export const hasShell = (): boolean => ![null, 'unKnow'].includes(currentPhoneModel())
