import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { dayNumber } from '@/domain/days.ts'
import { escapeHtml } from '@/domain/text.ts'
import { $post } from '@/shell/http.ts'
import { mirrorCalendar, mirrorLocalReminders, removeMirrored } from '@/shell/phone/mirroring.ts'
import type { Mirrored } from '@/shell/phone/mirroring.ts'
import { $modalOverlay } from '@/shell/modalOverlay.ts'
import { noteEntries } from '@/shell/phone/notedEntries.ts'
import { splitIds } from '@/shell/phone/reminderPayloadBuilder.ts'
import { remindCalendarData, remindLocalData } from '@/shell/phone/remindPayloads.ts'
import { today } from '@/shell/now.ts'
import { ToastError, ToastSuccess } from '@/shell/toast.ts'
import type { DoseRecords } from './useDoseRecords.ts'

/** "1" alarm, "2" calendar, "3" app. Old records name no way and have calendar entries all the same. */
export function remindWaysOf({ remindWay, calendarId }: Pick<Remind, 'remindWay' | 'calendarId'>): string[] {
  const ways = (remindWay ?? '').split(',').filter((way) => way && way !== '0')
  return ways.length || !calendarId ? ways : ['2']
}

/** One of the two places in the phone that hold entries of a reminder. */
interface Place {
  name: string
  /** of the record: the native ids of its entries */
  field: 'calendarId' | 'localhostId'
  isWanted: (remind: Remind) => boolean
  mirror: (remind: Remind) => Promise<Mirrored>
  tellDenied: () => void
}

const places: Place[] = [
  {
    name: '日历提醒',
    field: 'calendarId',
    isWanted: (remind) => remindWaysOf(remind).includes('2'),
    mirror: (remind) => mirrorCalendar(remindCalendarData(remind)),
    tellDenied: () => ToastSuccess('暂无日历权限，请前往设置开启权限！'),
  },
  {
    name: '本地提醒',
    field: 'localhostId',
    isWanted: (remind) => remindWaysOf(remind).includes('3') && Boolean(remind.localhostId) && !isYes(remind.isSmart),
    mirror: (remind) => mirrorLocalReminders(remindLocalData(remind)),
    tellDenied: () => ToastError('暂无通知权限，请前往设置开启权限！'),
  },
]

/** Questions about several reminders come one after the other: each is about a phone that stays silent. */
let latestQuestion: Promise<unknown> = Promise.resolve()
function wantsAnotherTry({ medicineName }: Remind, missing: Place[]): Promise<boolean> {
  const names = missing.map(({ name }) => name).join('和')
  const limit = names.includes('本地提醒') ? '<br>手机最多保存30条本地提醒（iOS为60条），满了请先删除不用的提醒。' : ''
  const message = `「${escapeHtml(medicineName)}」的提醒已恢复，但手机没有建立好${names}，<b>到点可能不会响</b>。${limit}`
  const ask = () => $modalOverlay.confirm({ message, confirmButtonText: '重试', cancelButtonText: '知道了' })
  const answer = latestQuestion.then(ask).then(() => true, () => false)
  latestQuestion = answer
  return answer
}

/** Keeps what the phone itself holds of a reminder in step: its calendar entries and local reminders. */
export function useDeviceMirror(records: DoseRecords) {
  /** the last change of a reminder's entries: one follows the other, however long the phone takes */
  const latest = new Map<number, Promise<void>>()

  function inTurn(remind: Remind, run: (present: Remind) => void | Promise<void>): void {
    const turn = (latest.get(remind.id) ?? Promise.resolve()).then(() => run(records.findRemind(remind.id) ?? remind))
    latest.set(remind.id, turn.catch(() => {}))
  }

  /**
   * Creates entries in the place of older ones, which go once the record knows the new ones. False when the phone will
   * stay silent although the reminder runs.
   */
  async function create({ field, mirror, tellDenied }: Place, remind: Remind): Promise<boolean> {
    const { id, remindWay, [field]: old = '' } = remind
    let made = await mirror(remind)
    if (made.outcome === 'error' && !made.isUnanswered && old) {
      // A phone holds only so many entries: there may be no room for both.
      removeMirrored({ [field]: old })
      made = await mirror(remind)
    }
    if (made.outcome === 'noPermission') tellDenied()
    if (made.outcome !== 'created') return made.outcome !== 'error'

    const { ids } = made
    const settle = noteEntries({ remindId: id, field, ids })
    const sent = await records.send(
      [id],
      () => $post('/remind/updateRemindWay', [{ id, remindWay, [field]: ids }]),
      (known) => known[field] === ids,
    )
    // Nobody would ever remove entries that no record knows.
    if (!sent.isDone) removeMirrored({ [field]: ids })
    settle()
    if (!sent.isDone) return false
    records.change(id, (known) => ({ ...known, [field]: ids }))
    const kept = new Set(splitIds(ids))
    removeMirrored({ [field]: splitIds(old).filter((each) => !kept.has(each)).join() })
    return true
  }

  async function createUntilDone(remind: Remind): Promise<void> {
    // The phone would go on reminding of what is over.
    if (dayNumber(remind.remindTimeEnd) < dayNumber(today.value)) return
    let missing = places.filter(({ isWanted }) => isWanted(remind))
    do {
      const present = records.findRemind(remind.id) ?? remind
      const areMade = await Promise.all(missing.map((place) => create(place, present)))
      missing = missing.filter((_, index) => !areMade[index])
    } while (missing.length && (await wantsAnotherTry(remind, missing)))
  }

  /** Both run on by themselves: the answers of the phone can take a while. */
  const createMirror = (remind: Remind) => inTurn(remind, createUntilDone)
  const removeMirror = (remind: Remind) => inTurn(remind, removeMirrored)

  return { createMirror, removeMirror }
}
