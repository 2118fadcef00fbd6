import { isYes } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { hoursText } from '@/domain/lateness.ts'
import { canFollow } from '@/domain/movedTimes.ts'
import { others, personOf, takerOf } from '@/domain/takerOf.ts'

export interface TravelMember {
  /** his take users: who shares a reminder of his own is another one there. An empty one: reminders that belong to nobody */
  ids: string[]
  name: string
  count: number
  /** somebody else with an account and a phone of his own: he may well have stayed at home */
  isOnHisOwn: boolean
}

export function travelMembers(reminds: readonly Remind[], account: Id | null): TravelMember[] {
  const members: Record<string, TravelMember> = {}
  const takeUserOf: Record<string, string> = {}
  for (const remind of reminds.filter(canFollow)) {
    const id = String(remind.takeUser ?? '')
    const taker = takerOf(remind, account ?? '')
    const key = (takeUserOf[taker] ??= id)
    const name = personOf(remind, account ?? '')
    // Who shares a reminder of his own has an account, also where the record does not name it.
    const isOnHisOwn = taker !== 'own' && (isLinked(remind) || isYes(remind.isOneself) || name === others)
    const member = (members[key] ??= { ids: [], name: name || '未指定用药人', count: 0, isOnHisOwn })
    member.ids = [...new Set([...member.ids, id])]
    member.count++
  }
  return Object.values(members)
}

/** "+2.5 小时" */
export function deltaText(minutes: number): string {
  if (!minutes) return '无需平移（已在东八区）'
  return `${minutes > 0 ? '+' : '-'}${hoursText(minutes)}`
}
