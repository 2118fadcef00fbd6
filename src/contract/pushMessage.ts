import type { Id } from './core.ts'

/** A notice or an invitation. */
export interface PushMessage {
  id: number
  /** shown as it is; its words also tell the kinds of invitation apart ("用药分享", "药箱", "诊籍") */
  message: string
  /** 1 can be answered; others: 0, 3, 11, 13, 14, 15 */
  pushLevel: number
  createTime: string
  /** account id of the sender */
  createBy: Id
  /** id of the record it is about: chest, case or ticket */
  updateBy: Id
  /** 1 read */
  isRead: 0 | 1
}

export interface PushMessageEndpoints {
  /** Newest first. */
  'GET /pushMessage/findMessage': { data: PushMessage[] }
  /** Number of unread notices. */
  'GET /pushMessage/queryIsRead': { data: number }
  'POST /pushMessage/readMessage': { data: null }
}
