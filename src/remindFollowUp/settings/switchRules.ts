import type { PushSwitchInfo } from '@/contract/push.ts'
import { isOff } from '../check/pushSwitches.ts'

export type SwitchName = 'remindOneSwitch' | 'remindTwoSwitch' | 'medicineCountSwitch' | 'medicineExpirationSwitch'

export const switchNames: SwitchName[] = [
  'remindOneSwitch',
  'remindTwoSwitch',
  'medicineCountSwitch',
  'medicineExpirationSwitch',
]

/** An account without a record: nothing shows as on that nobody has asked for ... */
export const noRecord: PushSwitchInfo = {
  remindOneSwitch: '1',
  remindTwoSwitch: '1',
  medicineCountSwitch: '1',
  medicineExpirationSwitch: '1',
}

/** ... and turning one switch on forbids none of the others: medicines would fall silent. */
const untouched: PushSwitchInfo = {
  remindOneSwitch: '0',
  remindTwoSwitch: '0',
  medicineCountSwitch: '0',
  medicineExpirationSwitch: '0',
}

/** The switches after one was turned. A second reminder needs the first. */
export function turned(switches: PushSwitchInfo, name: SwitchName, isOn: boolean): PushSwitchInfo {
  const value = isOn ? '0' : '1'
  const next = { ...(switches === noRecord ? untouched : switches), [name]: value }
  if (name === 'remindOneSwitch') next.remindTwoSwitch = value
  if (name === 'remindTwoSwitch' && isOff(switches.remindOneSwitch)) next.remindOneSwitch = value
  return next
}

/** The notices by WeChat as well. */
export const allTurned = (switches: PushSwitchInfo, isOn: boolean): PushSwitchInfo =>
  Object.fromEntries(
    Object.entries({ wxMessageSwitch: '', ...switches }).map(([name, value]) => [
      name,
      name.endsWith('Switch') ? (isOn ? '0' : '1') : value,
    ]),
  ) as unknown as PushSwitchInfo
