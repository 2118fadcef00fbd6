import { onActivated, ref } from 'vue'
import { arrival } from '@/shell/navigation/arrival.ts'
import { hasWaited } from '@/shell/root/keptAlive.ts'

/** Errands on the way: whoever comes back from one goes on with the form that he has left. */
const errands = ['/addCase', '/login']

/** A number that changes with each visit that begins anew: the key of the form on a screen that is kept alive. */
export function useFreshVisit() {
  const visit = ref(0)
  onActivated(() => {
    // After a reload on the way nothing is left of it.
    if (!visit.value || !(hasWaited() || errands.includes(arrival.from))) visit.value++
  })
  return visit
}
