import { isSuccess, isYes } from '@/contract/core.ts'
import type { Id, Reply, SuccessReply } from '@/contract/core.ts'
import type { Invitee } from '@/contract/sharing.ts'
import type { TakeUser, TakeUserBody } from '@/contract/takeUser.ts'
import { isLinked as hasAccount } from '@/domain/linkedAccount.ts'
import { $create } from '@/shell/backend/createOnce.ts'
import { $get, $post, $read } from '@/shell/backend/http.ts'
import { localStore, sessionFlags } from '@/shell/state/storage.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { isMobileNumber } from '@/shell/toast/validation.ts'

/** A member as the backend has kept it. */
export type SavedMember = TakeUserBody & { id: Id }

/** How far a save came. */
interface Outcome {
  /** what the backend has kept, even if a later step failed; absent when nothing was to be kept */
  saved?: SavedMember
  isDone: boolean
}

/** A refusal is told to the user. */
function accepted<Data>(reply: Reply<Data>): reply is SuccessReply<Data> {
  if (isSuccess(reply)) return true
  if (reply.msg) ToastSuccess(reply.msg)
  else ToastError(undefined)
  return false
}

function rememberLink(id: Id, account: string): void {
  sessionFlags.set('pendingLinkTakeUser', String(id))
  const phones = localStore.readJson('memberPhones')
  if (phones || !localStore.has('memberPhones')) localStore.writeJson('memberPhones', { ...phones, [id]: account })
}

/** Stored members who are just like a new one. Whoever has an account is somebody else. */
async function storedLike({ nickName, userCategory, avatar, birthday }: SavedMember): Promise<TakeUser[] | undefined> {
  const isAlike = (other: TakeUser) =>
    other.nickName === nickName &&
    Number(other.userCategory) === userCategory &&
    other.avatar === avatar &&
    (other.birthday || undefined) === birthday
  return (await $read('/remind/takeUserList'))?.filter(
    (other) => isAlike(other) && !isYes(other.isOneself) && !hasAccount(other),
  )
}

/**
 * Keeps a member (a new one has an empty `id`) where it `isChanged`, then asks the account, a phone or account number,
 * to be linked to it. Tells the user how each step went, and never rejects.
 */
export async function saveMember(member: SavedMember, isChanged: boolean, account: string): Promise<Outcome> {
  const invitee: Invitee = isMobileNumber(account) ? { phone: account } : { id: account }
  let saved: SavedMember | undefined
  try {
    if (account && !accepted(await $get('/remind/checkUser', invitee))) return { isDone: false }

    if (!member.id) {
      const reply = await $create('/remind/addTakeUser', { ...member, id: '' }, () => storedLike(member))
      if (!reply || !accepted(reply)) return { isDone: false }
      saved = { ...member, ...reply.data }
      ToastSuccess('新增成功')
    } else if (isChanged) {
      const { data: reply } = await $post('/remind/updateTakeUser', member)
      if (!accepted(reply)) return { isDone: false }
      saved = member
      ToastSuccess('修改成功')
    }
    if (!account) return { saved, isDone: true }

    const { id } = saved ?? member
    const { data: reply } = await $post('/remind/inviteFamilyUser', {}, { takeUser: id, ...invitee })
    if (!accepted(reply)) return { saved, isDone: false }
    ToastSuccess('关联通知已发出，请提醒亲友通知栏确认')
    if (id) rememberLink(id, account)
    return { saved, isDone: true }
  } catch (error) {
    console.error('a member could not be saved:', (error as Error).message)
    return { saved, isDone: false }
  }
}
