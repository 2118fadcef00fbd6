import type { Id } from '@/contract/core.ts'
import { dayDosesText } from './amountText.ts'
import { dayDiff, dayOf } from './days.ts'
import { repeatText } from './repeatText.ts'

/** What a stage of a treatment course is listed by: a saved reminder, or a draft that carries `_localId`. */
export interface StageFields {
  id?: Id
  _localId?: string
  stageNo?: number | string
  medicineName?: string
  createTime?: string
  remindTime?: string
  remindTimeEnd?: string
  /** joined by ";", by the phone's clock */
  takeTime?: string
  dose?: number | string
  unit?: string
  executeFrequency?: number | string
  repeatFrequency?: number | string
  repeatWeekFrequency?: string
  calendarId?: string
  localhostId?: string
}

export interface TreatmentStageRow {
  id: string
  remindId: Id | null
  /** saved with the backend */
  isServer: boolean
  stageNo: number
  type: '用药期'
  medicineName: string
  createTime: string
  startDate: string
  endDate: string
  /** first and last day included */
  days: number
  timesPerDay: number
  /** "每隔一天"; empty when it is taken every day */
  repeat: string
  /** "每次1片", or each amount beside its time */
  doses: string
  calendarId: string
  localhostId: string
}

/** The day of a text with a whole date in it, as "YYYY-MM-DD"; a shorter text stays as it is, trimmed. */
export function stageDay(text: string | null | undefined): string {
  const trimmed = (text ?? '').trim()
  return trimmed.length < 10 ? trimmed : dayOf(trimmed) || trimmed.slice(0, 10)
}

export function toStageRow(stage: StageFields, index: number, today: string): TreatmentStageRow {
  const { _localId: localId = '' } = stage
  const id = stage.id || null
  const startDate = stageDay(stage.remindTime) || today
  const endDate = stageDay(stage.remindTimeEnd) || startDate
  return {
    id: localId || (id == null ? `stage_${index}` : `server_${id}`),
    remindId: id,
    isServer: !localId && id != null,
    stageNo: Number(stage.stageNo) || index + 1,
    type: '用药期',
    medicineName: stage.medicineName ?? '',
    createTime: stageDay(stage.createTime) || startDate,
    startDate,
    endDate,
    days: Math.max(dayDiff(endDate, startDate) + 1 || 1, 1),
    timesPerDay: (stage.takeTime ?? '').split(';').filter(Boolean).length || 1,
    repeat: repeatText(stage, ''),
    doses: dayDosesText(stage) || '每次--',
    calendarId: stage.calendarId ?? '',
    localhostId: stage.localhostId ?? '',
  }
}
