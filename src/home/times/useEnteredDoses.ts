import { shallowRef, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { rowKey } from './timeGroups.ts'

/** Amounts entered for doses that are still open. Each belongs to its dose on its day, and ends once that is taken. */
export function useEnteredDoses(shown: Readonly<{ remindList: readonly ShownCard[]; currenTime: string }>) {
  const entered = shallowRef<ReadonlyMap<string, string>>(new Map())
  const nameOf = (key: string) => `${shown.currenTime} ${key}`

  watch(
    () => shown.remindList,
    (cards) => {
      if (!entered.value.size) return
      const taken = cards.flatMap((card) =>
        card.takeTimeList.filter((slot) => slot.isSelect).map((slot) => nameOf(rowKey(card, slot))),
      )
      entered.value = new Map([...entered.value].filter(([name]) => !taken.includes(name)))
    },
  )

  return {
    enteredFor: (key: string) => entered.value.get(nameOf(key)),
    enter: (key: string, dose: string) => (entered.value = new Map([...entered.value, [nameOf(key), dose]])),
  }
}
