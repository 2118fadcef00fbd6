import { computed, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import { allTaken, isDayComplete } from '@/domain/doseClock.ts'
import { isRegistered } from '@/shell/user/loginState.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { whileShown } from '@/shell/screen/whileShown.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { clockToast, doseToast } from '@/shell/toast/toast.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { useClockFeedback } from '../sound/useClockFeedback.ts'
import { medicinesOf } from './doseDay.ts'
import type { DoseChange, DoseDay, DoseOptions } from './doseDay.ts'
import { useCelebration } from './useCelebration.ts'
import { useClockIn } from './useClockIn.ts'
import { useDoseChange } from './useDoseChange.ts'
import { useDoseRecords } from './useDoseRecords.ts'
import { useMainButton } from './useMainButton.ts'
import { isQuiet as isHandQuiet, settle, useQuietHand } from './quietHand.ts'
import { useTakenTime } from './useTakenTime.ts'
import { useTicking } from './useTicking.ts'

export type Doses = ReturnType<typeof useDoses>

/** What a card shows and does beside its record: its host gives it all of it as one object. */
export type CardHost = Pick<
  Doses,
  | 'clocking'
  | 'isQuiet'
  | 'celebrating'
  | 'clockIn'
  | 'makesUpSingly'
  | 'addRemindFeedback'
  | 'changeTime'
  | 'choiceButton'
  | 'clockAnimateEnd'
>

/** The card whose menu was asked for; each asking is a new object. */
export interface ChosenCard {
  card: ShownCard
  /** "more": the menu behind the dots; "grid": the sheet of a long press */
  mode: 'more' | 'grid'
  /** upper edge of what was touched in the view, in px */
  place: number
}

/**
 * Everything that can be done with the doses on a screen. The screen hands in its day and gets one object, for its cards
 * and for the `DoseSheets` that it places once:
 *
 *     const doses = useDoses({ currenTime, cardsOf, changeRemind, readAgain })
 *     <IndexGrid :doses="doses" ... />
 *     <DoseSheets :doses="doses" ... />
 *
 * Every change is sent at once, whatever else is under way, and shows when it is stored.
 */
export function useDoses(day: DoseDay, options: DoseOptions = {}) {
  const {
    celebrates,
    onChange,
    onFailure,
    tell,
    count,
    makesUpSingly = false,
    detailsName,
    visitorClocks,
    onTimeChange,
  } = options
  const store = useAppStore()
  const records = useDoseRecords(day)
  const sound = useClockFeedback()
  useQuietHand()
  const isComplete = () => isDayComplete(day.cardsOf(day.currenTime.value))
  const isTicking = useTicking(records.clocking, isComplete)
  const { celebrating, celebrate, endCelebration } = useCelebration(day.currenTime)
  // Where nothing is left to tick off, no dose moves away from a hand.
  const isOver = () => !isTicking.value && !celebrating.value.length && isComplete()
  const isQuiet: Readonly<Ref<boolean>> = computed(() => isHandQuiet.value || isOver())
  watch(day.currenTime, settle, { flush: 'post' })
  const clockIns = useClockIn(day, records, { follow, count, onFailure })
  const { clockIn, clockGroup, makeupClock } = clockIns
  const { addRemindFeedback, letRest } = useMainButton(day.currenTime, records.clocking, clockIns)
  const { reclockDose } = useDoseChange({ day, records, ...clockIns })

  function follow(change: DoseChange, readAgain: () => Promise<boolean>): void {
    const { rows, isTaken, isGroup } = change
    const isFinished = celebrateLast(change)
    for (const { card } of rows) letRest(card.id)
    tellScreens('chest', 'reminders')
    onChange?.(change)
    if (isTaken) sound.celebrate()
    refreshWidgetCard()
    // The tick shows first.
    window.setTimeout(async () => {
      if (change.words) clockToast(change.words, 3000)
      const isTold = change.words || (tell && tell(change) !== false) || isFinished
      if (!isTold) doseToast(wordsFor(change), medicinesOf(change), isGroup ? undefined : 800)
      if (isTaken && !isGroup) addRecord('吃药打卡')
      if (isTaken && !(change.medicineCount! > 0)) void lookAtStock(change).catch(() => {})
      if ((await readAgain()) && isTaken && !isGroup) countVisitor()
    }, 30)
  }

  async function lookAtStock({ rows, medicineCount }: DoseChange): Promise<void> {
    const { tellUsedUp } = await import('./tellUsedUp.ts')
    const taken = rows.map(({ card, slot, amount }) => ({
      remind: card,
      amount: parseFloat(String(amount || slot.planDose)),
    }))
    await tellUsedUp(taken, medicineCount)
  }

  /** Tells whether the card celebrates its last dose. */
  function celebrateLast({ rows, day: tapped, isTaken, isGroup }: DoseChange): boolean {
    if (!isTaken) for (const { card } of rows) endCelebration(card.id)
    if (!isTaken || isGroup || !celebrates?.() || tapped !== day.currenTime.value) return false
    const card = day.cardsOf(tapped).find(({ id }) => id === rows[0]?.card.id)
    if (!card || !allTaken(card)) return false
    celebrate(card.id)
    return true
  }

  /** A visitor's records are kept nowhere but here. He is asked once he has ticked off his doses, and not on another screen. */
  let isPromptDue = false
  let isShown = true
  whileShown(
    () => (isShown = true),
    () => (isShown = false),
  )
  function promptVisitor(): void {
    if (!isPromptDue || isTicking.value || !isShown || isRegistered()) return
    isPromptDue = false
    store.setRegisterData({ isRegister: false, routePath: '', mode: 'interrupt' })
    store.setBindTouch(true)
  }
  watch(isTicking, promptVisitor)
  function countVisitor(): void {
    const count = visitorClocks?.()
    isPromptDue ||= Boolean(count) && count! % 7 === 0
    promptVisitor()
  }

  const takenTime = useTakenTime(day, records, onTimeChange)
  /** The time of an open dose takes it, and that of a taken one is corrected: a second tap means neither. */
  const changeTime: typeof takenTime.changeTime = (card, slot) =>
    clockIns.isResting(card, slot) || clockIns.wasSeenOpen(card, slot) || takenTime.changeTime(card, slot)

  const chosen = shallowRef<ChosenCard>()
  function choiceButton(card: DayCard, event: Event, mode: ChosenCard['mode']): void {
    chosen.value = { card, mode, place: (event.target as Element).getBoundingClientRect().top }
  }

  return {
    day,
    records,
    /** doses whose requests are under way */
    clocking: records.clocking,
    /** cards may move: the hand rests, or nothing is left to tick off */
    isQuiet,
    /** cards whose last dose was just taken, the latest last; each reports by `clockAnimateEnd` that it has done */
    celebrating,
    clockAnimateEnd: endCelebration,
    clockIn,
    clockGroup,
    makeupClock,
    wasSeenOpen: clockIns.wasSeenOpen,
    reclockDose,
    addRemindFeedback,
    makesUpSingly,
    detailsName,
    ...takenTime,
    changeTime,
    chosen,
    choiceButton,
    sound,
  }
}

function wordsFor({ isTaken, isGroup, isLate }: DoseChange): string {
  if (!isTaken) return '取消打卡成功'
  return isGroup && isLate ? '补卡成功' : '打卡成功'
}
