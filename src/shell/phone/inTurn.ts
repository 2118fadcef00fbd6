import type { Holder } from './wantedEntries.ts'

const latest = new Map<string, Promise<unknown>>()

/** Changes of a record's entries follow one another, however long phone and backend take. */
export function inTurn<Result>(holders: Pick<Holder, 'kind' | 'id'>[], run: () => Promise<Result>): Promise<Result> {
  const names = holders.flatMap(({ kind, id }) => (id === undefined ? [] : [`${kind}${id}`]))
  const turn = Promise.all(names.map((name) => latest.get(name))).then(run)
  const done = turn.catch(() => {})
  for (const name of names) latest.set(name, done)
  return turn
}
