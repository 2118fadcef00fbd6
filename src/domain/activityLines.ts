import type { ActivityText, ShareMember } from '@/contract/sharing.ts'

/** The log of a shared chest or case: what its entries hold, and the lines that they are shown as. */

/** Codes of what happened in a shared chest. */
export const chestActivityTypes = {
  shared: 1,
  /** a member left or was removed */
  memberLeft: 2,
  medicineAdded: 3,
  medicineEdited: 4,
  /** a reminder for a medicine of the chest */
  remindAdded: 5,
  memberJoined: 6,
  medicineDeleted: 7,
  medicinesMoved: 8,
} as const

export const caseActivityTypes = {
  created: 1,
  memberJoined: 2,
  memberLeft: 3,
  medicineAdded: 4,
  medicineRemoved: 5,
  photoAdded: 6,
  photoDeleted: 7,
  visitAdded: 8,
  visitDeleted: 9,
  /** added or edited */
  recordSaved: 10,
  recordDeleted: 11,
  indicatorsBound: 12,
  indicatorUnbound: 13,
} as const

export type ChestEvent = keyof typeof chestActivityTypes
export type CaseEvent = keyof typeof caseActivityTypes

/** The person whom an entry is about. */
export interface Concerned {
  name?: string
  /** account number, never an account id */
  number?: string
}

type Named = Pick<ShareMember, 'userNickName' | 'nickName' | 'userNumId'>

/** Another member: who joins is named as the user knows him, who leaves as he calls himself. */
export const concernedMember = ({ userNickName, nickName, userNumId }: Named, isLeaving: boolean): Concerned => ({
  name: isLeaving ? userNickName || nickName : nickName || userNickName,
  number: userNumId,
})

/** Chest entries whose lines need no name when the actor is gone. */
const nameless: readonly ChestEvent[] = ['medicineAdded', 'medicineEdited', 'remindAdded']

export const chestActivityText = (
  event: ChestEvent,
  details: Pick<ActivityText, 'text' | 'categoryName'>,
  { name, number }: Concerned,
): ActivityText => ({
  type: chestActivityTypes[event],
  ...details,
  ...(event === 'shared' ? {} : { pushBy: nameless.includes(event) ? undefined : name, userNumerId: number }),
})

export const caseActivityText = (
  event: CaseEvent,
  details: Pick<ActivityText, 'text' | 'caseUser'>,
  { name, number }: Concerned,
): ActivityText => ({ type: caseActivityTypes[event], ...details, pushBy: name, userNumerId: number })

/** What an entry holds; nothing where it can't be read. */
export function readActivity(operatorType: string): Partial<ActivityText> {
  try {
    const held: unknown = JSON.parse(operatorType)
    return held !== null && typeof held === 'object' ? held : {}
  } catch {
    return {}
  }
}

function lineOf(lines: Record<number, string>, type: ActivityText['type'] | undefined): string[] {
  const line = lines[Number(type)]
  return line ? [line] : []
}

/** The lines of an entry, each to follow the actor's name and a space. None for a code of a later version. */
export function chestActivityLines({
  type,
  text = '',
  pushBy = '',
  categoryName = '',
}: Partial<ActivityText>): string[] {
  if (Number(type) === chestActivityTypes.medicinesMoved)
    return text.split(';').map((name) => `移动药品 ${name}至${categoryName}`)
  const lines: Record<number, string> = {
    1: '添加了共享药箱',
    2: '退出了共享药箱',
    3: `增加了药品 ${text}`,
    4: `编辑了药品 ${text}`,
    5: `增加了用药提醒 ${text}`,
    6: `邀请了成员 ${pushBy}加入了共享药箱`,
    7: `删除了药品 ${text}`,
  }
  return lineOf(lines, type)
}

export function caseActivityLines({ type, text = '', pushBy = '', caseUser = '' }: Partial<ActivityText>): string[] {
  const lines: Record<number, string> = {
    1: `给${caseUser}创建了此诊籍`,
    2: `邀请了成员 ${pushBy}加入了此诊籍`,
    3: '退出了此诊籍',
    4: `添加了药品 ${text}进入药方`,
    5: `从药方中删除了药品 ${text}`,
    6: '添加了一张相关诊单',
    7: '删除了一张相关诊单',
    8: `添加了一条 ${text}的复诊信息`,
    9: `删除了一条 ${text}的复诊信息`,
    10: '添加了一条疗效记录',
    11: '删除了一条疗效记录',
    12: `绑定了一条 ${text}的身体指标`,
    13: `解绑了一条 ${text}的身体指标`,
  }
  return lineOf(lines, type)
}
