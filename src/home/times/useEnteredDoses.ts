import { ref, shallowRef, watch } from 'vue'
import type { ShownCard } from '@/domain/daySchedule.ts'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import { rowKey } from './timeGroups.ts'
import type { TimeRow } from './timeGroups.ts'

/**
 * The amounts of doses, and their changes: that of a taken one is stored at once. One that is entered for an open dose
 * belongs to that dose on that day, and ends once it is taken.
 */
export function useEnteredDoses(
  shown: Readonly<{ remindList: readonly ShownCard[]; currenTime: string; doses: Pick<Doses, 'reclockDose'> }>,
) {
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

  /** the row whose amount is being changed */
  const doseEditKey = ref('')
  /** what was typed when a change has failed */
  const doseDraft = ref('')

  function toggleEntry(key: string): void {
    doseEditKey.value = doseEditKey.value === key ? '' : key
    doseDraft.value = ''
  }
  // The same row on another day is another dose.
  watch(
    () => shown.currenTime,
    () => toggleEntry(''),
  )

  const enteredFor = ({ key, slot }: TimeRow) => (slot.isSelect ? undefined : entered.value.get(nameOf(key)))
  const doseFor = (row: TimeRow) => enteredFor(row) ?? row.slot.dose ?? row.slot.planDose

  async function confirmDose({ key, card, slot }: TimeRow, dose: string): Promise<void> {
    const day = shown.currenTime
    doseEditKey.value = ''
    if (!slot.isSelect) entered.value = new Map([...entered.value, [nameOf(key), dose]])
    else if (dose !== slot.dose && !(await shown.doses.reclockDose(card, slot, dose))) {
      // The entry comes back with it, unless the user has gone on meanwhile.
      if (doseEditKey.value || day !== shown.currenTime) return
      doseEditKey.value = key
      doseDraft.value = dose
    }
  }

  return { doseEditKey, doseDraft, toggleEntry, enteredFor, doseFor, confirmDose }
}
