import { ref } from 'vue'
import type { DrinkClock } from '@/contract/drink.ts'
import { getDateTime1 } from '@/domain/dates.ts'
import { dayOfDate, secondNumber } from '@/domain/days.ts'
import { takeNumOf } from '@/domain/water.ts'
import { doubtLasts } from '@/shell/backend/findLate.ts'
import { mayHaveArrived, postInDoubt } from '@/shell/backend/http.ts'
import { isCarriedOut } from '@/shell/backend/isCarriedOut.ts'
import { now } from '@/shell/time/now.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { localStore } from '@/shell/state/storage.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { useClockFeedback } from '@/widgets/sound/useClockFeedback.ts'
import type { useDrinkRecords } from './useDrinkRecords.ts'

/** Nobody drinks two cups in this time: an unsure hand taps twice. The figure fills meanwhile. */
const rest = 800

type Cup = Omit<DrinkClock, 'id'>

/** The user's own cups: one more, another time, one less. What shows is stored. */
export function useCups({ records, getWaterData, changeDay }: ReturnType<typeof useDrinkRecords>) {
  const sound = useClockFeedback('water')
  const cupsOn = (day: string) => records.value['']?.days[day]?.clockList ?? []
  const isShown = (cup: Cup) => cupsOn(cup.clockDate).some(({ clockTime }) => clockTime === cup.clockTime)
  const isSame = (cup: DrinkClock) => (other: DrinkClock) =>
    other.clockTime === cup.clockTime && (!cup.id || !other.id || other.id === cup.id)

  /** Whether the backend has done it: it says so, or, where its answer was lost, its record does. */
  const isDone = (request: ReturnType<typeof postInDoubt>, day: string, shows: () => boolean): Promise<boolean> =>
    isCarriedOut(request, async () => Boolean(await getWaterData('', day, { isUnseen: true })) && shows())

  /** The record has its own word on a change, with the ids of new cups. */
  function follow(day: string, change: Parameters<typeof changeDay>[2]): void {
    changeDay('', day, change)
    refreshWidgetCard('water')
    void getWaterData('', day, { isUnseen: true })
  }

  /** The cup whose answer got lost a moment ago: who does not see it taps again, while it may still arrive. */
  function unansweredCup({ drinkId, clockDate, clockTime }: Cup): Cup | undefined {
    const earlier = localStore.readJson('unansweredCup')
    if (earlier?.drinkId !== drinkId || earlier.clockDate !== clockDate || isShown(earlier)) return undefined
    const since = secondNumber(`${clockDate} ${clockTime}`) - secondNumber(`${clockDate} ${earlier.clockTime}`)
    return since >= 0 && since * 1000 < doubtLasts ? earlier : undefined
  }

  async function sendCup(cup: Cup, isRepeated: boolean): Promise<boolean> {
    // It may have arrived since.
    if (isRepeated && (await getWaterData('', cup.clockDate)) && isShown(cup)) return true
    localStore.writeJson('unansweredCup', cup)
    const request = postInDoubt('/drink/clockIn', cup)
    const isStored = await isDone(request, cup.clockDate, () => isShown(cup))
    const mayCome = await request.then(
      () => false,
      (error) => isRepeated || mayHaveArrived(error),
    )
    if (isStored || !mayCome) localStore.remove('unansweredCup')
    return isStored
  }

  async function addCup(isFromTag: boolean): Promise<boolean> {
    const moment = now()
    const present = {
      drinkId: records.value['']!.drink.id,
      clockDate: dayOfDate(moment),
      clockTime: getDateTime1(moment),
    }
    const earlier = unansweredCup(present)
    const cup = earlier ?? present
    if (!(await sendCup(cup, Boolean(earlier)))) return false
    const added = { ...cup, id: 0 }
    follow(cup.clockDate, (cups) => (cups.some(isSame(added)) ? [...cups] : [...cups, added]))
    sound.celebrate({ isMute: isFromTag })
    addRecord('喝水打卡')
    localStore.remove('nfcResult')
    return true
  }

  let restsUntil = 0
  const isAdding = ref(false)

  async function drinkClockIn(): Promise<void> {
    const record = records.value['']
    if (!record || isAdding.value || performance.now() < restsUntil) return
    const target = takeNumOf(record.drink)
    if (!target) return ToastSuccess('还未设置喝水目标，点击右上角设置添加吧')
    if (cupsOn(dayOfDate(now())).length >= target) return
    isAdding.value = true
    restsUntil = performance.now() + rest
    await addCup(false)
    isAdding.value = false
  }

  /** Tags are touched one after the other, and each touch counts: none waits for the rest of a finger. */
  let latestTouch: Promise<unknown> = Promise.resolve()
  function clockInFromTag(): Promise<unknown> {
    return (latestTouch = latestTouch.then(async () => {
      const today = dayOfDate(now())
      const drink = await getWaterData('', today)
      if (!drink) return
      const target = takeNumOf(drink) || drink.drinkTime.split(';').filter(Boolean).length
      if (cupsOn(today).length < target && (await addCup(true))) ToastSuccess('打卡成功', 800)
    }))
  }

  /** A cup that was added a moment ago has no id here yet. */
  async function withId(day: string, cup: DrinkClock): Promise<DrinkClock | undefined> {
    if (cup.id) return cup
    await getWaterData('', day)
    return cupsOn(day).find((known) => known.id && known.clockTime === cup.clockTime)
  }

  /** `time`: HH:MM */
  async function drindUpdateTime(day: string, cup: DrinkClock, time: string): Promise<void> {
    const known = await withId(day, cup)
    if (!known) return
    const changed = { ...known, clockTime: `${time}:00` }
    const request = postInDoubt('/drink/editClockTime', { id: known.id, clockTime: changed.clockTime })
    if (!(await isDone(request, day, () => cupsOn(day).some(isSame(changed))))) return
    follow(day, (cups) => cups.map((each) => (each.id === known.id ? changed : each)))
  }

  async function cancelClockIn(day: string, cup: DrinkClock): Promise<void> {
    // The cups of a whole week may come without it.
    const drinkId = records.value['']?.drink.id ?? cup.drinkId
    const request = postInDoubt('/drink/cancelClockIn', { drinkId, clockDate: day, clockTime: cup.clockTime })
    if (!(await isDone(request, day, () => !cupsOn(day).some(isSame(cup))))) return
    follow(day, (cups) => {
      const place = cups.findIndex(isSame(cup))
      return cups.filter((_, each) => each !== place)
    })
  }

  return { sound, isAdding, drinkClockIn, clockInFromTag, drindUpdateTime, cancelClockIn }
}
