import { shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { dayOfDate } from '@/domain/days.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { claimPlant, forgetTodayPlant } from '@/shell/records/todayPlant.ts'
import { clockToast } from '@/shell/toast/toast.ts'
import { useDoses } from '@/widgets/doses/useDoses.ts'
import { hasBegun, parts } from './elderDay.ts'
import type { Entry } from './elderDay.ts'
import type { useElderDay } from './useElderDay.ts'

/** An unsteady hand taps again on the button that has just changed its meaning. */
const rest = 2000
const readingTime = 2000
/** A dose that was just taken lights up for so long. */
const flashTime = 1000

/** Taking a dose in elder mode: the button does what it said when it was touched. */
export function useElderDoses({ day, currenTime, entries, read }: ReturnType<typeof useElderDay>) {
  const resting = new Map<string, number>()
  /** key of the dose that was taken last */
  const flashing = shallowRef('')

  function flash(key: string): void {
    flashing.value = key
    window.setTimeout(() => flashing.value === key && (flashing.value = ''), flashTime)
  }

  /** What the answer to a tick tells shows at once: the reading after it may fail. */
  function showStock(medicineId: Id | undefined, medicineCount: number | null | undefined): void {
    if (medicineCount == null) return
    for (const card of day.cards.value)
      if (sameId(card.medicineId, medicineId)) day.changeRemind(card.id, (remind) => ({ ...remind, medicineCount }))
  }

  const doses = useDoses(day, {
    count: () => undefined,
    tell: ({ isTaken }) => clockToast(isTaken ? '打卡成功' : '取消打卡成功', readingTime),
    onTimeChange: () => {
      clockToast('时间已修改', readingTime)
      refreshWidgetCard()
    },
    onChange: ({ rows, day: tapped, isTaken, medicineCount }) => {
      showStock(rows[0]?.card.medicineId, medicineCount)
      for (const { card, slot } of rows) {
        const key = `${card.id}-${slot.storedTime}`
        resting.set(key, performance.now())
        if (isTaken) flash(key)
      }
      if (tapped !== currenTime.value) return
      const isComplete = () => entries.value.length > 0 && entries.value.every(({ slot }) => slot.isSelect)
      if (isTaken && isComplete()) void claimPlant(isComplete)
      else if (!isTaken) forgetTodayPlant()
    },
  })

  const agrees = (message: string, confirmButtonText: string) =>
    $modalOverlay.confirm({ message, confirmButtonText, cancelButtonText: '再想想' }).then(
      () => true,
      () => false,
    )

  async function press({ key, card, slot, ...entry }: Entry): Promise<void> {
    if (performance.now() - (resting.get(key) ?? -Infinity) < rest) return
    // The clock has gone on, and the page shows yesterday.
    if (dayOfDate(now()) !== currenTime.value) return void read()
    const shown = currenTime.value
    if (slot.isSelect) {
      if (!(await agrees('确定取消这条打卡吗？', '取消打卡'))) return
    } else if (!hasBegun({ key, card, slot, ...entry }, now())) {
      if (!(await agrees(`这是${parts[entry.level].word} ${slot.newTime} 的药，还没到时间。现在就吃吗？`, '现在吃')))
        return
    }
    // Meanwhile somebody else may have taken it, or midnight has come.
    const present = entries.value.find((other) => other.key === key)
    if (!present || present.slot.isSelect !== slot.isSelect || shown !== currenTime.value) return
    await doses.clockIn(present.card, present.slot)
  }

  const openTime = ({ card, slot }: Entry): void => doses.changeTime(card, slot)
  return { doses, press, openTime, flashing }
}
