import { isSuccess } from '@/contract/core.ts'
import type { Reply } from '@/contract/core.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { tellRefusal } from './favorites.ts'

/** A reading whose screen keeps what `arrange` makes of the reply. */
export const useArranged = <Data, Arranged>(request: () => Promise<Reply<Data>>, arrange: (data: Data) => Arranged) =>
  useReading<Arranged>(async () => {
    const reply = await request()
    return isSuccess(reply) ? { ...reply, data: arrange(reply.data) } : reply
  }, tellRefusal)
