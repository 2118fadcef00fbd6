import type { PhoneModel } from '@/contract/native.ts'
import type { AppVersion } from '@/contract/user.ts'
import { compareVersions } from '@/domain/versions.ts'

/** What the start decides on, without asking or telling anybody. */

const standAloneAddresses = [
  '#/privacyPolicy',
  '#/velkinPrivacyPolicy',
  '#/tarvoPrivacyPolicy',
  '#/tarvoUserAgreement',
  '#/noNetwork',
  '#/brellixPrivacyPolicy',
  '#/lumetUserAgreement',
  '#/lumetPrivacyPolicy',
  '#/translate',
  '#/guide',
  '#/water',
]

/** The shell shows one page only: no login, no links, nothing that would lead away from it. */
export const isStandAlone = (openedHash: string): boolean =>
  standAloneAddresses.some((address) => openedHash.includes(address))

const appTypes: Partial<Record<PhoneModel, AppVersion['type']>> = { HOM: 1, Android: 3, IOS: 4 }

/** The published build for this shell. */
export const versionFor = (shell: PhoneModel | null, list: readonly AppVersion[]): AppVersion | undefined =>
  shell ? list.find(({ type }) => type === appTypes[shell]) : undefined

/** Android apps below this one can't update themselves. */
const firstUpdatableAndroid = '1.2.4'

/** "yes" when the published build is newer than the installed one. */
export function updateVersionOf(shell: PhoneModel | null, installed: string, published: string): 'yes' | 'no' {
  if (compareVersions(published, installed) <= 0) return 'no'
  return shell === 'Android' && compareVersions(installed, firstUpdatableAndroid) < 0 ? 'no' : 'yes'
}

/** `isApp`: the shell's answer, "false" where it was not asked. */
export const offersUpdate = (updateVersion: string, isApp: string): boolean =>
  updateVersion !== 'no' && !(updateVersion === 'yes' && isApp !== 'false')

/** The tab that asks about an invitation. */
export function invitationPath(type: string): string {
  if (type === 'chest') return '/virtualMedicine'
  return type === 'case' ? '/medicalRecord' : '/remindMeds'
}
