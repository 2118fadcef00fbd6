import { computed, effectScope, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { useNfcTag } from '@/shell/navigation/nfcTag.ts'
import { lazySheet } from '@/shell/popups/lazySheet.ts'
import type { HomeTab } from '../page/ListBar.vue'
import type { ReadStatuses } from '../schedule/useCalendar.ts'
import type { DayReminders } from '../schedule/useDayReminders.ts'
import type { Water } from './useWater.ts'

/**
 * The water tab, as the rest of the home screen knows it. Its code comes when the first cards are there: they wait for
 * nothing of it.
 */
export function useWaterTab(day: DayReminders, tab: Ref<HomeTab>) {
  const water = shallowRef<Water>()
  const scope = effectScope()

  async function load(): Promise<Water> {
    const { useWater } = await import('./useWater.ts')
    return (water.value ??= scope.run(() => useWater(day, tab))!)
  }
  watch(day.builds, (count) => count && !water.value && load().catch(() => {}))

  const WaterTab = lazySheet(async () => {
    await load()
    return import('./WaterTab.vue')
  })
  useNfcTag(['tabval'], ({ nfc, tabval }) => {
    if (tabval === '1')
      load()
        .then(({ openFromTag }) => openFromTag(nfc === 'clock'))
        .catch(() => (tab.value = '2'))
  })

  const readStatuses: ReadStatuses = (...span) =>
    tab.value === '2' && water.value ? water.value.readStatuses(...span) : day.readStatuses(...span)

  return {
    water,
    WaterTab,
    /** cups of the shown day; an empty text while they aren't known */
    clockNum: computed(() => water.value?.clockNum.value ?? ''),
    /** the days in the strip, with the statuses of the open tab */
    weekList: computed(() => (tab.value === '2' && water.value ? water.value.weekList.value : day.weekList.value)),
    readStatuses,
    /** everything anew */
    refresh: async () => void (await water.value?.SetWaterData()),
    clockInUpdate: () => water.value?.clockInUpdate(),
  }
}
