/*
 * Reads the user's reminders and gives the drawer those of one medicine as rows. `load` sets the
 * medicine and the raw list; the rows are worked out anew when either of them or the date changes.
 */
import { computed, ref, shallowRef } from 'vue'
import type { Id } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { personOf } from '@/domain/takerOf.ts'
import { $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { displayTakeTimeString } from '@/shell/time/tzAdapterState.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { linkedReminds } from './linkedReminds.ts'

/** The reminders for the medicine in the drawer. While they are not read, or can't be, none show. */
export function useLinkedReminds() {
  const medicineId = ref<Id>('')
  const list = shallowRef<readonly Remind[]>([])

  async function load(id: Id): Promise<void> {
    // Loading the same medicine again keeps its rows until the answer comes.
    if (medicineId.value !== id) list.value = []
    medicineId.value = id
    const read = await $read('/remind/getRemindList1', { clockDate: today.value })
    // An answer that comes after another medicine was chosen is dropped, so it can't overwrite the
    // newer list.
    if (medicineId.value !== id) return
    const toShown = (remind: Remind) => ({
      ...remind,
      takeTime: displayTakeTimeString(remind.takeTime, remind.takeUser),
      nickName: personOf(remind, accountId() ?? ''),
    })
    list.value = read?.map(toShown) ?? []
  }

  return { reminds: computed(() => linkedReminds(medicineId.value, list.value, today.value)), load }
}
