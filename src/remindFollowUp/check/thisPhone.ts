import type { ThisPhone } from '@/domain/remindPhone.ts'
import { accountId } from '@/shell/loginState.ts'
import { today } from '@/shell/now.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'

export const thisPhone = (): ThisPhone => ({ shell: currentPhoneModel(), account: accountId(), today: today.value })
