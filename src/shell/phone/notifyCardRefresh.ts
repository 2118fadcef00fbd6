import { currentPhoneModel } from './phoneModel.ts'
import { refreshWidgetCard } from './shellCalls.ts'

/** After a change to cases or indicators: they stand on the home-screen card of this shell only. */
export function notifyCardRefresh(): void {
  if (currentPhoneModel() === 'OpenHarmony') refreshWidgetCard()
}
