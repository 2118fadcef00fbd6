import type { Id } from '@/contract/core.ts'
import type { ActivityText } from '@/contract/sharing.ts'
import { $post } from './http.ts'
import { accountId } from './loginState.ts'
import { localStore } from './storage.ts'

/**
 * What members of a shared chest or case read about its changes. Nobody waits for an entry, and its failure says nothing:
 *
 *     logInChest(chest.id, { type: 3, text: medicineName })
 *
 * It is attributed to the user. One about another member names him (`pushBy`, `userNumerId`), and an accepted invitation
 * is attributed to the `actor` who sent it.
 */
const entryOf = (activity: ActivityText, actor: Id | null) => ({
  operatorName: actor ?? '',
  operatorType: JSON.stringify({ userNumerId: localStore.known('accountNumberId') ?? '', ...activity } satisfies ActivityText),
})
const ignore = () => {}

/** Only a shared chest has a log. */
export function logInChest(medicineChestId: Id, activity: ActivityText, actor = accountId()): void {
  $post('/medicine/shareMedicineChestRecord', { medicineChestId, ...entryOf(activity, actor) }).catch(ignore)
}

/** Every case has one. */
export function logInCase(caseId: Id, activity: ActivityText, actor = accountId()): void {
  $post('/case/caseRecord', { caseId, ...entryOf(activity, actor) }).catch(ignore)
}
