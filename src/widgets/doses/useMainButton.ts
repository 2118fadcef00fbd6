import type { Ref } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import { allTaken } from '@/domain/doseClock.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { canEditRemind } from '@/domain/remindRights.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import type { Dose } from './doseDay.ts'
import { hasBegun } from './takerNow.ts'
import { rest } from './useClockIn.ts'
import type { useClockIn } from './useClockIn.ts'

/** The button of a card: it takes the dose that the card marks for it, and on a past day whatever was missed. */
export function useMainButton(
  currenTime: Readonly<Ref<string>>,
  clocking: Readonly<Ref<readonly Dose[]>>,
  { clockIn, makeupClock }: Pick<ReturnType<typeof useClockIn>, 'clockIn' | 'makeupClock'>,
) {
  const restsUntil = new Map<number, number>()
  const letRest = (remindId: number) => restsUntil.set(remindId, performance.now() + rest)

  function isResting(remindId: number): boolean {
    const rests =
      clocking.value.some((dose) => dose.remindId === remindId) || performance.now() < (restsUntil.get(remindId) ?? 0)
    if (rests) letRest(remindId)
    return rests
  }

  /**
   * Takes a dose; the request of the same name records how a reminder went. `slot`: the dose that was marked when the
   * button was tapped; none on a past day. A tap that was not meant, since the card had just moved, takes nothing, but the
   * button rests on for it.
   */
  async function addRemindFeedback(card: DayCard, slot?: TakeTimeSlot, isMeant = true): Promise<void> {
    if (allTaken(card) || isResting(card.id) || !isMeant) return
    if (!canEditRemind(card)) ToastSuccess('无权限,不可操作')
    else if (!hasBegun(card, currenTime.value)) ToastSuccess('未到服药时间')
    else if (slot) await clockIn(card, slot, undefined, 'next')
    else await makeupClock([card])
  }

  return { addRemindFeedback, letRest }
}
