import { isSuccess, isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $post } from '@/shell/http.ts'
import { mirrorCalendar, mirrorLocalReminders, removeMirrored } from '@/shell/mirroring.ts'
import type { Mirrored } from '@/shell/mirroring.ts'
import { $modalOverlay } from '@/shell/modalOverlay.ts'
import { splitIds } from '@/shell/reminderPayloadBuilder.ts'
import { remindCalendarData, remindLocalData } from '@/shell/remindPayloads.ts'
import { ToastError, ToastSuccess } from '@/shell/toast.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'
import type { DoseRecords } from './useDoseRecords.ts'

type NativeIds = Pick<Remind, 'calendarId' | 'localhostId'>

/** "1" alarm, "2" calendar, "3" app. Old records name no way and have calendar entries all the same. */
export function remindWaysOf({ remindWay, calendarId }: Pick<Remind, 'remindWay' | 'calendarId'>): string[] {
  const ways = (remindWay ?? '').split(',').filter((way) => way && way !== '0')
  return ways.length || !calendarId ? ways : ['2']
}

/**
 * Creates entries in the place of older ones, which go afterwards. A phone holds only so many: when there is no room for
 * both, the older ones go first.
 */
async function replace(create: () => Promise<Mirrored>, field: keyof NativeIds, old = ''): Promise<Mirrored> {
  const made = await create()
  if (made.outcome === 'error' && old) {
    removeMirrored({ [field]: old })
    return create()
  }
  const kept = new Set(splitIds(made.ids))
  if (made.outcome === 'created') removeMirrored({ [field]: splitIds(old).filter((id) => !kept.has(id)).join() })
  return made
}

/** Keeps what the phone itself holds of a reminder in step: its calendar entries and local reminders. */
export function useDeviceMirror(day: DayReminders, records: DoseRecords) {
  /** what is being created, by reminder */
  const underWay = new Map<number, Promise<void>>()

  /** False when the phone will stay silent although the reminder runs. */
  async function create(remind: Remind): Promise<boolean> {
    const ways = remindWaysOf(remind)
    const isLocal = ways.includes('3') && remind.localhostId && !isYes(remind.isSmart)
    const [calendar, local] = await Promise.all([
      ways.includes('2') ? replace(() => mirrorCalendar(remindCalendarData(remind)), 'calendarId', remind.calendarId) : undefined,
      isLocal ? replace(() => mirrorLocalReminders(remindLocalData(remind)), 'localhostId', remind.localhostId) : undefined,
    ])
    if (calendar?.outcome === 'noPermission') ToastSuccess('暂无日历权限，请前往设置开启权限！')
    if (local?.outcome === 'noPermission') ToastError('暂无通知权限，请前往设置开启权限！')

    const ids: NativeIds = {
      ...(calendar?.outcome === 'created' && { calendarId: calendar.ids }),
      ...(local?.outcome === 'created' && { localhostId: local.ids }),
    }
    if (Object.keys(ids).length) {
      const { id, remindWay } = remind
      const response = await $post('/remind/updateRemindWay', [{ id, remindWay, ...ids }]).catch(() => undefined)
      if (!isSuccess(response?.data)) {
        // Nobody would ever remove entries that no record knows.
        removeMirrored(ids)
        return false
      }
      records.change(id, (known) => ({ ...known, ...ids }))
    }
    return calendar?.outcome !== 'error' && local?.outcome !== 'error'
  }

  async function createUntilDone(remind: Remind): Promise<void> {
    while (!(await create(remind))) {
      const message = `「${escapeHtml(remind.medicineName)}」已恢复，但没有写入手机的日历或提醒，到时手机不会响。`
      const isAgain = $modalOverlay.confirm({ message, confirmButtonText: '重试', cancelButtonText: '知道了' })
      if (!(await isAgain.catch(() => false))) return
    }
  }

  /** Runs on by itself: the answers of the phone can take a while. */
  function createMirror(remind: Remind): void {
    underWay.set(remind.id, createUntilDone(remind).finally(() => underWay.delete(remind.id)))
  }

  async function removeMirror(remind: Remind): Promise<void> {
    await underWay.get(remind.id)
    removeMirrored(day.findRemind(remind.id) ?? remind)
  }

  return { createMirror, removeMirror }
}
