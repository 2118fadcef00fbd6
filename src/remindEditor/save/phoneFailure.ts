import type { Places } from '@/shell/phoneEntries/entries.ts'
import type { PermissionTip } from '../editor/usePermissionTip.ts'
import { noCalendarEntry, noCalendarPermission } from './texts.ts'
import type { Attempt } from './useSave.ts'

/** Nothing was sent, since the phone would not remind as wished: says what the user can do about it. */
export function tellPhoneFailure(
  { calendar, local }: Places,
  permission: Pick<PermissionTip, 'getPermissionTip'>,
  stop: Attempt['stop'],
): void {
  if (calendar === 'noPermission') stop(noCalendarPermission)
  else if (local === 'noPermission') permission.getPermissionTip()
  else stop(noCalendarEntry)
}
