import { shallowRef } from 'vue'
import type { Drink, DrinkClock } from '@/contract/drink.ts'
import { dayOf } from '@/domain/days.ts'
import type { WaterDay } from '@/domain/water.ts'
import { $read } from '@/shell/backend/http.ts'
import type { GetOptions } from '@/shell/backend/http.ts'

/** Whose water: the account of a linked member, or the empty text for the user's own. */
export type Owner = string

export interface DrinkRecord {
  drink: Drink
  order: number
  /** the days that were read, by their date */
  days: Readonly<Record<string, WaterDay & { order: number }>>
}

/** The water records behind the tab, the week and the calendar. A late answer changes only what it was asked for. */
export function useDrinkRecords() {
  const records = shallowRef<Readonly<Record<Owner, DrinkRecord>>>({})
  /** Requests and changes are counted: what is older never replaces what is newer. */
  let count = 0
  let forgotten = 0
  const changed = new Map<Owner, number>()

  /** What was on its way while the record changed is read again. */
  async function readFresh<Data>(
    owner: Owner,
    read: () => Promise<Data | undefined>,
  ): Promise<{ data: Data; order: number } | undefined> {
    const order = ++count
    const data = await read()
    if (data === undefined || order < forgotten) return undefined
    return order < (changed.get(owner) ?? 0) ? readFresh(owner, read) : { data, order }
  }

  function keep(owner: Owner, drink: Drink, read: Record<string, Partial<WaterDay>>, order: number): void {
    const record = records.value[owner]
    const days = { ...record?.days }
    for (const [day, { clockList = [], drinkTarget }] of Object.entries(read)) {
      const known = days[day]
      if (known && known.order > order) continue
      days[day] = { clockList, drinkTarget: drinkTarget ?? known?.drinkTarget ?? 0, order }
    }
    const latest = record && record.order > order ? record : { drink, order }
    records.value = { ...records.value, [owner]: { drink: latest.drink, order: latest.order, days } }
  }

  const ofAccount = (owner: Owner) => owner && { userId: owner }

  /** The settings with the cups of a day. Null: the account has none; undefined: they can't be read. */
  async function getWaterData(owner: Owner, day: string, options?: GetOptions): Promise<Drink | null | undefined> {
    const read = await readFresh(owner, () =>
      $read('/drink/getDrinkInfo', { clockDate: day, ...ofAccount(owner) }, options),
    )
    if (!read?.data) return read && null
    const { clockList, ...drink } = read.data
    keep(owner, drink, { [day]: { clockList } }, read.order)
    return drink
  }

  /** Cups and targets of a span of days. False when they can't be read. */
  async function getDays(owner: Owner, beginTime: string, endTime: string, options?: GetOptions): Promise<boolean> {
    const drinkId = records.value[owner]?.drink.id
    if (drinkId === undefined) return false
    const read = await readFresh(owner, () =>
      $read('/drink/getClockListByDate', { drinkId, beginTime, endTime, ...ofAccount(owner) }, options),
    )
    const record = records.value[owner]
    if (!read || !record) return false
    const days = read.data.map(({ createTime, clockList, drinkTarget }) => [
      dayOf(createTime),
      { clockList, drinkTarget: Number(drinkTarget) || 0 },
    ])
    keep(owner, record.drink, Object.fromEntries(days), read.order)
    return true
  }

  /** The backend has changed the cups of a day. */
  function changeDay(owner: Owner, day: string, change: (cups: readonly DrinkClock[]) => DrinkClock[]): void {
    const record = records.value[owner]
    if (!record) return
    const order = ++count
    changed.set(owner, order)
    keep(owner, record.drink, { [day]: { clockList: change(record.days[day]?.clockList ?? []) } }, order)
  }

  /** The user's own settings are others now. */
  function changeDrink(drink: Drink): void {
    const order = ++count
    changed.set('', order)
    keep('', drink, {}, order)
  }

  /** Another account is in use: neither what was read nor what is still on its way is its own. */
  function forget(): void {
    forgotten = ++count
    records.value = {}
  }

  return { records, getWaterData, getDays, changeDay, changeDrink, forget }
}
