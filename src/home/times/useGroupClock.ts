import { ref } from 'vue'
import type { DoseRow } from '@/widgets/doses/doseDay.ts'
import type { Doses } from '@/widgets/doses/useDoses.ts'

/** Takes the doses of a time as one, or takes them back: one time after the other. */
export function useGroupClock(doses: () => Doses) {
  /** the group that is being asked about, or whose request is under way */
  const punching = ref('')

  /** `ask` puts the question that comes before it, if any. */
  async function punchTheClock(
    key: string,
    rows: readonly DoseRow[],
    isTaken: boolean,
    ask?: () => Promise<boolean>,
  ): Promise<void> {
    if (punching.value) return
    punching.value = key
    await doses()
      .clockGroup(rows, isTaken, ask)
      .finally(() => (punching.value = ''))
  }

  return { punching, punchTheClock }
}
