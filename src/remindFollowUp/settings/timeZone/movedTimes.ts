import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { canEditRemind } from '@/domain/remindPhone.ts'
import { shiftBy, userInScope } from '@/domain/tzAdapter.ts'
import type { TzAdapter } from '@/domain/tzAdapter.ts'

/** Which reminders follow the traveller, and how far they have come. */

export interface TravelMember {
  /** empty: reminders that belong to nobody */
  id: string
  name: string
  count: number
}

const canFollow = (remind: Remind) => !isYes(remind.isCutOff) && canEditRemind(remind)

export function travelMembers(reminds: readonly Remind[]): TravelMember[] {
  const members: Record<string, TravelMember> = {}
  for (const { takeUser, nickName } of reminds.filter(canFollow)) {
    const id = String(takeUser ?? '')
    members[id] ??= { id, name: nickName || '未指定用药人', count: 0 }
    members[id].count++
  }
  return Object.values(members)
}

/** The times as the user has set them: what was moved is known by its snapshot. */
export const originalTimes = (state: TzAdapter, { id, takeTime }: Remind): string => state.snapshot?.[id] ?? takeTime

/** The times that a reminder is to have: moved ones while the adapter is on, else its own again. */
export function targetTimes(state: TzAdapter, remind: Remind): string {
  const original = originalTimes(state, remind)
  return state.isRestoring ? original : shiftBy(original, state.deltaMin ?? 0)
}

/** Those that don't have them yet. One that was ended abroad gets its own times back as well: it may be restarted. */
export function outOfStep(state: TzAdapter, reminds: readonly Remind[]): Remind[] {
  const isMeant = (remind: Remind) =>
    state.isRestoring
      ? canEditRemind(remind) && state.snapshot?.[remind.id] !== undefined
      : canFollow(remind) && userInScope(state, remind.takeUser)
  return reminds.filter((remind) => isMeant(remind) && targetTimes(state, remind) !== remind.takeTime)
}

/** "+2.5 小时" */
export function deltaText(minutes: number): string {
  if (!minutes) return '无需平移（已在东八区）'
  return `${minutes > 0 ? '+' : '-'}${Math.round(Math.abs(minutes) / 6) / 10} 小时`
}
