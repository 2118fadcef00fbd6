import { computed, onActivated, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { allTaken, isSettled } from '@/domain/doseClock.ts'
import {
  claimPlant,
  forgetTodayPlant,
  keepTodayPlant,
  plantShowsAtHome,
  readTodayPlant,
} from '@/shell/records/todayPlant.ts'
import type { TodayPlant } from '@/shell/records/todayPlant.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'

/** After the last dose, once its card has celebrated: the tick is seen, and can still be taken back. */
const pause = 800

export type HomePlant = ReturnType<typeof usePlant>

/**
 * The plant of a day on which every dose was taken, in the place of its cards. `isBusy`: a card is celebrating its last
 * dose, and the plant waits for it.
 */
export function usePlant(day: DayReminders, isBusy: () => boolean) {
  const plantShowOnHomePage = ref(plantShowsAtHome())
  const todayPlant = shallowRef<TodayPlant>()
  /** fetched with the first plant */
  const PlantComponent = shallowRef<(typeof import('./PlantComponent.vue'))['default']>()
  const isToday = computed(() => day.currenTime.value === day.today.value)

  /**
   * Undefined as long as nobody knows. A day on which reminders run but none is due is complete; without any reminder there
   * is nothing to complete. Where everything is paused nothing was done: the cards wait to be resumed.
   */
  const isAllClockInCompleted = computed(() => {
    if (!isToday.value || !day.builds.value || !day.weekReminds().length) return undefined
    const { value: cards } = day.baseRemndList
    return cards.every(isSettled) && (!cards.length || cards.some(allTaken))
  })

  /** How plant and cards take each other's place; another day comes at once. */
  const plantViewTransitionName = ref('')
  watch(day.currenTime, () => (plantViewTransitionName.value = ''), { flush: 'sync' })

  const loadPlant = async () =>
    (PlantComponent.value ??= await import('./PlantComponent.vue').then(
      (card) => card.default,
      () => undefined,
    ))
  // With the reminders of a completed day, not after them.
  if (readTodayPlant()) void loadPlant()

  /** The last dose was taken here: the plant grows, whether the user sees it or not. */
  let isEarned = false

  async function findPlant(): Promise<void> {
    await loadPlant()
    if (!isAllClockInCompleted.value) return
    const kept = readTodayPlant()
    todayPlant.value = kept
    if (kept?.plant || kept?.view === 'list') return
    if (!plantShowOnHomePage.value && !isEarned) return
    isEarned = false
    const plant = await claimPlant(() => isAllClockInCompleted.value !== false)
    if (!plant) return
    plantViewTransitionName.value = 'fade-slide-expand'
    todayPlant.value = { view: 'plant', plant }
  }

  let timer = 0
  watch(
    [isAllClockInCompleted, day.builds, isBusy],
    ([isComplete, builds, isWaiting], [wasComplete, buildsBefore]) => {
      window.clearTimeout(timer)
      if (isComplete === false) {
        isEarned = false
        todayPlant.value = undefined
        forgetTodayPlant()
      }
      if (!isComplete) return
      isEarned ||= wasComplete === false && builds === buildsBefore
      if (isWaiting) return
      if (isEarned) timer = window.setTimeout(() => void findPlant(), pause)
      else void findPlant()
    },
    { immediate: true },
  )
  onBeforeUnmount(() => window.clearTimeout(timer))

  function setIsAllCompleted(isUnfolded: boolean): void {
    if (!todayPlant.value) return
    plantViewTransitionName.value = isUnfolded ? 'fade-slide-expand' : 'fade-slide-collapse'
    todayPlant.value = { ...todayPlant.value, view: isUnfolded ? 'plant' : 'list' }
    keepTodayPlant(todayPlant.value)
  }

  // Neither yesterday's plant nor that of another account.
  watch([day.today, () => day.builds.value === 0], () => (todayPlant.value = undefined))

  // The collection has the switch.
  onActivated(() => (plantShowOnHomePage.value = plantShowsAtHome()))

  /** The plant of the shown day, folded away or not; none in the view by members. */
  const shownPlant = computed(() => {
    const isShown =
      PlantComponent.value && plantShowOnHomePage.value && isAllClockInCompleted.value && day.isView.value !== 4
    return isShown ? todayPlant.value : undefined
  })
  /** the plant that stands in the place of the cards */
  const plantData = computed(() => (shownPlant.value?.view === 'plant' ? shownPlant.value.plant : undefined))
  /** the cards are shown, and the plant can be had back */
  const isFolded = computed(() => Boolean(shownPlant.value?.plant) && !plantData.value)

  return { PlantComponent, plantData, isFolded, plantViewTransitionName, setIsAllCompleted }
}
