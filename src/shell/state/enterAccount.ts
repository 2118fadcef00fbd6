import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { localStore, putAside, sessionFlags, stays } from './storage.ts'
import { tellScreens } from './tellScreens.ts'

/**
 * To be called with the id of the account in use, just before that id is written anywhere:
 *
 *     enterAccount(user.id)
 *     enterAccount(user.id, { isSamePerson: true })  // a visitor who registers, or whose expired account is replaced
 *
 * When another person comes, nothing of the last one is left: drafts, filters, search words and hidden lists go, in
 * storage and in memory. `storage.ts` marks what stays, and what is put aside until its own account comes back.
 */
export function enterAccount(id: Id, { isSamePerson = false } = {}): void {
  const before = localStore.known('accountInUse') ?? localStore.known('loginUser') ?? localStore.known('noLoginId')
  localStore.set('accountInUse', String(id))
  if (sameId(before, id) || isSamePerson) return
  // Whatever this person's records name as theirs in a phone was made by another one.
  localStore.set('entriesFollowedOn', '')
  if (!before) return

  const kept = Object.fromEntries(putAside.map((key) => [key, localStore.readJson(key)]))
  localStore.writeJsonOf('putAside_', before, kept)
  const back = localStore.readJsonOf('putAside_', id) ?? {}
  localStore.removeAllBut(stays.local)
  sessionFlags.removeAllBut(stays.session)
  for (const key of putAside) if (back[key] !== undefined) localStore.writeJson(key, back[key] as never)
  localStore.removeOf('putAside_', id)

  tellScreens('reminders', 'chest', 'cases', 'knowledge')
  for (const forget of memories) forget()
}

const memories = new Set<() => void>()

/** For what a module keeps in memory of a person: `forget` runs when another one comes. */
export const onOtherPerson = (forget: () => void): void => void memories.add(forget)
