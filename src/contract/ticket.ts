import type { Id } from './core.ts'

/** How often a problem occurs. */
export type TicketRate = '未复现' | '低' | '中' | '高'
export type TicketLiked = '非常满意' | '满意' | '一般' | '不满意'

interface TicketForm {
  /** 10 to 500 characters */
  content: string
  /** how to reach the user */
  contact: string
  /** public addresses of pictures and videos; a video's contains ".mp4" */
  imageList: string[]
  /** account number, then "/" and the value for each field of the phone's description */
  device: string
}

/** 0 a problem, 1 a suggestion */
export type TicketBody =
  | (TicketForm & { type: 0; rate: TicketRate | ''; reason: string; liked: '' })
  | (TicketForm & { type: 1; liked: TicketLiked | '' })

export interface TicketWriter {
  userName: string
  /** avatar address, empty without one */
  userSculpture: string
}

/** What a user told the support staff. */
export interface Ticket extends TicketForm {
  id: Id
  type: 0 | 1
  rate?: TicketRate | ''
  reason?: string
  liked?: TicketLiked | ''
  createTime: string
  /** the staff follow it */
  adopt: boolean
  /** 0 open, others finished */
  done: number
  /** its author, when a ticket is read by itself */
  user?: TicketWriter
}

export interface TicketMessage extends TicketWriter {
  id?: Id
  /** "user" the author, "admin" the staff */
  role: string
  content: string
  imageList: string[]
  createTime: string
}

export interface TicketEndpoints {
  'POST /ticket/user/info/add': { body: TicketBody; data: null }
  'GET /ticket/user/info/list': {
    query: { pageNum: number; pageSize: number }
    data: { pageVo: { data: Ticket[]; pages: number }; user: TicketWriter; count: number; countAdopt: number }
  }
  'GET /ticket/user/info/detail': { query: { id: Id }; data: Ticket }
  'POST /ticket/user/msg/add': { body: { content: string; imageList: string[]; ticketId: Id }; data: null }
  /** Oldest first. */
  'GET /ticket/user/msg/list': {
    query: { ticketId: Id; pageNum: number; pageSize: number }
    data: { data: TicketMessage[] }
  }
}
