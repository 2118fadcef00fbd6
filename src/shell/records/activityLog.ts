import type { Id } from '@/contract/core.ts'
import type { ActivityText, ShareMember } from '@/contract/sharing.ts'
import { caseActivityText, chestActivityText, concernedMember } from '@/domain/activityLines.ts'
import type { CaseEvent, ChestEvent, Concerned } from '@/domain/activityLines.ts'
import { postUnseen } from '../backend/http.ts'
import { accountId, accountNumber } from '../user/loginState.ts'
import { localStore } from '../state/storage.ts'

/**
 * Writes what the user did into the log of a shared chest or of a case, once the backend has answered the change:
 *
 *     logChest(chest, 'medicineAdded', { text: medicineName })
 *     logCase(caseId, 'visitDeleted', { text: visit.content })
 *     logCase(caseId, 'memberLeft', { member, operatorName: member.userId })        // the user removed him
 *     logChest({ id: chestId }, 'memberJoined', { operatorName: invitation.createBy })  // the user accepted it
 *
 * Nobody waits for it, and a lost entry is not tried again. A chest that is known to be private has no log. Several
 * medicines that are deleted at once are an entry each, several that are moved are one, their names joined by ";".
 */

interface Entry {
  /** whom the line is attributed to, where it is not the user */
  operatorName?: Id
  /** another member whom the entry is about */
  member?: Pick<ShareMember, 'userNickName' | 'nickName' | 'userNumId'>
}

export function logChest(
  chest: { id: Id; type?: number },
  event: ChestEvent,
  { operatorName, member, ...details }: Entry & Pick<ActivityText, 'text' | 'categoryName'> = {},
): void {
  if (chest.type !== undefined && Number(chest.type) !== 2) return
  void write(operatorName, event, member, (operator, concerned) =>
    postUnseen('/medicine/shareMedicineChestRecord', {
      medicineChestId: chest.id,
      operatorName: operator,
      operatorType: JSON.stringify(chestActivityText(event, details, concerned)),
    }),
  )
}

export function logCase(
  caseId: Id,
  event: CaseEvent,
  { operatorName, member, ...details }: Entry & Pick<ActivityText, 'text' | 'caseUser'> = {},
): void {
  void write(operatorName, event, member, (operator, concerned) =>
    postUnseen('/case/caseRecord', {
      caseId,
      operatorName: operator,
      operatorType: JSON.stringify(caseActivityText(event, details, concerned)),
    }),
  )
}

async function write(
  operatorName: Id | undefined,
  event: ChestEvent | CaseEvent,
  member: Entry['member'],
  post: (operator: Id, concerned: Concerned) => Promise<unknown>,
): Promise<void> {
  // Read before anything is waited for: the user may log out.
  const operator = operatorName ?? accountId() ?? ''
  const name = localStore.known('userName') ?? undefined
  const concerned = member ? concernedMember(member, event === 'memberLeft') : { name, number: await accountNumber() }
  await post(operator, concerned)
}
