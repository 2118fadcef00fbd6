import type { Places } from '@/shell/phoneEntries/entries.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { PermissionTip } from '../editor/usePermissionTip.ts'
import { noCalendarEntry } from './texts.ts'
import type { Attempt } from './useSave.ts'

/** Nothing was sent, since the phone would not remind as wished: says what the user can do about it. */
export function tellPhoneFailure(
  { calendar, local }: Places,
  permission: Pick<PermissionTip, 'getPermissionTip'>,
  stop: Attempt['stop'],
): void {
  if (calendar === 'noPermission') ToastError('暂无日历权限，请前往设置开启权限！')
  else if (local === 'noPermission') permission.getPermissionTip()
  else stop(noCalendarEntry)
}
