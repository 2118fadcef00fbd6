import { onBeforeUnmount, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'

/** For a celebration that never reports its end. */
const longest = 4200

/**
 * The cards of the shown day whose last dose was just taken, the latest last. They make room when they have celebrated,
 * and not while the hand is still ticking off others.
 */
export function useCelebration(currenTime: Readonly<Ref<string>>, isQuiet: Readonly<Ref<boolean>>) {
  const celebrating = shallowRef<readonly number[]>([])
  const timers = new Map<number, number>()
  const over = new Set<number>()

  function endCelebration(remindId: number): void {
    window.clearTimeout(timers.get(remindId))
    timers.delete(remindId)
    over.delete(remindId)
    if (celebrating.value.includes(remindId)) celebrating.value = celebrating.value.filter((id) => id !== remindId)
  }

  function clockAnimateEnd(remindId: number): void {
    if (isQuiet.value) endCelebration(remindId)
    else over.add(remindId)
  }

  function celebrate(remindId: number): void {
    endCelebration(remindId)
    celebrating.value = [...celebrating.value, remindId]
    timers.set(
      remindId,
      window.setTimeout(() => clockAnimateEnd(remindId), longest),
    )
  }

  watch(isQuiet, (isNow) => isNow && [...over].forEach(endCelebration), { flush: 'sync' })

  const endAll = () => [...timers.keys()].forEach(endCelebration)
  watch(currenTime, endAll, { flush: 'sync' })
  onBeforeUnmount(endAll)

  return { celebrating, celebrate, clockAnimateEnd, endCelebration }
}
