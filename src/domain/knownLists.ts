import type { Remind } from '@/contract/remind.ts'

const lists = ['clockList', 'remindTakeTimeList', 'remindPauseRecordList', 'remindFeedbackList'] as const

/**
 * A reminder as it was just read, with the known lists in place of those that it lacks: a missing list is none that is
 * empty, and a dose that was taken must not be asked for again.
 */
export function withKnownLists(remind: Remind, knownOf: (id: number) => Remind | undefined): Remind {
  if (lists.every((name) => remind[name])) return remind
  const known = knownOf(remind.id)
  return { ...remind, ...Object.fromEntries(lists.map((name) => [name, remind[name] ?? known?.[name]])) }
}
