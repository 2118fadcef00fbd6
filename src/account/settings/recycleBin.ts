import { apiAddress } from '@/shell/backend/http.ts'
import { sessionFlags } from '@/shell/state/storage.ts'
import { send } from '@/shell/backend/transport.ts'

const patience = 8000

/** Whether the backend has a recycle bin. An old one answers nothing that has a code; nobody is told of it. */
export async function probeRecycleBin(): Promise<boolean> {
  if (sessionFlags.get('recycleApiAvailable') === '1') return true
  const request = new AbortController()
  const silence = new Promise<undefined>((resolve) => window.setTimeout(resolve, patience))
  const answer = send({ method: 'GET', url: apiAddress('/recycle/list'), headers: {}, signal: request.signal }).catch(
    () => undefined,
  )
  const reply = (await Promise.race([answer, silence]))?.data as { code?: unknown } | null | undefined
  request.abort()
  if (reply?.code === undefined) return false
  sessionFlags.set('recycleApiAvailable', '1')
  return true
}
