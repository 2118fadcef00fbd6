import { computed, readonly, ref, shallowRef } from 'vue'
import type { Remind } from '@/contract/remind.ts'
import { memberOf, orderCards } from '@/domain/cardOrder.ts'
import { changedCard, dayCard, daySchedule, goneCard } from '@/domain/daySchedule.ts'
import type { DayCard, ShownCard } from '@/domain/daySchedule.ts'
import { buildWeekDates, evaluateDay } from '@/domain/dayStatus.ts'
import type { DayStatus, StripDay } from '@/domain/dayStatus.ts'
import { monthDayLabel } from '@/domain/days.ts'
import { personOf } from '@/domain/takerOf.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { useWhole } from '@/shell/screen/useWhole.ts'
import { accountId } from '@/shell/user/loginState.ts'
import type { Dose } from '@/widgets/doses/doseDay.ts'
import { nameMember, readScreenChoice } from './screenChoice.ts'
import { useCardPictures } from '@/widgets/remind/useCardPictures.ts'
import { useDayClock } from '@/widgets/doses/useDayClock.ts'
import { covers, useReminds } from './useReminds.ts'
import type { RemindSpan } from './useReminds.ts'

export type DayReminders = ReturnType<typeof useDayReminders>

/** The shown day with its cards, and the week in the strip: what everything on the home screen works on. */
export function useDayReminders(onRefused: (message: string) => void) {
  const { weekSpan, daySpan, ...reminds } = useReminds(onRefused)

  const { clock, today, refreshClock } = useDayClock((day) => {
    const { reminds: all = [] } = known(day) ?? known(currenTime.value) ?? {}
    return daySchedule(all, day, clock.value.tz).cards
  })

  const currenTime = ref(today.value)
  /** the day that was asked for: its reminders may still be on their way */
  const wantedDay = ref(today.value)
  /** A new day has begun that could not be read yet: the one before is still on show, though nobody has asked for it. */
  const isLeftOver = ref(false)
  /** a day of the week in the strip */
  const weekDay = ref(today.value)
  /** there is nothing to show yet, because the last try has failed */
  const isFailed = ref(false)
  let tries = 0
  /** days that were asked for */
  let wishes = 0

  /** the day's cards in their order, before the member filter */
  const baseRemndList = shallowRef<ShownCard[]>([])
  /** names of the members with reminders on that day */
  const linkList = shallowRef<string[]>([])
  const choice = shallowRef(readScreenChoice())
  /** the only person whose cards show */
  const memberName = computed(() => memberOf(linkList.value, choice.value))
  const nameOf = (remind: Remind) => personOf(remind, accountId() ?? '')
  const ofMember = <One extends Remind>(all: readonly One[], name = memberName.value): readonly One[] =>
    name === undefined ? all : all.filter((remind) => nameOf(remind) === name)
  const remindList = computed(() => ofMember(baseRemndList.value))
  /** A hand is at work: the order follows when it rests. */
  const isOrderKept = ref(false)
  /** rises with each build of a day's cards */
  const builds = ref(0)
  /** the day is known, and nothing is due on it; it tells of no change */
  const changeReminderFlag = computed(() => builds.value > 0 && remindList.value.length === 0)

  // The doses show first.
  const isWhole = useWhole()
  /** the days in the strip, each with its status once its reminders are known */
  const weekList = computed<StripDay[]>(() => {
    const days = buildWeekDates(weekDay.value, today.value)
    const span = known(days[0]!.formatTime)
    if (!span || !isWhole.value) return days
    const { now, tz } = clock.value
    const shown = [...ofMember(span.reminds)]
    return days.map((day) => ({ ...day, ...evaluateDay(shown, day.formatTime, now, tz) }))
  })

  /** The statuses of other days, for the calendar. They come from records of their own. */
  async function readStatuses(begin: string, end: string): Promise<((day: string) => DayStatus) | undefined> {
    const span = await reminds.getAllList(begin, end)
    if (!span) return undefined
    const { now, tz } = clock.value
    const shown = [...ofMember(span.reminds)]
    return (day) => evaluateDay(shown, day, now, tz).dayStatus
  }

  const { withPicture, fetchPictures } = useCardPictures((image, customImg) =>
    changeCards((card) => card.image === image, { customImg }),
  )

  const known = (day: string) => [weekSpan.value, daySpan.value].find((span) => covers(span, day))

  /** The cards of a day, also when another one is shown by now. */
  function cardsOf(wanted: string): readonly DayCard[] {
    if (wanted === currenTime.value) return remindList.value
    const { cards, linkList: names } = daySchedule(known(wanted)?.reminds ?? [], wanted, clock.value.tz, { nameOf })
    return ofMember(cards, memberOf(names, choice.value))
  }

  function build(span: RemindSpan, day: string): void {
    refreshClock()
    if (day !== currenTime.value) isLeftOver.value = false
    const shown = day === currenTime.value ? baseRemndList.value : []
    daySpan.value = span
    currenTime.value = day
    const schedule = daySchedule(span.reminds, day, clock.value.tz, { nameOf })
    linkList.value = schedule.linkList
    const cards = schedule.cards.map(withPicture)
    if (isOrderKept.value && shown.length)
      baseRemndList.value = inPlaceOf(shown, withTakenBack(shown, cards, span, day))
    else getScreenType(cards)
    void fetchPictures()
    isFailed.value = false
    builds.value++
  }

  /** Puts cards into the chosen order: new ones, or those of the day again. */
  function getScreenType(cards: ShownCard[] = baseRemndList.value): void {
    choice.value = readScreenChoice()
    const name = memberName.value
    if (name && !choice.value.name) {
      nameMember(name)
      choice.value = { ...choice.value, name }
    }
    const present = cards.filter(({ isGone }) => !isGone)
    baseRemndList.value = orderCards(present, choice.value.sortMode, currenTime.value, clock.value.now)
  }

  /**
   * Shows the week of a day and reads its reminders anew; the cards follow when their day lies there. False when the
   * reminders could not be read: then strip and cards stay as they were.
   */
  async function getWeekList(day: string = wantedDay.value): Promise<boolean> {
    const own = ++tries
    weekDay.value = day
    const isRead = await readWeek(day)
    if (!isRead && own === tries) isFailed.value = !builds.value
    return isRead
  }

  async function readWeek(day: string, options?: GetOptions): Promise<boolean> {
    const week = buildWeekDates(day, today.value)
    const span = await reminds.getAllList(week[0]!.formatTime, week[6]!.formatTime, options)
    if (!span) return false
    // Replies come in any order, and another week or day may be wanted by now.
    const isNewer = (held: RemindSpan | undefined) => held?.begin !== span.begin || held.order < span.order
    if (covers(span, weekDay.value) && isNewer(weekSpan.value)) weekSpan.value = span
    if (covers(span, wantedDay.value) && isNewer(daySpan.value)) build(span, wantedDay.value)
    return true
  }

  /** Reads the week in the strip and the shown day anew, and moves neither. False when something could not be read. */
  async function readAgain(options?: GetOptions): Promise<boolean> {
    const isInStrip = buildWeekDates(weekDay.value, today.value).some(
      ({ formatTime }) => formatTime === wantedDay.value,
    )
    const days = isInStrip ? [wantedDay.value] : [weekDay.value, wantedDay.value]
    return (await Promise.all(days.map((day) => readWeek(day, options)))).every(Boolean)
  }

  /** Shows a day and reads its reminders anew. False when they could not be read. */
  async function openDay(day: string): Promise<boolean> {
    const own = ++wishes
    wantedDay.value = day
    const span = known(day)
    if (span) build(span, day)
    const isRead = await getWeekList(day)
    if (own !== wishes) return isRead
    // What was asked for shows, be it the day before: something new may lie there.
    if (isRead) isLeftOver.value = false
    else wantedDay.value = currenTime.value
    return isRead
  }

  /** The user chooses a day: it shows at once when its reminders are at hand. */
  async function changeDayRemind(day: string): Promise<void> {
    if (day === currenTime.value) isLeftOver.value = false
    const span = known(day)
    if (!span) return void (await openDay(day))
    wishes++
    wantedDay.value = day
    build(span, day)
  }

  /** A new day begins on the screen, as soon as it can be read. */
  function beginDay(): void {
    isLeftOver.value = builds.value > 0 && currenTime.value !== today.value
  }

  /** Who wants to take this morning's dose would tick off yesterday's. */
  const whyNot = () =>
    isLeftOver.value ? `今天的用药还没读取到，这里是${monthDayLabel(currenTime.value)}的，请稍候再打卡` : undefined

  /** A reminder has changed, by a clock-in for one: records, card and the strip follow, the order stays. */
  function changeRemind(id: number, change: (remind: Remind) => Remind, clocked?: Dose): void {
    refreshClock()
    reminds.changeRemind(id, change)
    const day = currenTime.value
    baseRemndList.value = baseRemndList.value.flatMap((card) => {
      if (card.id !== id) return card
      const remind = change(card)
      const built = dayCard(remind, day, clock.value.tz, clocked?.day === day ? clocked.storedTime : undefined)
      const changed = changedCard(card, remind, day, built)
      // A dose of it may have been taken since it was gone.
      if (changed) return { ...card, ...changed, isGone: false }
      return isOrderKept.value ? goneCard(card) : []
    })
  }

  function changeCards(test: (card: ShownCard) => boolean, fields: Partial<ShownCard>): void {
    baseRemndList.value = baseRemndList.value.map((card) => (test(card) ? { ...card, ...fields } : card))
  }

  /** Another account is in use: its reminders are still to be read. */
  function forget(): void {
    reminds.forget()
    baseRemndList.value = []
    linkList.value = []
    isLeftOver.value = false
    builds.value = 0
    isFailed.value = false
  }

  return {
    today,
    now: computed(() => clock.value.now),
    currenTime,
    wantedDay,
    baseRemndList,
    remindList,
    linkList,
    builds,
    changeReminderFlag,
    isFailed,
    weekList,
    weekReminds: () => weekSpan.value?.reminds ?? [],
    isReading: reminds.isReading,
    memberName,
    /** the view that the user has chosen for the cards */
    isView: computed(() => choice.value.isView),
    cardsOf,
    readStatuses,
    refreshClock,
    getScreenType,
    getWeekList,
    readAgain,
    openDay,
    changeDayRemind,
    changeRemind,
    isOrderKept,
    beginDay,
    isLeftOver: readonly(isLeftOver),
    whyNot,
    forget,
  }
}

/** New cards, and beside them what was just taken back and is not planned any more: a slip can still be mended. */
function withTakenBack(shown: ShownCard[], cards: ShownCard[], { reminds }: RemindSpan, day: string): ShownCard[] {
  const all = new Map(cards.map((card) => [card.id, card]))
  for (const card of shown) {
    const remind = reminds.find(({ id }) => id === card.id)
    const built = all.get(card.id)
    const changed = remind && changedCard(card, remind, day, built)
    if (changed && changed !== built) all.set(card.id, { ...card, ...changed })
  }
  return [...all.values()]
}

/** New cards in the places of the shown ones: what is gone leaves its room, and what was added follows. */
function inPlaceOf(shown: ShownCard[], cards: ShownCard[]): ShownCard[] {
  const present = new Map(cards.map((card) => [card.id, card]))
  const places = new Set(shown.map(({ id }) => id))
  return [...shown.map((card) => present.get(card.id) ?? goneCard(card)), ...cards.filter(({ id }) => !places.has(id))]
}
