import type { Remind } from '@/contract/remind.ts'
import { takerClock } from '@/domain/takerClock.ts'
import { now } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'

/** What the clock says where the doses of a day are taken, at the present moment or another one. */
export const takerNow = (remind: Remind, day: string, moment = now()): Date =>
  takerClock(remind, day, moment, accountId() ?? '', tzAdapterState.getState())
