import type { PhoneModel } from '@/contract/native.ts'
import { localStore } from '@/shell/state/storage.ts'

/** What the shell tells of the device; which fields there are differs from one to the next. */
export type DeviceInfo = Partial<
  Record<
    | 'devicesName'
    | 'marketName'
    | 'model'
    | 'brand'
    | 'manufacture'
    | 'manufacturer'
    | 'manufactureVersion'
    | 'sysVersion'
    | 'appVersion',
    string
  >
>

/** The frame asks for it at each start. Without a shell only the browser's name is kept there. */
export function knownDevice(): DeviceInfo | undefined {
  try {
    const info: unknown = JSON.parse(localStore.get('userAgent') ?? '')
    return typeof info === 'object' && info !== null ? info : undefined
  } catch {
    return undefined
  }
}

/** The server's pushes don't reach these phones. */
export function isUnsupportedPushPhone(device: DeviceInfo | undefined, shell: PhoneModel | null): boolean {
  if (shell !== 'Android' || !device) return false
  const { brand, manufacture, manufacturer, model, devicesName, marketName } = device
  return /samsung|三星/i.test([brand, manufacture, manufacturer, model, devicesName, marketName].join(' '))
}

const platforms: Partial<Record<PhoneModel, string>> = {
  IOS: 'iOS',
  HOM: 'HarmonyOS',
  OpenHarmony: 'HarmonyOS',
  Android: 'Android',
}

function nameOf({ devicesName, marketName, model, brand }: DeviceInfo): string {
  if (devicesName) return devicesName
  const name = marketName || model || ''
  return name && brand && !name.includes(brand) ? `${brand} ${name}` : name
}

function systemOf({ manufactureVersion, sysVersion }: DeviceInfo, shell: PhoneModel | null): string {
  const version = manufactureVersion || sysVersion || ''
  const platform = platforms[shell ?? 'unKnow'] ?? ''
  const isNamed = version.toLowerCase().startsWith(platform.toLowerCase())
  return version && !isNamed ? `${platform} ${version}` : version
}

/** "HUAWEI Mate 60 · HarmonyOS 4.2.0 · 客户端 5.1.18" */
export function deviceText(device: DeviceInfo | undefined, shell: PhoneModel | null): string {
  if (!device) return ''
  const app = device.appVersion && `客户端 ${device.appVersion}`
  return [nameOf(device), systemOf(device, shell), app].filter(Boolean).join(' · ')
}
