/*
 * Keeps feedback tickets and the conversation under each of them, in two tables joined by
 * ticketId. A new ticket gets a staff answer and a notification at once; a further message from
 * the user gets another and also marks the ticket as adopted and done. Handlers that take a ticket
 * id go through one ownership check before they read or write.
 */
import type { Ticket, TicketBody, TicketEndpoints, TicketMessage } from '../../src/contract/ticket.ts'
import type { Account } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { notify } from './pushMessage.ts'

type TicketRow = Row & Omit<Ticket, 'id' | 'user'> & { userId: number }
type MessageRow = Row & Omit<TicketMessage, 'id'> & { ticketId: number }

const tickets = table<TicketRow>('tickets')
const messages = table<MessageRow>('ticketMessages')

const writerOf = ({ userName = '', userSculpture = '' }: Account) => ({ userName, userSculpture })

/**
 * An id alone doesn't tell whose ticket it is, so the owner is compared here. Number() lets the id
 * arrive as text from a query.
 */
function ticketOf(db: Db, user: Account, id: unknown): TicketRow {
  const ticket = known(db.find(tickets, Number(id)))
  if (ticket.userId !== user.id) throw new Refusal(1002, '权限不足，请检查您的权限')
  return ticket
}

/** What the support staff write. */
function answer(db: Db, user: Account, ticket: TicketRow, content: string): void {
  const staff = { role: 'admin', userName: '客服', userSculpture: '' }
  db.insert(messages, { ...staff, ticketId: ticket.id, content, imageList: [], createTime: serverTime() })
  // updateBy carries the ticket's id here, not that of an account.
  notify(db, user, { message: '你的反馈有了新的回复，点击查看', pushLevel: 11, createBy: '', updateBy: ticket.id })
}

/**
 * The length of the content is checked in the handler, not here, so any other caller has to bring
 * a body that is fit to store.
 */
export function addTicket(db: Db, user: Account, body: TicketBody): TicketRow {
  // The fixed fields follow the spread, so a body can't set its own owner or state. The insert has
  // to come before the answer, which needs the new id.
  const ticket = db.insert(tickets, {
    ...body,
    userId: user.id,
    createTime: serverTime(),
    adopt: false,
    done: 0,
  } as Omit<TicketRow, 'id'>)
  answer(db, user, ticket, '已经收到你的反馈，我们会尽快查看。如果还有别的细节，可以在这里继续补充。')
  return ticket
}

/**
 * Takes the owner's userId off before a ticket leaves the backend.
 */
const toTicket = ({ userId: _userId, ...ticket }: TicketRow): Ticket => ticket

export default handlers<TicketEndpoints>({
  'POST /ticket/user/info/add': ({ body, db, user }) => {
    if (body.content.length < 10 || body.content.length > 500) throw new Refusal(401, '必填内容不得少于10个字')
    addTicket(db, user, body)
    return null
  },
  'GET /ticket/user/info/list': ({ query, db, user }) => {
    // filter makes a new array, so reversing it leaves the table's order alone.
    const own = db
      .rows(tickets)
      .filter(({ userId }) => userId === user.id)
      .reverse()
    // Pages count from 1: page 2 of size 10 is the slice from 10 to 20, and 23 tickets make 3
    // pages.
    const [page, size] = [Number(query.pageNum), Number(query.pageSize)]
    return {
      pageVo: { data: own.slice((page - 1) * size, page * size).map(toTicket), pages: Math.ceil(own.length / size) },
      user: writerOf(user),
      count: own.length,
      countAdopt: own.filter(({ adopt }) => adopt).length,
    }
  },
  'GET /ticket/user/info/detail': ({ query, db, user }) => ({
    ...toTicket(ticketOf(db, user, query.id)),
    user: writerOf(user),
  }),
  // Whoever adds something has helped: the staff take the ticket up, and finish it.
  'POST /ticket/user/msg/add': ({ body: { content, imageList, ticketId }, db, user }) => {
    const ticket = ticketOf(db, user, ticketId)
    db.insert(messages, {
      ...writerOf(user),
      role: 'user',
      ticketId: ticket.id,
      content,
      imageList,
      createTime: serverTime(),
    })
    answer(db, user, ticket, '谢谢补充，问题已经找到，会在下个版本里改好。')
    Object.assign(ticket, { adopt: true, done: 1 })
    return null
  },
  'GET /ticket/user/msg/list': ({ query, db, user }) => {
    const ticket = ticketOf(db, user, query.ticketId)
    return { data: db.rows(messages).filter(({ ticketId }) => ticketId === ticket.id) }
  },
})
