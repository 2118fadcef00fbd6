import { computed, ref, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { filterMember, orderCards, readScreenType } from '@/domain/cardOrder.ts'
import { dayCard, daySchedule } from '@/domain/daySchedule.ts'
import type { ShownCard } from '@/domain/daySchedule.ts'
import { dayOfDate } from '@/domain/days.ts'
import { buildWeekDates, evaluateDay } from '@/domain/dayStatus.ts'
import type { StripDay } from '@/domain/dayStatus.ts'
import { localStore } from '@/shell/storage.ts'
import * as tzAdapterState from '@/shell/tzAdapterState.ts'
import { covers, useReminds } from './useReminds.ts'
import type { RemindSpan } from './useReminds.ts'

export type DayReminders = ReturnType<typeof useDayReminders>

/** The shown day: its cards, and the week around it. Everything else on the home screen works on this. */
export function useDayReminders() {
  const reminds = useReminds()
  const { weekSpan, daySpan } = reminds

  /** What is due or late is worked out for this moment; `refreshClock` moves it on. */
  const clock = shallowRef(readClock())
  const today = computed(() => dayOfDate(clock.value.now))

  /** the shown day */
  const currenTime = ref(today.value)
  /** the day that was asked for; its reminders may still be on their way */
  const wantedDay = ref(today.value)
  /** a day of the week in the strip */
  const weekDay = ref(today.value)
  /** nothing was ever loaded, and the last try has failed */
  const isFailed = ref(false)

  /** the day's cards in their order, before the member filter */
  const baseRemndList = shallowRef<ShownCard[]>([])
  /** names of the members with reminders on that day */
  const linkList = shallowRef<string[]>([])
  const screenType = shallowRef(readScreenType(localStore.get('screenType')))

  const remindList = computed(() => filterMember(baseRemndList.value, screenType.value.member, linkList.value))
  /** the day is known, and nothing is due on it */
  const changeReminderFlag = computed(() => daySpan.value !== undefined && remindList.value.length === 0)

  const memberName = computed(() => linkList.value[screenType.value.member - 2])
  /** the days in the strip, each with its status once its reminders are known */
  const weekList = computed<StripDay[]>(() => {
    const days = buildWeekDates(weekDay.value, today.value)
    const span = weekSpan.value
    if (!covers(span, days[0]!.formatTime)) return days
    const { now, tz } = clock.value
    const name = memberName.value
    const shown = name === undefined ? span.reminds : span.reminds.filter(({ nickName }) => nickName === name)
    return days.map((day) => ({ ...day, ...evaluateDay(shown, day.formatTime, now, tz) }))
  })

  function refreshClock(): void {
    clock.value = readClock()
  }

  /** Builds the cards of a day from the records that cover it. */
  function build(span: RemindSpan, day: string): void {
    refreshClock()
    daySpan.value = span
    currenTime.value = day
    const { cards, linkList: names } = daySchedule(span.reminds, day, clock.value.tz)
    linkList.value = names
    getScreenType(cards)
  }

  /** Puts cards into the chosen order: those of the day, or new ones. */
  function getScreenType(cards: ShownCard[] = baseRemndList.value): void {
    screenType.value = readScreenType(localStore.get('screenType'))
    baseRemndList.value = orderCards(cards, screenType.value.sortMode, currenTime.value, clock.value.now)
  }

  /**
   * Shows the week of a day and reads its reminders anew; the shown day follows when it lies there. False when they
   * could not be read: then everything stays as it was.
   */
  async function getWeekList(day: string = wantedDay.value): Promise<boolean> {
    weekDay.value = day
    const week = buildWeekDates(day, today.value)
    const span = await reminds.getAllList(week[0]!.formatTime, week[6]!.formatTime)
    if (!span) {
      isFailed.value = !daySpan.value
      return false
    }
    // Replies come in any order, and by now another week or day may be wanted.
    const isNewer = (known: RemindSpan | undefined) => known?.begin !== span.begin || known.order < span.order
    if (covers(span, weekDay.value) && isNewer(weekSpan.value)) weekSpan.value = span
    if (covers(span, wantedDay.value) && isNewer(daySpan.value)) build(span, wantedDay.value)
    return true
  }

  /** Shows a day: at once when its reminders are at hand, else as soon as they have come. */
  async function changeDayRemind(day: string): Promise<void> {
    wantedDay.value = day
    const known = [weekSpan.value, daySpan.value].find((span) => covers(span, day))
    if (known) return build(known, day)
    const isRead = await getWeekList(day)
    if (!isRead && wantedDay.value === day) wantedDay.value = currenTime.value
  }

  /**
   * A reminder has changed, by a clock-in for one: records, card and day status follow, the order stays.
   * `clocked` names the dose that was just clocked in, by its day and stored time.
   */
  function replaceRemind(remind: Remind, clocked?: { day: string; storedTime: string }): void {
    refreshClock()
    reminds.replaceRemind(remind)
    const day = currenTime.value
    const built = dayCard(remind, day, clock.value.tz, clocked?.day === day ? clocked.storedTime : undefined)
    baseRemndList.value = baseRemndList.value.flatMap((card) =>
      card.id === remind.id ? (built ? { ...card, ...built } : []) : card,
    )
  }

  /** Changes what a card shows beside its record. */
  function patchCard(id: number, fields: Partial<ShownCard>): void {
    baseRemndList.value = baseRemndList.value.map((card) => (card.id === id ? { ...card, ...fields } : card))
  }

  return {
    today,
    currenTime,
    wantedDay,
    baseRemndList,
    remindList,
    linkList,
    changeReminderFlag,
    isFailed,
    weekList,
    screenType,
    getAllList: reminds.getAllList,
    refreshClock,
    getScreenType,
    getWeekList,
    changeDayRemind,
    replaceRemind,
    patchCard,
  }
}

const readClock = () => ({ now: new Date(), tz: tzAdapterState.getState() })
