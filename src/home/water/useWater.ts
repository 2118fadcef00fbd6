import { computed, ref, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import { buildWeekDates } from '@/domain/dayStatus.ts'
import type { DayStatus, StripDay } from '@/domain/dayStatus.ts'
import { evaluateWaterDay, newDrink, takeNumOf } from '@/domain/water.ts'
import type { WaterDay } from '@/domain/water.ts'
import { $post, $read, postUnseen } from '@/shell/backend/http.ts'
import type { GetOptions } from '@/shell/backend/http.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import type { HomeTab } from '../page/ListBar.vue'
import type { DayReminders } from '../schedule/useDayReminders.ts'
import { useCups } from './useCups.ts'
import { useDrinkRecords } from './useDrinkRecords.ts'
import type { Owner } from './useDrinkRecords.ts'
import { chosenMembers, oneself, ownerOf, waterMembers } from './waterMembers.ts'
import type { WaterMember } from './waterMembers.ts'

const unseen = { isUnseen: true }
const unknown = { dayStatus: 0, weekMark: 'none' } as const

/** One person's water on the shown day. */
export interface WaterCard {
  member: WaterMember
  owner: Owner
  drink: Drink
  /** the shown day; undefined: still on its way */
  known?: WaterDay
}

export type Water = ReturnType<typeof useWater>

/**
 * The water tab of the home screen, which works on the same shown day as its reminders. At the start only the user's own
 * record is read, once the first cards are there; the other members follow when the tab is opened.
 */
export function useWater(day: DayReminders, tab: Ref<HomeTab>) {
  const { currenTime, today, now, builds } = day
  const drinks = useDrinkRecords()
  const { records, getWaterData, getDays } = drinks
  const cups = useCups(drinks)

  const memberList = shallowRef<readonly WaterMember[]>()
  const own = computed(() => records.value['']?.drink)
  const chosen = computed(() =>
    memberList.value ? chosenMembers(memberList.value, own.value?.drinkUser ?? '') : [oneself],
  )
  const cards = computed(() =>
    chosen.value.flatMap((member): WaterCard[] => {
      const owner = ownerOf(member)
      const record = records.value[owner]
      return record ? [{ member, owner, drink: record.drink, known: record.days[currenTime.value] }] : []
    }),
  )
  const shownId = ref<Id>()
  const waterCardIndex = computed(() =>
    Math.max(
      0,
      cards.value.findIndex(({ member }) => sameId(member.id, shownId.value)),
    ),
  )
  const waterData = computed(() => cards.value[waterCardIndex.value])
  /** an empty text while it isn't known */
  const clockNum = computed(() => waterData.value?.known?.clockList.length ?? '')

  const statusOf = (owner: Owner, date: string) => {
    const record = records.value[owner]
    return record && evaluateWaterDay(record.drink, record.days[date], date, now.value)
  }
  const weekList = computed<StripDay[]>(() => {
    const owner = waterData.value?.owner ?? ''
    return day.weekList.value.map((each) => ({ ...each, ...(statusOf(owner, each.formatTime) ?? unknown) }))
  })

  /** The statuses of a span of days for the calendar. */
  async function readStatuses(begin: string, end: string): Promise<((date: string) => DayStatus) | undefined> {
    const owner = waterData.value?.owner ?? ''
    return (await getDays(owner, begin, end)) ? (date) => statusOf(owner, date)?.dayStatus ?? 0 : undefined
  }

  /** the settings are open */
  const waterVisible = ref(false)
  const isFailed = ref(false)
  let loadedOn = ''
  let loading: Promise<boolean> | undefined

  /**
   * Reads the user's record, or makes the first one, and what the tab shows. False when it can't be read. After a save it is
   * unseen, as all that nobody has asked for: words of its failure would take the place of those about the save.
   */
  function SetWaterData(options?: GetOptions): Promise<boolean> {
    if (loading) return loading
    const isWanted = () => loading === own
    const own: Promise<boolean> = load(isWanted, options).finally(() => isWanted() && (loading = undefined))
    return (loading = own)
  }

  /** `isWanted`: no other account has come meanwhile. */
  async function load(isWanted: () => boolean, options?: GetOptions): Promise<boolean> {
    const date = today.value
    isFailed.value = false
    const found = await getWaterData('', date, options)
    const drink = found ?? (found === null && isWanted() ? await addDrink() : undefined)
    if (!isWanted()) return false
    isFailed.value = !drink
    if (!drink) return false
    loadedOn = date
    void drinkTargetRecord(drink)
    // Another phone may have changed the times of which this one reminds.
    void import('@/shell/phoneEntries/followRecords.ts').then(({ followWater }) => followWater(drink)).catch(() => {})
    if (tab.value === '2' || memberList.value) void getTakeUserList()
    return true
  }

  async function addDrink(): Promise<Drink | undefined> {
    const response = await $post('/drink/addDrink', newDrink).catch(() => undefined)
    const drink = isSuccess(response?.data) ? response.data.data : undefined
    if (drink) drinks.changeDrink(drink)
    return drink
  }

  /** A day keeps the target that it had, also when there are more or fewer drink times later. */
  async function drinkTargetRecord(drink: Drink): Promise<void> {
    const week = buildWeekDates(today.value, today.value)
    if (!(await getDays('', week[0]!.formatTime, week[6]!.formatTime, unseen))) return
    const drinkTarget = takeNumOf(drink)
    if (!drinkTarget || records.value['']?.days[today.value]?.drinkTarget) return
    const response = await postUnseen('/drink/drinkTargetRecord', { drinkId: drink.id, drinkTarget })
    if (isSuccess(response?.data)) refreshWidgetCard('water')
  }

  async function getTakeUserList(options: GetOptions = unseen): Promise<void> {
    const takeUsers = await $read('/remind/takeUserList', {}, options)
    if (!takeUsers) return
    memberList.value = waterMembers(takeUsers)
    await loadCards(options)
  }

  const loadCards = (options?: GetOptions) =>
    Promise.all(chosen.value.map((member) => getWaterData(ownerOf(member), currenTime.value, options)))

  /** The shown card and its week anew: a member may have drunk meanwhile. */
  async function getWaterInfo(): Promise<void> {
    const owner = waterData.value?.owner ?? ''
    await getWaterData(owner, currenTime.value)
    const week = day.weekList.value
    await getDays(owner, week[0]!.formatTime, week.at(-1)!.formatTime)
  }

  /** A cup may have been counted on a card or watch. The iOS shell has none for water. */
  const clockInUpdate = () => void (useAppStore().isIOS || getWaterInfo())

  /** A cup belongs to the moment of its tap: just after midnight the new day has to show first, or the cup would be missing. */
  function drinkClockIn(): Promise<void> {
    day.refreshClock(true)
    return cups.drinkClockIn()
  }

  /** A tag for water was touched: it means the user himself, and today. */
  async function openFromTag(isClock: boolean): Promise<void> {
    tab.value = '2'
    await hasBegun()
    if (!own.value && !(await SetWaterData())) return
    shownId.value = chosen.value.find((member) => !ownerOf(member))?.id
    void day.changeDayRemind(today.value)
    if (isClock) await cups.clockInFromTag()
  }

  /** A start on this very screen has its login once the first cards are there, or have failed. */
  const hasBegun = () =>
    new Promise<void>((resolve) => {
      const isReady = () => builds.value > 0 || day.isFailed.value
      if (isReady()) resolve()
      else watch(isReady, () => resolve(), { once: true })
    })

  watch(
    tab,
    (opened) => {
      if (opened !== '2') return
      addRecord('首页喝水')
      if (!own.value) void SetWaterData()
      else if (!memberList.value) void getTakeUserList()
    },
    { immediate: true },
  )

  // What the tab shows is read when it is opened, and with each other day, week or member.
  watch(
    () => [tab.value, waterData.value?.owner, currenTime.value, day.weekList.value[0]!.formatTime, builds.value].join(),
    () => tab.value === '2' && waterData.value && void getWaterInfo(),
  )

  // The first cards wait for nothing of this. Without any, another account has come.
  watch(
    builds,
    (count) => {
      if (!count) forget()
      else if (loadedOn !== today.value) void SetWaterData()
    },
    { flush: 'sync', immediate: true },
  )

  function forget(): void {
    drinks.forget()
    memberList.value = shownId.value = undefined
    loadedOn = ''
    loading = undefined
  }

  /** Shows the cards of other members from now on. */
  async function confirmMember(members: readonly WaterMember[]): Promise<void> {
    const drink = own.value
    if (!drink) return
    const drinkUser = members.map(({ id }) => id).join(';')
    drinks.changeDrink({ ...drink, drinkUser })
    void loadCards()
    const response = await $post('/drink/updateDrinkUser', { id: drink.id, drinkUser }).catch(() => undefined)
    if (response && !isSuccess(response.data)) ToastError(response.data.msg)
    // One that was refused must not show, and what was read meanwhile may lack the one that is stored.
    void getWaterData('', today.value)
  }

  return {
    ...cups,
    drinkClockIn,
    own,
    memberList,
    chosen,
    cards,
    waterCardIndex,
    waterData,
    clockNum,
    weekList,
    isFailed,
    waterVisible,
    readStatuses,
    SetWaterData,
    clockInUpdate,
    openFromTag,
    getTakeUserList,
    confirmMember,
    changeDrink: drinks.changeDrink,
    /** Past the last card nothing moves. */
    show: (index: number) => void (shownId.value = cards.value[index]?.member.id ?? shownId.value),
  }
}
