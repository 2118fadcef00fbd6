import { computed, ref, shallowRef } from 'vue'
import type { Flag } from '@/contract/qualitative.ts'
import type { Remind } from '@/contract/remind.ts'
import { addDays } from '@/domain/days.ts'
import { $read } from '@/shell/backend/http.ts'
import { now, today } from '@/shell/time/now.ts'
import { localStore } from '@/shell/state/storage.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { indicatorItems, lastIndicatorItems, validIndicators } from './indicators.ts'
import { figuresOf, reportMedicines } from './medication.ts'
import { firstWeek, mondayOf, pastWeekDays } from './weeks.ts'

/** One week of the user's report. Its figures are those of the shown days, whatever answer comes late. */
export function useWeeklyReport() {
  const weekData = shallowRef(firstWeek(today.value, localStore.get('weeklyReportReadWeek')))
  localStore.set('weeklyReportReadWeek', mondayOf(today.value))

  /** with the doses taken in the shown week and the one before */
  const reminds = shallowRef<readonly Remind[]>()
  const hasFailed = ref(false)
  let latest = 0
  async function readReminds(): Promise<void> {
    const turn = ++latest
    const days = weekData.value
    reminds.value = undefined
    hasFailed.value = false
    const list = await $read('/remind/getRemindClockList', {
      clockBeginDate: addDays(days[0]!, -7),
      clockEndDate: days.at(-1)!,
    })
    if (turn !== latest) return
    reminds.value = list
    hasFailed.value = !list
  }
  void readReminds()

  /** with all their values: they serve every week */
  const flags = shallowRef<readonly Flag[]>()
  const haveFlagsFailed = ref(false)
  async function getIndicatorData(): Promise<void> {
    haveFlagsFailed.value = false
    const list = await $read('/qualitative/getFlagList')
    flags.value = list && validIndicators(list, now())
    haveFlagsFailed.value = !list
  }
  void getIndicatorData()

  function showWeek(day: string): void {
    weekData.value = pastWeekDays(day, today.value)
    void readReminds()
  }

  const medicinesOn = (days: readonly string[]) => reportMedicines(reminds.value ?? [], days, tzAdapterState.getState())
  const lastWeek = () => weekData.value.map((day) => addDays(day, -7))

  return {
    weekData,
    hasNext: computed(() => weekData.value.at(-1)! < addDays(today.value, -1)),
    showLast: () => showWeek(addDays(weekData.value[0]!, -1)),
    showNext: () => showWeek(addDays(weekData.value.at(-1)!, 1)),

    /** undefined until they are read */
    medicines: computed(() => reminds.value && medicinesOn(weekData.value)),
    /** what the same days came to a week before; undefined without a plan there */
    lastWeekCompare: computed(() => {
      const figures = figuresOf(medicinesOn(lastWeek()), lastWeek())
      return figures.planned ? figures : undefined
    }),
    hasFailed,
    readReminds,

    validIndicators: flags,
    flagList: computed(() => indicatorItems(flags.value ?? [], weekData.value, today.value)),
    lastFlagList: computed(() => lastIndicatorItems(flags.value ?? [], weekData.value, today.value)),
    haveFlagsFailed,
    getIndicatorData,
  }
}
