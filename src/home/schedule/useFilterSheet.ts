import { ref } from 'vue'
import type { SortMode } from '@/domain/cardOrder.ts'
import { readScreenChoice, saveScreenChoice } from './screenChoice.ts'
import type { DayReminders } from './useDayReminders.ts'

/** The filter sheet: what is chosen in it counts once it is confirmed. */
export function useFilterSheet(day: Pick<DayReminders, 'getScreenType'>) {
  const openIsScreen = ref(false)
  const sortMode = ref<SortMode>('4')
  /** 1: everybody; m: the (m - 1)-th name of the day */
  const screenType = ref(1)

  function changeOpen(): void {
    openIsScreen.value = !openIsScreen.value
    const choice = readScreenChoice()
    sortMode.value = choice.sortMode
    screenType.value = choice.member
  }

  function screenConfirm(): void {
    saveScreenChoice(sortMode.value, screenType.value)
    openIsScreen.value = false
    day.getScreenType()
  }

  function screenCancel(): void {
    openIsScreen.value = false
  }

  return { openIsScreen, sortMode, screenType, changeOpen, screenConfirm, screenCancel }
}
