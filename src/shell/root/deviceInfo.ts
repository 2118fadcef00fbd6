import * as nativeBridge from '../phone/nativeBridge.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'
import { localStore } from '../state/storage.ts'

/** Keeps the device's description for the header of every request; without one, what the browser says of itself. */
export function getDSVDevicesInfoResult(info?: unknown): void {
  localStore.set('userAgent', info ? JSON.stringify(info) : navigator.userAgent)
}

/** iOS answers later, through the callback. */
export function askDeviceInfo(): void {
  const { result } = nativeBridge.getDeviceInfo()
  if (currentPhoneModel() === 'IOS') return
  // Text that is no JSON ends here and leaves what is stored.
  getDSVDevicesInfoResult(typeof result === 'string' && result ? JSON.parse(result) : result)
}
