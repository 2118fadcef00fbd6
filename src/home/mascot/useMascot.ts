import { reactive, watch } from 'vue'
import { allTaken } from '@/domain/doseClock.ts'
import type { DoseChange } from '@/widgets/doses/doseDay.ts'
import type { Movement } from '@/widgets/mascot/movements.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'
import type { Talk } from './talk.ts'

export interface MascotState {
  /** undefined until it has something to say: then it stands still */
  movement?: Movement
  /** its current line; empty: it introduces itself */
  text: string
  /** its lines were read: before that the header shows none */
  isLoadingText: boolean
  /** the larger one, on a day without cards, greets */
  isGreet: boolean
  /** the account was made today */
  isFirstDownLoad: boolean
}

export interface MascotHooks {
  day: Pick<DayReminders, 'currenTime' | 'today' | 'remindList' | 'cardsOf'>
  /** the user has been greeted */
  onGreeted: () => void
  /** on the first showing of a day: the view of the cards is counted */
  onFirstShowing: () => void
}

export type Mascot = ReturnType<typeof useMascot>

/**
 * The mascot of the home screen, in the header and on a day without cards. What it says is fetched once the first cards
 * show: nothing waits for it, and nobody is told when it fails.
 */
export function useMascot(hooks: MascotHooks) {
  const state = reactive<MascotState>({ text: '', isLoadingText: false, isGreet: false, isFirstDownLoad: false })
  let talk: Promise<Talk> | undefined
  function withTalk(run: (talk: Talk) => unknown): void {
    talk ??= import('./talk.ts').then(({ createTalk }) => createTalk(state, hooks))
    talk.then(run).catch(() => (talk = undefined))
  }

  /** What was said of doses no longer holds. */
  function endPraise(): void {
    if (state.movement === 'taken' || state.movement === 'done') withTalk((talk) => talk.sayDaily())
  }
  // On a new day, or among the doses of other people, some are open again.
  const { today, remindList } = hooks.day
  watch([today, () => remindList.value.every(allTaken)], ([day, isDone], [before]) => {
    if (day !== before || !isDone) endPraise()
  })

  return {
    state,
    /** the screen is shown for the first time, or something has changed */
    getCurrentUserInfo: () => withTalk((talk) => talk.getCurrentUserInfo()),
    /** doses were taken, or taken back */
    follow: (change: DoseChange) => (change.isTaken ? withTalk((talk) => talk.praise(change)) : endPraise()),
    /** a tap: on the larger one, or on the header */
    toggleMascot: (isLarge: boolean) => withTalk((talk) => talk.toggleMascot(isLarge)),
    /** a movement has ended */
    handleComplete: () => withTalk((talk) => talk.handleComplete()),
    /** a greeting has ended, that of the larger one too */
    onHandleComplete: () => withTalk((talk) => talk.onHandleComplete()),
  }
}
