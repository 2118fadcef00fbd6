import { ref } from 'vue'
import { allTaken } from '@/domain/doseClock.ts'
import { localStore } from '@/shell/state/storage.ts'
import type { DoseChange, DoseDay } from '@/widgets/doses/doseDay.ts'

/** The pop-up after the last dose of a day, for users who have switched it on. */
export function useClockPopup({ currenTime, cardsOf }: Pick<DoseDay, 'currenTime' | 'cardsOf'>) {
  const clockVisible = ref(false)
  /** the reminder of that dose; none when several were taken as one */
  const reminderId = ref<number>()

  /** Opens it where that is due, and tells whether it did. */
  function celebrateDay({ rows, day, isTaken, isGroup }: DoseChange): boolean {
    if (!isTaken || day !== currenTime.value || localStore.get('isClockStatus') !== 'true') return false
    if (!cardsOf(day).every((card) => allTaken(card) || (!isGroup && card.isPauseToday === '1'))) return false
    reminderId.value = isGroup ? undefined : rows[0]?.card.id
    clockVisible.value = true
    return true
  }

  return { clockVisible, reminderId, celebrateDay }
}
