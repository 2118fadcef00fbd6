import { isSuccess } from '@/contract/core.ts'
import type { Id, Reply } from '@/contract/core.ts'
import type { ChestActivity } from '@/contract/medicine.ts'
import type { Invitee, ShareMember } from '@/contract/sharing.ts'
import { caseActivityLines, chestActivityLines } from '@/domain/activityLines.ts'
import { logCase, logChest } from '@/shell/records/activityLog.ts'
import { $get, $post, isNotThere, postToShow } from '@/shell/backend/http.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { isDone } from '../chests/chestRequests.ts'

/** A chest or a case that several people share: both have members and a log, and differ in where these are kept. */
export interface Shared {
  title: string
  logTitle: string
  tip: string
  /** stands before the link that is sent to others */
  invitation: string
  isChest: boolean
  /** names it in an address */
  query: Record<string, string>
  /** undefined after a failure, which the user knows of; null: it is gone, or shared no longer */
  read: () => Promise<SharedContent | null | undefined>
  linesOf: typeof chestActivityLines
  /** undefined after a failure, which the user knows of; the same with an invitation */
  bind: (userId: Id) => Promise<Reply<null> | undefined>
  invite: (whom: Invitee) => Promise<Reply<null> | undefined>
  remove: (userId: Id) => Promise<boolean>
  /** empty where there is none */
  readLink: () => Promise<string>
  log: (event: 'memberJoined' | 'memberLeft', member: Person, operatorName?: Id) => void
}

export type Activity = Pick<ChestActivity, 'operatorName' | 'operatorType' | 'createTime'>
export type Person = Pick<ShareMember, 'userNickName' | 'nickName' | 'userNumId'>

export interface SharedContent {
  /** the creator first */
  userList: ShareMember[]
  activities: readonly Activity[]
}

type Answer = Promise<{ data: Reply<unknown> }>

async function dataOf<Data>(request: Promise<Reply<Data | null>>): Promise<Data | null | undefined> {
  const reply = await request.catch((error) => (isNotThere(error) ? null : undefined))
  if (reply && !isSuccess(reply)) ToastError(reply.msg)
  return reply && reply.data
}

const nameOf = (isChest: boolean) => (isChest ? '药箱' : '诊籍')

const texts = (isChest: boolean) => ({
  title: `${nameOf(isChest)}共享成员`,
  logTitle: `${nameOf(isChest)}动态`,
  tip: `${nameOf(isChest)}共享成员仅支持添加关联用户，用于管理共同${nameOf(isChest)}。`,
  invitation: `我在Dosiva创建了一个共享${nameOf(isChest)}快加入一起管理吧`,
  isChest,
})

const linkOf = (request: Answer): Promise<string> =>
  request.then(
    ({ data: reply }) => (isSuccess(reply) ? String(reply.data ?? '') : ''),
    () => '',
  )

const replyTo = (request: Promise<{ data: Reply<null> }>) =>
  request.then(
    ({ data }) => data,
    () => undefined,
  )

const sharedChest = (medicineChestId: string): Shared => ({
  ...texts(true),
  query: { medicineChestId },
  linesOf: chestActivityLines,
  async read() {
    const info = await dataOf($get('/medicine/getShareMedicineChestInfo', { medicineChestId }, { saysGone: true }))
    return info && { userList: info.userList ?? [], activities: info.medicineChestRecordList ?? [] }
  },
  bind: (userId) => replyTo($post('/medicine/chestBindUser', { medicineChestId, userId })),
  remove: (userId) => isDone($post('/medicine/deleteMedicineUser', { medicineChestId, userId })),
  invite: (whom) => replyTo($post('/medicine/inviteMedicineUser', {}, { ...whom, medicineChestId })),
  readLink: () => linkOf(postToShow('/medicine/copyInvite', {}, { medicineChestId })),
  log(event, member, operatorName) {
    logChest({ id: medicineChestId }, event, { member, operatorName })
    tellScreens('chest')
  },
})

const sharedCase = (caseId: string): Shared => ({
  ...texts(false),
  query: { caseId },
  linesOf: caseActivityLines,
  async read() {
    const detail = await dataOf($get('/case/caseDetail', { id: caseId }, { saysGone: true }))
    return detail && { userList: detail.userList ?? [], activities: detail.shareCaseRecordList ?? [] }
  },
  bind: (userId) => replyTo($post('/case/caseBindUser', { caseId, userId, userRuler: 2 })),
  remove: (userId) => isDone($post('/case/deleteCaseUser', { caseId, userId })),
  invite: (whom) => replyTo($post('/case/inviteCaseUser', {}, { ...whom, caseId })),
  readLink: () => linkOf(postToShow('/case/copyInvite', {}, { caseId })),
  log(event, member, operatorName) {
    logCase(caseId, event, { member, operatorName })
    tellScreens('cases')
  },
})

/** What the address of a screen names: a chest, or else a case. */
export const sharedOf = ({ medicineChestId, caseId }: Record<string, unknown>): Shared =>
  medicineChestId ? sharedChest(String(medicineChestId)) : sharedCase(String(caseId ?? ''))
