import { ref } from 'vue'
import { mayChange } from '@/domain/doseClock.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import type { DoseRow } from '@/widgets/doses/doseDay.ts'
import { hasBegun } from '@/widgets/doses/takerNow.ts'
import type { Doses } from '@/widgets/doses/useDoses.ts'

/** Takes the doses of a time as one, or takes them back: one time after the other. */
export function useGroupClock(doses: () => Doses) {
  /** the group whose request is under way */
  const punching = ref('')

  /** `ask` puts the question that comes before it, if any. What can't be done is not asked about. */
  async function punchTheClock(
    key: string,
    rows: readonly DoseRow[],
    isTaken: boolean,
    ask?: () => Promise<boolean>,
  ): Promise<void> {
    if (punching.value) return
    const { currenTime } = doses().day
    const asked = currenTime.value
    const isPossible = rows.some(
      ({ card, slot }) =>
        slot.isSelect !== isTaken && card.isPauseToday !== '1' && mayChange(card) && hasBegun(card, asked),
    )
    if (ask && isPossible && !(await ask())) return
    // Midnight does not wait for the answer, and the doses of the new day were not asked about.
    if (currenTime.value !== asked) return ToastError('日期已经变了，请重新选择')
    punching.value = key
    await doses()
      .clockGroup(rows, isTaken)
      .finally(() => (punching.value = ''))
  }

  return { punching, punchTheClock }
}
