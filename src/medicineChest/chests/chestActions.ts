/*
 * Decides what a user can do with a medicine chest and carries it out. `chestMenu` offers the
 * entries that fit the chest's owner and state; `changeChest` takes the chosen action, looks up
 * its question, request and log entry in `changes`, and goes through them in that order. Renaming
 * appears in the menu but is not handled here.
 */
import { sameId } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { MedicineChest } from '@/contract/medicine.ts'
import { logChest } from '@/shell/records/activityLog.ts'
import { $post } from '@/shell/backend/http.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { isDone } from './chestRequests.ts'
import { canShareMore, isShared } from './chestRules.ts'

/** What the user can do with a chest beside giving it another name: make it shared or private, delete it, leave it. */
export type ChestAction = 'setting' | 'cancel' | 'delete' | 'logout'

/** The actions that a chest has for the user, as entries of a menu. */
export function chestMenu(chest: MedicineChest, chests: readonly MedicineChest[], cancelText = '取消分享') {
  const account = accountId()
  const isOwn = sameId(chest.createBy, account)
  // Listed in menu order. The owner of a private chest sees edit, delete and, while more may be
  // shared, the entry for sharing; the owner of a shared one sees edit and cancel, so sharing has
  // to end before deletion is offered. Anyone else sees edit and leave.
  const items: { name: ChestAction | 'edit'; text: string; isDanger?: boolean; isOffered: boolean }[] = [
    { name: 'edit', text: '编辑名称', isOffered: true },
    { name: 'setting', text: '设置共享', isOffered: isOwn && !isShared(chest) && canShareMore(chests, account) },
    { name: 'cancel', text: cancelText, isOffered: isOwn && isShared(chest) },
    { name: 'delete', text: '删除药箱', isDanger: true, isOffered: isOwn && !isShared(chest) },
    { name: 'logout', text: '退出药箱', isDanger: true, isOffered: !isOwn },
  ]
  return items.filter(({ isOffered }) => isOffered)
}

interface Change {
  question: string
  request: (id: Id) => Promise<{ data: Reply<unknown> }>
  /**
   * Left out where an action writes no entry from here, as with cancelling and deleting.
   */
  log?: (chest: MedicineChest) => void
}

/**
 * The `Record` type makes a new action fail to compile until it has its entry.
 */
const changes: Record<ChestAction, Change> = {
  setting: {
    question: '确定将该药箱设置为共享?',
    request: (id) => $post('/medicine/updateMedicineChestType', { id, type: 2 }),
    log: ({ id, createBy }) => logChest({ id }, 'shared', { operatorName: createBy }),
  },
  cancel: {
    question: '确定将该药箱取消共享?',
    // This id goes in the third argument of `$post`; the other requests pass theirs in the second.
    request: (medicineChestId) => $post('/medicine/cancelShareMedicineChest', {}, { medicineChestId }),
  },
  delete: {
    question: '确定【删除】药箱吗?<br>删除后，将无法恢复',
    request: (id) => $post('/medicine/deleteMedicineChest', { id }),
  },
  logout: {
    question: '确定退出该药箱?',
    request: (medicineChestId) => $post('/medicine/deleteMedicineUser', { medicineChestId, userId: accountId() ?? '' }),
    log: ({ id }) => logChest({ id }, 'memberLeft'),
  },
}

/**
 * One flag for the whole module: while a request is running, a further change, to whatever chest,
 * returns false without a question.
 */
let isBusy = false

/** Asks first. Resolves to whether it is done; a failure has been told. */
export async function changeChest(
  action: ChestAction,
  chest: MedicineChest,
  question = changes[action].question,
): Promise<boolean> {
  const confirmButtonClass = action === 'delete' || action === 'logout' ? 'danger' : ''
  // Declining the question also gives false, so the caller can't tell it from a failure.
  if (isBusy || !(await $modalOverlay.confirm({ message: question, confirmButtonClass }))) return false
  isBusy = true
  const done = await isDone(changes[action].request(chest.id))
  isBusy = false
  if (!done) return false
  // Comes after the check above, so the log holds only changes that went through.
  changes[action].log?.(chest)
  return true
}
