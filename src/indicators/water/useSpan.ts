import { computed, watch } from 'vue'
import type { Drink, DrinkDay } from '@/contract/drink.ts'
import type { Reply } from '@/contract/core.ts'
import { isSuccess } from '@/contract/core.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { countOf } from './waterStats.ts'
import type { WaterCount } from './waterStats.ts'

/** A day of a statistics view. */
export interface StatDay extends WaterCount {
  /** YYYY-MM-DD, where the backend tells it */
  createTime?: string
}

/** The days of a view, read anew for each span of time. What was read for another one never shows. */
export function useSpan(
  drink: () => Drink | null,
  span: () => readonly [begin: string, end: string],
  request: (query: {
    drinkId: number
    beginTime: string
    endTime: string
  }) => Promise<Reply<Omit<DrinkDay, 'createTime'>[]>>,
) {
  const reading = useReading<StatDay[]>(async () => {
    const [beginTime, endTime] = span()
    const reply = await request({ drinkId: drink()!.id, beginTime, endTime })
    return isSuccess(reply) ? { ...reply, data: (reply.data ?? []).map((day) => ({ ...day, ...countOf(day) })) } : reply
  })
  watch(
    () => [drink()?.id, ...span()].join(),
    () => {
      reading.forget()
      if (drink()) void reading.read()
    },
    { immediate: true },
  )
  /** Whoever has no record has drunk nothing that anybody knows of. */
  return { reading, days: computed(() => (drink() ? reading.data : [])) }
}
