/*
 * Keeps one row per user with the contacts for text messages about missed doses. Switching off
 * only sets isOff, so the contacts are there again after switching on; a row that is missing and
 * one that is off look the same to the client. Contacts can be changed only while the alert is on.
 */
import type { SmsAlertEndpoints, SmsContact } from '../../src/contract/smsAlert.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers, Refusal } from './define.ts'

const alerts = table<Row & { userId: number; phoneList: SmsContact[]; isOff?: boolean }>('smsAlerts')
const alertOf = (db: Db, user: Account) => db.rows(alerts).find(({ userId }) => userId === user.id)

function switchedOn(db: Db, user: Account) {
  const alert = alertOf(db, user)
  if (!alert || alert.isOff) throw new Refusal(401, '请先开启漏服短信提醒')
  return alert
}

export default handlers<SmsAlertEndpoints>({
  'GET /remind/forget/detail': ({ db, user }) => {
    const alert = alertOf(db, user)
    return alert && !alert.isOff ? { phoneList: alert.phoneList } : null
  },
  'POST /remind/forget/add': ({ db, user }) => {
    // The row is created at the first switching on and reused afterwards.
    const alert = alertOf(db, user) ?? db.insert(alerts, { userId: user.id, phoneList: [] })
    alert.isOff = false
    return null
  },
  'POST /remind/forget/del': ({ db, user }) => {
    const alert = alertOf(db, user)
    if (alert) alert.isOff = true
    return null
  },
  'POST /remind/forget/addPhone': ({ body, db, user }) => {
    // Only name and phone are copied, so other fields of the request don't reach the row.
    switchedOn(db, user).phoneList.push(...body.phoneList.map(({ name, phone }) => ({ name, phone })))
    return null
  },
  'POST /remind/forget/delPhone': ({ body, db, user }) => {
    const alert = switchedOn(db, user)
    // Matches by phone alone: all entries with that number go, whatever their name.
    alert.phoneList = alert.phoneList.filter(({ phone }) => !body.phoneList.some((gone) => gone.phone === phone))
    return null
  },
})
