import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { readActivity } from '@/domain/activityLines.ts'
import { secondNumber } from '@/domain/days.ts'
import type { NamedPerson } from '@/domain/personName.ts'
import type { Activity, Shared } from './shared.ts'

/** Somebody who did something: a member, one of the user's own people, or an account that was looked up. */
export interface Actor extends NamedPerson {
  /** his account */
  userId?: Id
  userAvatar?: string
  userSculpture?: string
}

/** One line of the log. */
export interface ActivityRow {
  actor: Actor | undefined
  text: string
  createTime: string
}

const find = (people: readonly Actor[], account: Id) => people.find(({ userId }) => sameId(userId, account))

/** People who can't be told from the lists, with the account number by which each can be looked up. */
export function strangers(activities: readonly Activity[], people: readonly Actor[]): [account: Id, number: string][] {
  const numbers = new Map<string, string>()
  for (const { operatorName, operatorType } of activities) {
    const { userNumerId } = readActivity(operatorType)
    if (userNumerId && !find(people, operatorName) && !numbers.has(String(operatorName)))
      numbers.set(String(operatorName), userNumerId)
  }
  return [...numbers]
}

/** The log as it is shown, newest first. An entry for several medicines has a line for each. */
export function activityRows(
  activities: readonly Activity[],
  people: readonly Actor[],
  linesOf: Shared['linesOf'],
): ActivityRow[] {
  return [...activities]
    .sort((a, b) => secondNumber(b.createTime) - secondNumber(a.createTime))
    .flatMap(({ operatorName, operatorType, createTime }) => {
      const entry = readActivity(operatorType)
      const actor = find(people, operatorName)
      const name = actor ? actor.nickName || actor.userNickName || actor.userName || '' : (entry.pushBy ?? '')
      const lines = linesOf(entry)
      // A newer version may write what this one has no words for.
      return lines.length
        ? lines.map((line) => ({ actor, text: `${name} ${line}`, createTime }))
        : [{ actor, text: '', createTime }]
    })
}
