import { localStore } from '@/shell/state/storage.ts'

/** What the shell said of the phone at the start. A plain browser says only its own name. */
export interface DeviceInfo {
  devicesName?: string
  marketName?: string
  brand?: string
  manufacture?: string
  model?: string
  appVersion?: string
  manufactureVersion?: string
  sysVersion?: string
}

export function deviceInfo(): DeviceInfo {
  try {
    const info: unknown = JSON.parse(localStore.get('userAgent') ?? '')
    return info && typeof info === 'object' ? info : {}
  } catch {
    return {}
  }
}

/** In the order in which the shell named them. */
export const deviceValues = (): string[] => Object.values(deviceInfo()).map(String)

const withName = (name: string, before = '') => (before && !name.includes(before) ? `${before} ${name}` : name)

/** The phone's own name, else the one under which it is sold, with its brand and maker. */
export function deviceName({ devicesName, marketName, brand, manufacture }: DeviceInfo): string {
  if (devicesName) return devicesName
  return marketName ? withName(withName(marketName, brand), manufacture) : ''
}
