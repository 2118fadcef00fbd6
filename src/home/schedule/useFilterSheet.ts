import { ref } from 'vue'
import type { SortMode } from '@/domain/cardOrder.ts'
import { readScreenChoice, saveScreenChoice } from './screenChoice.ts'
import type { DayReminders } from './useDayReminders.ts'

/** The filter sheet: what is chosen in it counts once it is confirmed. */
export function useFilterSheet(day: Pick<DayReminders, 'getScreenType' | 'linkList' | 'memberName'>) {
  const openIsScreen = ref(false)
  const sortMode = ref<SortMode>('4')
  /** 1: everybody; m: the (m - 1)-th name of the day */
  const screenType = ref(1)

  function changeOpen(): void {
    openIsScreen.value = !openIsScreen.value
    const choice = readScreenChoice()
    sortMode.value = choice.sortMode
    const place = day.linkList.value.indexOf(day.memberName.value ?? '')
    // A member without reminders on this day stays chosen for the others.
    const elsewhere = choice.member > 1 ? day.linkList.value.length + 2 : 1
    screenType.value = place < 0 ? elsewhere : place + 2
  }

  function screenConfirm(): void {
    const name = day.linkList.value[screenType.value - 2]
    if (name || screenType.value === 1) saveScreenChoice(sortMode.value, screenType.value, name)
    else saveScreenChoice(sortMode.value, readScreenChoice().member, readScreenChoice().name)
    openIsScreen.value = false
    day.getScreenType()
  }

  function screenCancel(): void {
    openIsScreen.value = false
  }

  return { openIsScreen, sortMode, screenType, changeOpen, screenConfirm, screenCancel }
}
