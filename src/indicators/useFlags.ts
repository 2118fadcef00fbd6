import { isSuccess, sameId } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { changesSent } from '@/shell/backend/changesSent.ts'
import { $get } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { now } from '@/shell/time/now.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { accountId } from '@/shell/user/loginState.ts'

/** Years of readings are megabytes. What was measured on another phone shows after so long. */
const lasts = 2 * 60_000

/**
 * The indicators that the user tracks:
 *
 *     const flags = useFlags()
 *     onActivated(flags.read)      // flags.data stays while it is read again; undefined until it was read
 *     onActivated(flags.refresh)   // only after a change, or a while: for a screen that one comes by all the time
 */
export function useFlags() {
  const present = () => ({ at: now().getTime(), account: accountId(), changes: changesSent('qualitative', 'case') })
  let asked: ReturnType<typeof present> | undefined
  const flags = useReading(
    () => {
      asked = present()
      return readFlags()
    },
    ({ msg }) => ToastError(msg),
  )
  function isFresh(): boolean {
    if (!asked || flags.hasFailed) return false
    const { at, account, changes } = present()
    return sameId(asked.account, account) && asked.changes === changes && Math.abs(at - asked.at) < lasts
  }
  return Object.assign(flags, { refresh: async () => void (isFresh() || (await flags.read())) })
}

async function readFlags() {
  const reply = await $get('/qualitative/getFlagList')
  return isSuccess(reply) ? { ...reply, data: reply.data.filter(({ qualitative }) => qualitative) } : reply
}

/** The backend gives a new user indicators that he has never used: he has none so far. */
export const isUntouched = ({ createBy, qualitative }: Flag): boolean =>
  createBy === 'admin' && !qualitative.fieldList.some(({ fieldValList }) => fieldValList?.length)
