import { shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { DayCard } from '@/domain/daySchedule.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { now } from '@/shell/time/now.ts'
import { dayOfDate } from '@/domain/days.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { claimPlant, forgetTodayPlant } from '@/shell/records/todayPlant.ts'
import { clockToast, doseToast } from '@/shell/toast/toast.ts'
import { medicinesOf } from '@/widgets/doses/doseDay.ts'
import { useDoses } from '@/widgets/doses/useDoses.ts'
import { isOfLastNight, keyOf, whenText } from './elderDay.ts'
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
  /** The last tick that failed. Whoever reads slowly finds it on its card. */
  const failure = shallowRef<{ key: string; isTaken: boolean; message: string }>()
  /** Why a dose is not as its user has wanted it. */
  const failureOf = ({ key, slot }: Entry): string | undefined =>
    failure.value?.key === key && failure.value.isTaken !== slot.isSelect ? failure.value.message : undefined

  function flash(key: string): void {
    flashing.value = key
    window.setTimeout(() => flashing.value === key && (flashing.value = ''), flashTime)
  }

  /** What the answer to a tick tells shows at once: the reading after it may fail. */
  function showStock({ id, medicineId }: DayCard, medicineCount: number | null | undefined): void {
    if (medicineCount == null) return
    for (const card of day.cards.value)
      if (card.id === id || sameId(card.medicineId, medicineId))
        day.changeRemind(card.id, (remind) => ({ ...remind, medicineCount }))
  }

  const doses = useDoses(day, {
    count: () => undefined,
    tell: (change) => doseToast(change.isTaken ? '打卡成功' : '取消打卡成功', medicinesOf(change), readingTime),
    onTimeChange: () => {
      clockToast('时间已修改', readingTime)
      refreshWidgetCard()
    },
    onFailure: ({ rows, isTaken }, message) => void (failure.value = { key: keyOf(rows[0]!), isTaken, message }),
    onChange: ({ rows, day: tapped, isTaken, medicineCount }) => {
      showStock(rows[0]!.card, medicineCount)
      if (tapped !== currenTime.value) return
      for (const row of rows) {
        const key = keyOf(row)
        resting.set(key, performance.now())
        if (isTaken) flash(key)
      }
      const isComplete = () => entries.value.length > 0 && entries.value.every(({ slot }) => slot.isSelect)
      if (isTaken && isComplete()) void claimPlant(isComplete)
      else if (!isTaken) forgetTodayPlant()
    },
  })

  const agrees = ({ card }: Entry, message: string, confirmButtonText: string) =>
    $modalOverlay.confirm({
      title: card.medicineName,
      message,
      confirmButtonText,
      cancelButtonText: '再想想',
      isUnhurried: true,
    })

  async function press(entry: Entry): Promise<void> {
    const { key, card, slot } = entry
    if (performance.now() - (resting.get(key) ?? -Infinity) < rest) return
    // The clock has gone on, and the page shows yesterday.
    if (dayOfDate(now()) !== currenTime.value) return void read()
    const shown = currenTime.value
    if (slot.isSelect) {
      if (doses.wasSeenOpen(card, slot)) return void resting.set(key, performance.now())
      if (!(await agrees(entry, '确定取消这条打卡吗？', '取消打卡'))) return
    } else if (isOfLastNight(entry, now())) {
      if (!(await agrees(entry, `这是${whenText(entry, now())} 的药，不是今晚的。要给昨夜打卡吗？`, '昨夜吃了'))) return
    }
    // Meanwhile somebody else may have taken it, or midnight has come.
    const present = entries.value.find((other) => other.key === key)
    if (!present || present.slot.isSelect !== slot.isSelect || shown !== currenTime.value) return
    await doses.clockIn(present.card, present.slot, undefined, 'dose')
  }

  const openTime = ({ card, slot }: Entry): void => doses.changeTime(card, slot)
  return { doses, press, openTime, flashing, failureOf }
}
