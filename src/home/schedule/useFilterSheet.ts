/*
 * Keeps a draft of the filter choices apart from the stored ones. Each toggle of the sheet refills
 * the draft from storage, so cancelling needs only to close it: what was changed is overwritten at
 * the next opening. Confirming writes the draft, closes the sheet, and only then calls
 * getScreenType and settle. The one-time question about the view saves along the same path.
 */
import { ref } from 'vue'
import type { SortMode } from '@/domain/cardOrder.ts'
import { localStore } from '@/shell/state/storage.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { settle } from '@/widgets/doses/quietHand.ts'
import { readScreenChoice, saveScreenChoice, viewTexts } from './screenChoice.ts'
import type { ViewChoice } from './screenChoice.ts'
import type { DayReminders } from './useDayReminders.ts'

/** The filter sheet: what is chosen in it counts once it is confirmed. */
export function useFilterSheet(day: Pick<DayReminders, 'getScreenType' | 'linkList' | 'memberName'>) {
  const openIsScreen = ref(false)
  const isView = ref<ViewChoice>('1')
  const sortMode = ref<SortMode>('4')
  /** 1: everybody; m: the (m - 1)-th name of the day */
  const screenType = ref(1)

  function readChoice(): void {
    const choice = readScreenChoice()
    isView.value = `${choice.isView}`
    sortMode.value = choice.sortMode
    // With two names on the day, the second has place 1 and becomes 3. A stored member who is
    // absent becomes 4, one past the last name, so no name is found for him on saving.
    const place = day.linkList.value.indexOf(day.memberName.value ?? '')
    // A member without reminders on this day stays chosen for the others.
    const elsewhere = choice.member > 1 ? day.linkList.value.length + 2 : 1
    screenType.value = place < 0 ? elsewhere : place + 2
  }

  function changeOpen(): void {
    openIsScreen.value = !openIsScreen.value
    readChoice()
  }

  function screenConfirm(): void {
    // Compare before keepChoice runs: afterwards the stored view equals the draft and no change
    // would be counted.
    if (isView.value !== `${readScreenChoice().isView}`) addRecord(viewTexts[isView.value])
    keepChoice()
  }

  function keepChoice(): void {
    const before = readScreenChoice()
    const chosen = day.linkList.value[screenType.value - 2]
    // Everybody (1) has no name but is a valid choice. A number beyond the names keeps the stored
    // member and name together.
    const isKnown = chosen || screenType.value === 1
    const { member, name } = isKnown ? { member: screenType.value, name: chosen } : before
    saveScreenChoice({ sortMode: sortMode.value, member, name, view: isView.value })
    openIsScreen.value = false
    day.getScreenType()
    settle()
  }

  function screenCancel(): void {
    openIsScreen.value = false
  }

  /** Somebody who is new is asked once which view he likes. */
  const isViewSelectDailog = ref(false)
  const offerView = () => (isViewSelectDailog.value = !localStore.get('isViewSelect'))

  function keepView(): void {
    isViewSelectDailog.value = false
    localStore.set('isViewSelect', 'true')
  }

  function handleConfirmView(view: ViewChoice): void {
    keepView()
    // Fills in the stored sort mode and member first, so that saving changes the view alone; it
    // has to precede the next line, which it would undo.
    readChoice()
    isView.value = view
    addRecord('筛选视图')
    keepChoice()
  }

  return {
    openIsScreen,
    isView,
    sortMode,
    screenType,
    changeOpen,
    screenConfirm,
    screenCancel,
    isViewSelectDailog,
    offerView,
    keepView,
    handleConfirmView,
  }
}
