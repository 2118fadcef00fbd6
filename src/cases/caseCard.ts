import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'

/** Cases stand on the home-screen card of this shell only. */
export function notifyCardRefresh(): void {
  if (currentPhoneModel() === 'OpenHarmony') refreshWidgetCard()
}
