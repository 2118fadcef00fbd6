import { computed, shallowRef, watch } from 'vue'
import type { Ref, ShallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { changedCard, dayCard, daySchedule, isDueOn } from '@/domain/daySchedule.ts'
import type { DayCard, DayRules } from '@/domain/daySchedule.ts'
import { onSeenAgain } from '@/shell/screen/onSeenAgain.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import type { Dose, DoseDay } from './doseDay.ts'

/**
 * The day of a screen that keeps its reminders in one list, with the clock-ins of the days that it shows:
 *
 *     const reminds = shallowRef<Remind[]>([])
 *     const day = useDoseDay(reminds, currenTime, readReminds)
 *     const doses = useDoses(day)
 *     // day.cards: what is due on the shown day, in the order of the list
 *
 * `rules`: in what the screen judges a day otherwise than the home screen.
 *
 * A card that did not change keeps its identity, so that nobody draws it again.
 */
export function useDoseDay(
  reminds: ShallowRef<readonly Remind[]>,
  currenTime: Readonly<Ref<string>>,
  readAgain: DoseDay['readAgain'],
  rules?: DayRules,
): DoseDay & { cards: Readonly<Ref<readonly DayCard[]>> } {
  /** its tick draws itself */
  const latest = shallowRef<Dose>()
  const built = new Map<number, { remind: Remind; mark: string; card?: DayCard }>()

  /** cards as they were before their last change here: what was taken back stays on them until the day is shown anew */
  const before = new Map<number, DayCard>()
  watch(currenTime, () => before.clear(), { flush: 'sync' })
  onSeenAgain(() => before.clear())

  const cards = computed(() => {
    const [day, tz, clocked] = [currenTime.value, tzAdapterState.getState(), latest.value]
    return reminds.value.flatMap((remind) => {
      const shown = before.get(remind.id)
      if (!shown && !isDueOn(remind, day, rules)) return []
      const storedTime = clocked?.remindId === remind.id && clocked.day === day ? clocked.storedTime : undefined
      const mark = JSON.stringify([day, storedTime, tz])
      let known = built.get(remind.id)
      if (known?.remind !== remind || known.mark !== mark) {
        const card = dayCard(remind, day, tz, storedTime, rules)
        known = { remind, mark, card: shown ? changedCard(shown, remind, day, card) : card }
        built.set(remind.id, known)
      }
      return known.card ?? []
    })
  })

  return {
    currenTime,
    cards,
    cardsOf: (day) =>
      day === currenTime.value
        ? cards.value
        : daySchedule([...reminds.value], day, tzAdapterState.getState(), rules).cards,
    changeRemind(id, change, clocked) {
      latest.value = clocked
      const shown = cards.value.find((card) => card.id === id)
      if (shown) before.set(id, shown)
      reminds.value = reminds.value.map((remind) => (remind.id === id ? change(remind) : remind))
    },
    readAgain,
  }
}
