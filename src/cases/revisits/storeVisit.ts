import type { Consultation } from '@/contract/consultation.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { isUnanswered } from '@/shell/backend/createOnce.ts'
import { $read, BizError } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { removeEntries, replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import type { IdsToStore, Places, Saved } from '@/shell/phoneEntries/entries.ts'
import { knowById } from '@/shell/phoneEntries/entryNotes.ts'
import { isInOtherPhone, revisitEntries, revisitHolder } from '@/shell/phoneEntries/wantedEntries.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { consultationApi } from '@/widgets/revisit/consultationApi.ts'

/** Stores and deletes re-visits together with what the phone's calendar holds of them. */

/** What an editor writes. */
export type VisitRecord = Pick<
  Consultation,
  'caseId' | 'content' | 'hospitalName' | 'consultationTime' | 'remindWay' | 'remindTime' | 'remark'
>

/** "notSaved": the calendar did not take it. A refusal and a lost answer have been told to the user. */
export interface StoredVisit {
  saved: Saved | 'notSaved'
  calendar?: Places['calendar']
}

/** Changes the re-visit that is `stored`; without one it adds another. */
export async function storeVisit(record: VisitRecord, stored?: Consultation): Promise<StoredVisit> {
  if (stored) knowById(revisitHolder(stored))
  const { saved, places } = await replaceEntries([revisitEntries({ ...stored, ...record })], {
    // A browser has no calendar: the appointment itself counts.
    isEnough: ({ calendar = 'made' }) => calendar === 'made' || calendar === 'noShell',
    save: ([ids = {}]) => (stored ? update({ ...record, id: stored.id }, ids) : add(record, ids)),
  })
  if (saved === 'stored') {
    tellScreens('cases')
    if (!stored) logCase(record.caseId, 'visitAdded', { text: record.content })
    if (stored && isInOtherPhone(revisitHolder(stored))) await tellOtherPhone('请让对方打开应用，日历会随之更新。')
  }
  return { saved, calendar: places[0]?.calendar }
}

async function add(record: VisitRecord, { calendarId = '', localhostId = '' }: IdsToStore): Promise<Saved> {
  const visit = { ...record, calendarId, localhostId }
  try {
    const made = await consultationApi.addConsultation(visit)
    // An earlier try, whose answer was lost, has stored it with the entry of that time.
    const isOlder = made?.id && made.calendarId !== undefined && (made.calendarId || '') !== calendarId
    return isOlder
      ? await savedBy(consultationApi.updateConsultation({ id: made.id, calendarId, localhostId }))
      : 'stored'
  } catch (error) {
    if (isUnanswered('/consultation/addConsultation', visit)) return 'unknown'
    tellRefusal(error)
    return 'refused'
  }
}

async function update(record: VisitRecord & { id: number }, ids: IdsToStore): Promise<Saved> {
  const request = consultationApi.updateConsultation({ ...record, ...ids })
  const saved = await savedBy(request, (refusal) => ToastError(refusal || '修改失败'))
  if (saved === 'unknown') ToastError('网络中断，还不知道是否已经修改。请稍后再试。', 3000)
  return saved
}

/** The backend's words, which nobody has shown yet. Other failures have been told centrally. */
export const refusalOf = (error: unknown): string | undefined =>
  error instanceof BizError && String(error.bizCode) === '401' ? error.message : undefined

export function tellRefusal(error: unknown): void {
  const refusal = refusalOf(error)
  if (refusal) ToastError(refusal)
}

const tellOtherPhone = (follow: string) =>
  $modalOverlay.alert(`这次复诊的日历提醒在创建者的手机里，<b>目前仍是原来的样子</b>。${follow}`)

/** True once it is deleted, here and in the calendar; else the user knows why not. */
export async function deleteVisit(visit: Consultation): Promise<boolean> {
  const isGone = async () => {
    const left = await $read('/consultation/getAllConsultationList', { caseId: visit.caseId })
    return left?.every(({ id }) => id !== visit.id) ?? false
  }
  if (!(await isCarriedOut(consultationApi.deleteConsultation(visit), isGone))) return false
  tellScreens('cases')
  logCase(visit.caseId, 'visitDeleted', { text: visit.content })
  void removeEntries([revisitHolder(visit)]).catch(() => {})
  if (isInOtherPhone(revisitHolder(visit)))
    void tellOtherPhone('请让对方在日历里删除；不删的话，对方之后两天打开应用时也会自动移除。')
  return true
}
