/*
 * Fetches the dose records of the reminders and turns them into month dots for whichever reminders
 * the caller lists. The answer is kept whole and worked into a map by id; the months then pick the
 * listed ids from that map, so narrowing the list needs no new request.
 */
import { computed, ref, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { adherenceOf } from '@/domain/adherence.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { dotMonths, dotsBegin } from './dotMonths.ts'

/** How the doses of the listed reminders were taken in the last three months. */
export function useClockData(listed: () => readonly Remind[]) {
  const records = shallowRef<readonly Remind[]>()
  const hasFailed = ref(false)

  async function getClockData(): Promise<void> {
    hasFailed.value = false
    const list = await $read('/remind/getRemindClockList', {
      clockBeginDate: dotsBegin(today.value),
      clockEndDate: today.value,
    })
    hasFailed.value = !list
    if (list) records.value = list
  }

  /** by the reminder's id: worked out once for every choice of reminders */
  const clockMap = computed(() => {
    const tz = tzAdapterState.getState()
    return new Map(
      records.value?.filter(({ takeTime }) => takeTime).map((remind) => [remind.id, adherenceOf(remind, tz)]),
    )
  })
  const months = computed(() => {
    // Listed reminders without a map entry, such as those without a takeTime, add nothing; with no
    // rules at all the result is an empty array.
    const rules = listed().flatMap(({ id }) => clockMap.value.get(id) ?? [])
    return rules.length ? dotMonths(rules, today.value) : []
  })

  // A failed reload keeps the earlier records, so failure is reported only while there are none to
  // show.
  return { months, hasFailed: computed(() => hasFailed.value && !records.value), getClockData }
}
