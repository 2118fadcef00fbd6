import { computed, shallowRef, watch } from 'vue'
import type { Ref, ShallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { dayCard, daySchedule, isDueOn, reopenedCard } from '@/domain/daySchedule.ts'
import type { DayCard, DayRules } from '@/domain/daySchedule.ts'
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

  /** what stays of a card until the day is shown anew, though a dose was taken back that alone had brought it */
  const reopened = new Map<number, DayCard>()
  watch(currenTime, () => reopened.clear(), { flush: 'sync' })

  const cards = computed(() => {
    const [day, tz, clocked] = [currenTime.value, tzAdapterState.getState(), latest.value]
    return reminds.value.flatMap((remind) => {
      if (!isDueOn(remind, day, rules)) return reopened.get(remind.id) ?? []
      const storedTime = clocked?.remindId === remind.id && clocked.day === day ? clocked.storedTime : undefined
      const mark = JSON.stringify([day, storedTime, tz])
      let known = built.get(remind.id)
      if (known?.remind !== remind || known.mark !== mark) {
        known = { remind, mark, card: dayCard(remind, day, tz, storedTime, rules) }
        built.set(remind.id, known)
      }
      return known.card ?? reopened.get(remind.id) ?? []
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
      reminds.value = reminds.value.map((remind) => {
        if (remind.id !== id) return remind
        const changed = change(remind)
        if (shown?.takeTimeList.some(({ isSelect }) => isSelect)) reopened.set(id, reopenedCard(shown, changed))
        return changed
      })
    },
    readAgain,
  }
}
