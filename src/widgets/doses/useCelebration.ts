import { onBeforeUnmount, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'

/** For a celebration that never reports its end. */
const longest = 4200

/** The cards of the shown day whose last dose was just taken, the latest last, until they have celebrated. */
export function useCelebration(currenTime: Readonly<Ref<string>>) {
  const celebrating = shallowRef<readonly number[]>([])
  const timers = new Map<number, number>()

  function endCelebration(remindId: number): void {
    window.clearTimeout(timers.get(remindId))
    timers.delete(remindId)
    if (celebrating.value.includes(remindId)) celebrating.value = celebrating.value.filter((id) => id !== remindId)
  }

  function celebrate(remindId: number): void {
    endCelebration(remindId)
    celebrating.value = [...celebrating.value, remindId]
    timers.set(
      remindId,
      window.setTimeout(() => endCelebration(remindId), longest),
    )
  }

  const endAll = () => [...timers.keys()].forEach(endCelebration)
  watch(currenTime, endAll, { flush: 'sync' })
  onBeforeUnmount(endAll)

  return { celebrating, celebrate, endCelebration }
}
