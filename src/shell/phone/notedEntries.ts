import { isSuccess, isYes, sameId } from '@/contract/core.ts'
import { $get, $post } from '../http.ts'
import { removeMirrored } from './mirroring.ts'
import { localStore } from '../storage.ts'
import type { NotedEntries } from '../storage.ts'

/**
 * Native entries of a reminder that its record does not know yet. The application may end before it does: then nobody
 * else could ever remove them from the phone.
 */

const noted = () => localStore.readJson('notedEntries') ?? []

function write(entries: NotedEntries[]): void {
  if (entries.length) localStore.writeJson('notedEntries', entries)
  else localStore.remove('notedEntries')
}

function forget(entries: NotedEntries): void {
  const text = JSON.stringify(entries)
  write(noted().filter((other) => JSON.stringify(other) !== text))
}

/** Call the returned function once the record knows the entries, or they are gone. */
export function noteEntries(entries: NotedEntries): () => void {
  write([...noted(), entries])
  return () => forget(entries)
}

/** Finishes what an earlier run has left open: a running reminder gets its entries, those of any other one go. */
export async function settleEntries(): Promise<void> {
  const left = noted()
  const reply = left.length ? await $get('/remind/getRemindList1', {}, { skipBizToast: true }).catch(() => undefined) : undefined
  if (!isSuccess(reply)) return
  for (const entries of left) {
    const { remindId: id, field, ids } = entries
    const remind = reply.data.find((known) => sameId(known.id, id))
    const runs = remind && !isYes(remind.isPause) && !isYes(remind.isCutOff)
    if (runs && remind[field] !== ids) {
      const stored = await $post('/remind/updateRemindWay', [{ id, remindWay: remind.remindWay, [field]: ids }]).catch(() => undefined)
      // Tried again at the next start.
      if (!isSuccess(stored?.data)) continue
      removeMirrored({ [field]: remind[field] })
    }
    if (!runs) removeMirrored({ [field]: ids })
    forget(entries)
  }
}
