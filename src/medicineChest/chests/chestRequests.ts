import { isSuccess } from '@/contract/core.ts'
import type { Reply, SuccessReply } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import type { TakeUser } from '@/contract/takeUser.ts'
import { logChest } from '@/shell/records/activityLog.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $post, $read, mayHaveArrived, tellFailure } from '@/shell/backend/http.ts'
import { loginHolds } from '@/shell/backend/loginHolds.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'

/**
 * Whether a change of the chest was carried out. An ordinary refusal is told in the backend's words; any other failure was
 * told before. For a request by `postInDoubt`, `isStoredSo` looks whether that was done whose answer is lost.
 */
export async function isDone(
  request: Promise<{ data: Reply<unknown> }>,
  isStoredSo?: () => Promise<boolean>,
): Promise<boolean> {
  const reply = await request.then(
    ({ data }) => data,
    async (error) => {
      if (!isStoredSo || !mayHaveArrived(error)) return undefined
      if (await isStoredSo()) return { code: 200, data: null } as const
      tellFailure(error)
    },
  )
  if (reply && !isSuccess(reply) && !(await loginHolds({ isAction: true }))) return false
  return isStored(reply)
}

/** The same of a reply that is there. Screens that are kept alive hear of the change. */
export function isStored<Data>(reply: Reply<Data> | undefined): reply is SuccessReply<Data> {
  if (isSuccess(reply)) tellScreens('chest')
  else if (reply) ToastError(reply.msg)
  return isSuccess(reply)
}

export async function addChest(medicineChestName: string, type: 1 | 2): Promise<MedicineChest | undefined> {
  const reply = await $create('/medicine/addMedicineChest', { medicineChestName, type }, async () =>
    (await $read('/medicine/getMedicineChestList'))?.filter(
      (chest) => chest.medicineChestName === medicineChestName && Number(chest.type) === type,
    ),
  )
  return isStored(reply) ? { ...reply.data, medicineChestName, type } : undefined
}

export const renameChest = ({ id, type }: MedicineChest, medicineChestName: string): Promise<boolean> =>
  isDone($post('/medicine/updateMedicineChest', { id, medicineChestName, type }))

/** Takes family members into a shared chest, one after the other. Resolves to how many could not be added. */
export async function addMembers(chest: MedicineChest, members: readonly TakeUser[]): Promise<number> {
  let failures = 0
  for (const member of members) {
    const response = await $post('/medicine/chestBindUser', {
      medicineChestId: chest.id,
      userId: member.userId!,
    }).catch(() => undefined)
    if (isSuccess(response?.data)) {
      logChest(chest, 'memberJoined', { member: { userNickName: '', userNumId: '', ...member } })
    } else failures++
  }
  return failures
}
