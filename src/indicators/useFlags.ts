import { isSuccess } from '@/contract/core.ts'
import type { Flag } from '@/contract/qualitative.ts'
import { $get } from '@/shell/backend/http.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { useReading } from '@/shell/backend/useReading.ts'

/**
 * The indicators that the user tracks:
 *
 *     const flags = useFlags()
 *     onActivated(flags.read)      // flags.data stays while it is read again; undefined until it was read
 */
export const useFlags = () => useReading(readFlags, ({ msg }) => ToastError(msg))

async function readFlags() {
  const reply = await $get('/qualitative/getFlagList')
  return isSuccess(reply) ? { ...reply, data: reply.data.filter(({ qualitative }) => qualitative) } : reply
}

/** The backend gives a new user indicators that he has never used: he has none so far. */
export const isUntouched = ({ createBy, qualitative }: Flag): boolean =>
  createBy === 'admin' && !qualitative.fieldList.some(({ fieldValList }) => fieldValList?.length)
