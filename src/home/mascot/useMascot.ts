import { reactive, watch } from 'vue'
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
  day: Pick<DayReminders, 'currenTime' | 'today' | 'cardsOf'>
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
  // What was said of yesterday's doses must not stand over today's.
  watch(hooks.day.today, () => (state.text = ''))

  let talk: Promise<Talk> | undefined
  function withTalk(run: (talk: Talk) => unknown): void {
    talk ??= import('./talk.ts').then(({ createTalk }) => createTalk(state, hooks))
    talk.then(run).catch(() => (talk = undefined))
  }

  return {
    state,
    /** the screen is shown for the first time, or something has changed */
    getCurrentUserInfo: () => withTalk((talk) => talk.getCurrentUserInfo()),
    /** doses were taken, or taken back */
    follow: (change: DoseChange) => withTalk((talk) => (change.isTaken ? talk.praise(change) : talk.takePraiseBack())),
    /** a tap: on the larger one, or on the header */
    toggleMascot: (isLarge: boolean) => withTalk((talk) => talk.toggleMascot(isLarge)),
    /** a movement has ended */
    handleComplete: () => withTalk((talk) => talk.handleComplete()),
    /** a greeting has ended, that of the larger one too */
    onHandleComplete: () => withTalk((talk) => talk.onHandleComplete()),
  }
}
