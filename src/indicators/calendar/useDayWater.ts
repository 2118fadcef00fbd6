/*
 * Reads the drinking record of the chosen day and sums it up as number of cups, target and last
 * cup. A change of day starts a new read; the first one is left to the caller, through `water`.
 */
import { computed, watch } from 'vue'
import type { Ref } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { sortCups, takeNumOf } from '@/domain/water.ts'
import { $get } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'

/** The user's cups of water on the chosen day. */
export function useDayWater(chosenDay: Readonly<Ref<string>>) {
  const water = useReading(async () => {
    // Taken before the request, so that a late reply carries the day it was asked for and
    // `waterData` can tell it from the present one.
    const day = chosenDay.value
    const reply = await $get('/drink/getDrinkInfo', { clockDate: day })
    return isSuccess(reply) ? { ...reply, data: { day, drink: reply.data } } : reply
  })
  watch(chosenDay, () => void water.read())

  /** Undefined until those of this day are there. */
  const waterData = computed(() => {
    const { day, drink } = water.data ?? {}
    if (day !== chosenDay.value) return undefined
    const cups = sortCups(drink?.clockList ?? [])
    return { clockNum: cups.length, drinkTarget: drink ? takeNumOf(drink) : 0, drinkRecord: cups.at(-1) }
  })
  return { waterData, water }
}
