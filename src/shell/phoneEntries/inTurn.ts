import type { Holder } from '@/domain/heldEntries.ts'

const latest = new Map<string, Promise<unknown>>()
let running = 0

/** Somebody is changing entries: what is held now says little. */
export const isInTurn = (): boolean => running > 0

/** Changes of a record's entries follow one another, however long phone and backend take. */
export function inTurn<Result>(holders: Pick<Holder, 'kind' | 'id'>[], run: () => Promise<Result>): Promise<Result> {
  const names = holders.flatMap(({ kind, id }) => (id === undefined ? [] : [`${kind}${id}`]))
  running++
  const turn = Promise.all(names.map((name) => latest.get(name)))
    .then(run)
    .finally(() => running--)
  const done = turn.catch(() => {})
  for (const name of names) latest.set(name, done)
  return turn
}
