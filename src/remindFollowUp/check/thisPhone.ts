/*
 * Gathers the shell, account and day for the reminder rules, read anew at each call.
 */
import type { ThisPhone } from '@/domain/remindPhone.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { sureToday } from '@/shell/time/serverClock.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'

export const thisPhone = (): ThisPhone => ({ shell: currentPhoneModel(), account: accountId(), today: sureToday() })
