import type { Id } from '@/contract/core.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { doseWindowRule } from '@/domain/doseWindow.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { personOf, takerOf } from '@/domain/takerOf.ts'

/** Somebody whose medication is due on a day. */
export interface MemberGroup {
  takeUser: Id
  /** his account; empty without one */
  userId: Id
  nickName: string
  isOneself: boolean
  cards: ShownCard[]
}

/** The people behind the cards of a day, in the order of the cards, the user himself first. */
export function memberGroups(cards: readonly ShownCard[], loginUser: Id): MemberGroup[] {
  const groups = new Map<string, MemberGroup>()
  for (const card of cards) {
    const userId = isLinked(card) ? card.userId! : ''
    const key = takerOf(card, loginUser)
    const isOneself = key === 'own'
    const known = groups.get(key)
    if (known) known.cards.push(card)
    else
      groups.set(key, {
        takeUser: card.takeUser,
        userId,
        nickName: personOf(card, loginUser) || '未知',
        isOneself,
        cards: [card],
      })
  }
  return [...groups.values()].sort((a, b) => Number(b.isOneself) - Number(a.isOneself))
}

/** How far the doses of a card are taken: 0 none, and none is late yet, 1 all, 2 some, 3 none. `now`: where they are taken. */
export function takenStatus({ takeTimeList }: ShownCard, day: string, now: Date): 0 | 1 | 2 | 3 {
  const taken = takeTimeList.filter((slot) => slot.isSelect).length
  if (!taken) return takeTimeList.some(({ newTime }) => doseWindowRule(newTime, false, day, now) === 'late') ? 3 : 0
  return taken === takeTimeList.length ? 1 : 2
}
