import { watch } from 'vue'
import type { DayCard } from '@/domain/daySchedule.ts'
import type { TakeTimeSlot } from '@/domain/doseSlots.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import type { DoseDay } from './doseDay.ts'
import { isQuiet } from './quietHand.ts'

/**
 * Doses that have turned to taken while a hand was on its way, though nobody has ticked them off here. Who comes down on one
 * has seen it open: he must not take back what somebody else has recorded. `isOwn`: the dose was tapped here just now.
 */
export function useTakenElsewhere(day: DoseDay, isOwn: (card: DayCard, slot: TakeTimeSlot) => boolean) {
  const turned = new Set<string>()
  const nameOf = ({ id }: DayCard, { storedTime }: TakeTimeSlot) => `${day.currenTime.value} ${id} ${storedTime}`

  const openDoses = () =>
    new Set(
      day
        .cardsOf(day.currenTime.value)
        .flatMap((card) => card.takeTimeList.filter((slot) => !slot.isSelect).map((slot) => nameOf(card, slot))),
    )
  watch(openDoses, (open, openBefore) => {
    for (const card of day.cardsOf(day.currenTime.value))
      for (const slot of card.takeTimeList) {
        const name = nameOf(card, slot)
        if (open.has(name)) turned.delete(name)
        else if (openBefore.has(name) && !isQuiet.value && !isOwn(card, slot)) turned.add(name)
      }
  })
  watch(isQuiet, () => turned.clear())

  /** Whether a tap on a taken dose was meant to take it: its user is told that this is done. The next one means what it does. */
  function wasSeenOpen(card: DayCard, slot: TakeTimeSlot): boolean {
    const wasOpen = turned.delete(nameOf(card, slot))
    if (wasOpen) ToastSuccess('之前已经打过卡了')
    return wasOpen
  }
  return { wasSeenOpen }
}
