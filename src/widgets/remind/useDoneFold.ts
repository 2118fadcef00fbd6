import { computed, ref, shallowRef, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { isDayComplete } from '@/domain/doseClock.ts'
import type { CardHost } from '../doses/useDoses.ts'
import { isDayDone } from './cardText.ts'

interface Shown {
  remindList: readonly ShownCard[]
  /** `celebrating`: cards whose last dose was just taken, the latest last */
  doses: Pick<CardHost, 'celebrating' | 'isQuiet'>
  currenTime: string
  /** a finished card is moving to its place */
  sinkOn?: boolean
  /** a reward stands in the place of a day that is all done */
  plantHold?: boolean
}

/**
 * The cards that are done for the day, folded away below the others. A card whose last dose was just taken stays until
 * it has celebrated. A day on which nothing is left to do from the start shows all its cards:
 * where everything is paused, nothing else would bring its user to go on with it.
 */
export function useDoneFold(shown: Readonly<Shown>) {
  const doneOpen = ref(false)
  /** The day became complete while the fold was closed: it stays, and the card completed last with it. */
  const keepFolded = ref(false)
  const stayVisibleId = ref<number>()

  const celebrating = () => shown.doses.celebrating.value
  const celebrates = ({ id }: ShownCard) => celebrating().includes(id)

  /** What somebody else finishes while this hand is at work stays too: another medicine's button would come under it. */
  const openBefore = shallowRef<readonly number[]>([])
  watch(
    () => [shown.doses.isQuiet.value, shown.currenTime] as const,
    ([isQuiet, day], [, dayBefore]) => {
      const isAtWork = !isQuiet && day === dayBefore
      openBefore.value = isAtWork ? shown.remindList.filter((card) => !isDayDone(card)).map(({ id }) => id) : []
    },
    { flush: 'sync' },
  )
  const isHeld = (card: ShownCard) => celebrates(card) || openBefore.value.includes(card.id)

  const done = computed(() => shown.remindList.filter(isDayDone))
  const foldHasPause = computed(() => done.value.some((card) => card.isPauseToday === '1'))
  /** Nothing in the list is left for the day. */
  const allClocked = computed(() => isDayComplete(shown.remindList))
  const showDoneFold = computed(() => done.value.length > 0 && !allClocked.value)
  const hasFold = computed(() => showDoneFold.value || (keepFolded.value && !shown.plantHold))

  watch(
    () => [shown.currenTime, allClocked.value, showDoneFold.value] as const,
    ([day, isComplete], [dayBefore, , hadFold]) => {
      const isOtherDay = day !== dayBefore
      if (!isComplete || isOtherDay) keepFolded.value = false
      else if (hadFold && !doneOpen.value) {
        stayVisibleId.value = celebrating().at(-1)
        keepFolded.value = stayVisibleId.value !== undefined
      }
    },
  )

  function isCardShown(card: ShownCard): boolean {
    if (!isDayDone(card) || isHeld(card)) return true
    if (keepFolded.value) return card.id === stayVisibleId.value || (doneOpen.value && !shown.plantHold)
    return !showDoneFold.value || doneOpen.value
  }

  /** The done card above which the open fold can be closed. It does not change while a card is moving there. */
  const shownFoldId = ref<number>()
  const firstDoneId = computed(() => done.value.find((card) => isCardShown(card) && !isHeld(card))?.id)
  watch(
    () => [firstDoneId.value, shown.sinkOn],
    () => {
      if (!shown.sinkOn) shownFoldId.value = firstDoneId.value
    },
    { immediate: true },
  )

  return {
    doneOpen,
    hasFold,
    doneCount: computed(() => done.value.length),
    foldHasPause,
    shownFoldId,
    isCardShown,
    celebrates,
    allClocked,
  }
}
