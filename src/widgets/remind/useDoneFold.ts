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
 * The cards that are done for the day, folded away below the others: not before the hand rests, and a card whose last dose
 * was just taken has celebrated. A day on which nothing is left to do from the start shows all its cards: where everything is
 * paused, nothing else would bring its user to go on with it.
 */
export function useDoneFold(shown: Readonly<Shown>) {
  const doneOpen = ref(false)
  /** The day became complete while the fold was closed: it stays, and the card completed last with it. */
  const keepFolded = ref(false)
  const stayVisibleId = ref<number>()

  const celebrating = () => shown.doses.celebrating.value
  const celebrates = ({ id }: ShownCard) => celebrating().includes(id)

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

  /** Which cards were open, and which in sight, since the hand is at work: these stay, whatever becomes of them. */
  const standing = shallowRef<{ open: ReadonlySet<number>; inSight: ReadonlySet<number> }>()
  const isHeld = (card: ShownCard) => celebrates(card) || Boolean(standing.value?.open.has(card.id))

  function isCardShown(card: ShownCard): boolean {
    if (!isDayDone(card) || isHeld(card) || standing.value?.inSight.has(card.id)) return true
    if (keepFolded.value) return card.id === stayVisibleId.value || (doneOpen.value && !shown.plantHold)
    return !showDoneFold.value || doneOpen.value
  }

  const idsOf = (test: (card: ShownCard) => boolean) => shown.remindList.filter(test).map(({ id }) => id)
  function stand(before?: typeof standing.value): void {
    standing.value = before
    const open = new Set([...(before?.open ?? []), ...idsOf((card) => !isDayDone(card))])
    standing.value = shown.doses.isQuiet.value ? undefined : { open, inSight: new Set(idsOf(isCardShown)) }
  }
  watch([shown.doses.isQuiet, () => shown.currenTime], () => stand(), { immediate: true })
  watch(
    () => shown.remindList,
    () => stand(standing.value),
  )

  /** The done card above which the open fold can be closed. */
  const shownFoldId = ref<number>()
  const firstDoneId = computed(() =>
    doneOpen.value && hasFold.value ? done.value.find((card) => isCardShown(card) && !isHeld(card))?.id : undefined,
  )
  watch([firstDoneId, () => shown.doses.isQuiet.value && !shown.sinkOn], ([id, mayMove]) => {
    if (mayMove) shownFoldId.value = id
  })
  // Who opens the fold, or closes it, wants to see it.
  watch(doneOpen, () => {
    stand(standing.value && { ...standing.value, inSight: new Set() })
    shownFoldId.value = firstDoneId.value
  })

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
