import { computed, reactive } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Medicine, ShareChestInfo } from '@/contract/medicine.ts'
import { $get } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { getUploadErrorLog } from '@/shell/backend/usage.ts'
import { useReading } from '@/shell/backend/useReading.ts'
import { listing } from '../list/listedMedicine.ts'
import type { ListedMedicine } from '../list/listedMedicine.ts'

const readShared = (medicineChestId: Id) =>
  useReading<ShareChestInfo>(
    () => $get('/medicine/getShareMedicineChestInfo', { medicineChestId }),
    (reply) => getUploadErrorLog({ ...reply, medicineChestId }),
  )

/** The counts of the chests follow a move with a delay: waits before each look, in ms. */
const looks = [1200, 1500, 1500]

/** The records behind the medicine chest. Everything on the screen follows them. */
export function useRecords() {
  const chests = useReading(() => $get('/medicine/getMedicineChestList'), getUploadErrorLog)
  /** the user's own, whatever chest they lie in */
  const medicines = useReading(() => $get('/medicine/findByCategory'))
  const reminds = useReading(() => $get('/remind/getRemindList1', { clockDate: today.value }))
  const categories = useReading(() => $get('/medicine/getCategoryList'), getUploadErrorLog)
  const advice = useReading(() => $get('/medicine/getAdviseMedicineList'))
  /** medicines, categories and members of the shared chests that were shown, by chest id */
  const shared = reactive(new Map<string, ReturnType<typeof readShared>>())

  const sharedChest = (id: Id) => shared.get(String(id))
  function readSharedChest(id: Id): Promise<boolean> {
    const known = sharedChest(id) ?? readShared(id)
    shared.set(String(id), known)
    return known.read()
  }

  const toListed = computed(() => listing({ today: today.value, reminds: reminds.data, chests: chests.data }))
  const toList = (list: readonly Medicine[]): ListedMedicine[] => list.map(toListed.value)
  const own = computed(() => medicines.data && toList(medicines.data))

  /** What is stored shows at once, before it is read again. */
  function changeMedicines(by: (list: Medicine[]) => Medicine[]): void {
    medicines.change(by)
    for (const chest of shared.values()) chest.change((info) => ({ ...info, medicineList: by(info.medicineList) }))
  }

  function forget(): void {
    for (const records of [chests, medicines, reminds, categories, advice]) records.forget()
    shared.clear()
  }

  async function followCount(chestId: Id, expected: number): Promise<void> {
    for (const wait of looks) {
      await new Promise((resolve) => window.setTimeout(resolve, wait))
      if (!(await chests.read())) return
      const chest = chests.data?.find(({ id }) => sameId(id, chestId))
      if (Number(chestId) && !(chest && chest.medicineCount < expected)) return
    }
  }

  return {
    chests,
    medicines,
    reminds,
    categories,
    advice,
    sharedChest,
    readSharedChest,
    toList,
    own,
    changeMedicines,
    followCount,
    forget,
  }
}
export type Records = ReturnType<typeof useRecords>
