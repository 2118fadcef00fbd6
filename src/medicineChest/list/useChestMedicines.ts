import { computed } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { Medicine, ShareChestInfo } from '@/contract/medicine.ts'
import { $get } from '@/shell/backend/http.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { today } from '@/shell/time/now.ts'
import { isShared } from '../chests/chestRules.ts'

/** What a list shows of a chest of the user's own, or of all his medicines, and of one that others share with him. */
interface Sources {
  own: () => Promise<Reply<Medicine[]>>
  shared: (info: ShareChestInfo) => readonly Medicine[]
}

/**
 * The medicines of a list beside the chest tab, and the reminders that tell which of them are in use. Whether the chest is
 * shared decides how they are read.
 */
export function useChestMedicines(chestId: () => Id | undefined, { own, shared }: Sources) {
  const reminds = useReading(() => $get('/remind/getRemindList1', { clockDate: today.value }))
  const chests = useReading(() => $get('/medicine/getMedicineChestList'))
  const chest = computed(() => chests.data?.find(({ id }) => sameId(id, chestId())))

  const medicines = useReading(async (): Promise<Reply<Medicine[]>> => {
    if (Number(chestId()) && !chests.data) throw new Error('Whether the chest is shared is not known')
    if (!chest.value || !isShared(chest.value)) return own()
    const { id } = chest.value
    const reply = await $get('/medicine/getShareMedicineChestInfo', { medicineChestId: id }, { saysGone: true })
    return isSuccess(reply) ? { code: 200, data: [...shared(reply.data)] } : reply
  })

  async function read(): Promise<void> {
    void reminds.read()
    await chests.read()
    await medicines.read()
  }

  return { chests, chest, medicines, reminds, read }
}
