/*
 * Handles an account's water record, the cups taken and the daily targets. Handlers that are given
 * the id of a record pass it through `drinkFor`, which asks for ownership unless 'see' is given.
 * `getDrinkInfo` starts from an account instead and checks the link itself. Cups and targets are
 * rows of their own that point to the record, and `daysOf` joins them into one entry per day. Days
 * are compared as text, which needs padded dates.
 */
import type { DrinkClock, DrinkDay, DrinkEndpoints, DrinkForm } from '../../src/contract/drink.ts'
import { addDays, serverDay, serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { cups, cupsOf, drinkFor, drinks, drinkTargets } from './drinkStore.ts'
import type { DrinkRow } from './drinkStore.ts'
import { isLinked } from './takeUserStore.ts'

/**
 * What a caller may set. The id, owner and creation time are left out, so a body that carries them
 * changes nothing.
 */
const columns = [
  'drinkTime',
  'drinkTimeCheckList',
  'remindWay',
  'calendarId',
  'localhostId',
  'avatar',
  'drinkUser',
] as const satisfies (keyof DrinkForm)[]

/**
 * Drops fields that are undefined instead of copying them, since spreading an undefined value
 * would wipe out a default or a stored one.
 */
const columnsOf = (form: Partial<DrinkForm>): Partial<DrinkForm> =>
  Object.fromEntries(columns.filter((name) => form[name] !== undefined).map((name) => [name, form[name]]))

/**
 * Gives one entry for each day from `begin` to `end`, both included, even when nothing was drunk.
 * A `begin` after `end` gives an empty list.
 */
function daysOf(db: Db, drink: DrinkRow, begin: string, end: string): DrinkDay[] {
  const targets = new Map(
    db
      .rows(drinkTargets)
      .filter(({ drinkId }) => drinkId === drink.id)
      .map(({ day, drinkTarget }) => [day, drinkTarget]),
  )
  // Fetched once for the whole span and already sorted by time; the filter for each day keeps that
  // order.
  const taken = cupsOf(db, drink, begin, end)
  const days: DrinkDay[] = []
  for (let day = begin; day <= end; day = addDays(day, 1)) {
    const clockList = taken.filter(({ clockDate }) => clockDate === day)
    days.push({ createTime: `${day} 00:00:00`, drinkTarget: targets.get(day) ?? 0, clockList })
  }
  return days
}

/**
 * The time must match as text: 08:00 and 08:00:00 are two different cups.
 */
const isCup = (drink: DrinkRow, cup: Pick<DrinkClock, 'clockDate' | 'clockTime'>) => (row: DrinkClock) =>
  row.drinkId === drink.id && row.clockDate === cup.clockDate && row.clockTime === cup.clockTime

export default handlers<DrinkEndpoints>({
  'GET /drink/getDrinkInfo': ({ query, db, user }) => {
    // A `userId` that is missing, empty or 0 means the account itself.
    const owner = Number(query.userId) || user.id
    // Decided before the record is looked up, so the refusal does not depend on whether there is
    // one. An allowed look at an account without a record gives null.
    if (owner !== user.id && !isLinked(db, user, owner)) throw new Refusal(1002, '没有查看权限')
    const drink = db.rows(drinks).find(({ createBy }) => createBy === owner)
    return drink ? { ...drink, clockList: cupsOf(db, drink, query.clockDate) } : null
  },
  // Two pages that open at once both find none, and neither may undo what the other has set since.
  'POST /drink/addDrink': ({ body, db, user }) =>
    db.rows(drinks).find(({ createBy }) => createBy === user.id) ??
    db.insert(drinks, {
      drinkTime: '',
      drinkTimeCheckList: '',
      remindWay: '',
      calendarId: '',
      localhostId: '',
      avatar: '1',
      drinkUser: '',
      ...columnsOf(body),
      createBy: user.id,
      createTime: serverTime(),
    }),
  'POST /drink/updateDrink': ({ body, db, user }) => {
    // Switching the reminder off also forgets its calendar ids. Otherwise this is false, which
    // `Object.assign` skips. `columnsOf(body)` comes last, so ids sent along still win.
    const withoutIds = body.remindWay === '' && { calendarId: '', localhostId: '' }
    Object.assign(drinkFor(db, user, body.id), withoutIds, columnsOf(body))
    return null
  },
  'POST /drink/updateDrinkUser': ({ body, db, user }) => {
    drinkFor(db, user, body.id).drinkUser = body.drinkUser
    return null
  },

  'POST /drink/clockIn': ({ body, db, user }) => {
    const drink = drinkFor(db, user, body.drinkId)
    const { clockDate, clockTime } = body
    // Cups are sorted by time as text, which works only when hours and minutes have two digits.
    if (!/^\d\d:\d\d(:\d\d)?$/.test(clockTime)) throw new Refusal(1003, '参数错误')
    // A cup sent twice, for instance by a repeated request, is stored once and still answered with
    // success.
    if (!db.rows(cups).some(isCup(drink, body))) db.insert(cups, { drinkId: drink.id, clockDate, clockTime })
    return null
  },
  'POST /drink/cancelClockIn': ({ body, db, user }) => {
    // Two may have been given the same time.
    const cup = db.rows(cups).find(isCup(drinkFor(db, user, body.drinkId), body))
    // Compares the row itself and not its values, so one of two equal cups stays. If none was
    // found, nothing is removed and the answer is still a success.
    db.remove(cups, (row) => row === cup)
    return null
  },
  'POST /drink/editClockTime': ({ body, db, user }) => {
    const cup = known(db.find(cups, body.id))
    // The body names only the cup, so the right is checked through the record it belongs to. The
    // call is there for its refusal and must precede the change.
    drinkFor(db, user, cup.drinkId)
    cup.clockTime = body.clockTime
    return null
  },
  'POST /drink/drinkTargetRecord': ({ body, db, user }) => {
    const { id: drinkId } = drinkFor(db, user, body.drinkId)
    const today = serverDay()
    // Replaces the target of today, so a record has at most one for each day and those of earlier
    // days stay.
    db.remove(drinkTargets, (row) => row.drinkId === drinkId && row.day === today)
    // A target that is not a number is stored as 0, the same value that a day without a target
    // shows.
    db.insert(drinkTargets, { drinkId, day: today, drinkTarget: Number(body.drinkTarget) || 0 })
    return null
  },

  'GET /drink/getClockListByDate': ({ query, db, user }) =>
    daysOf(db, drinkFor(db, user, query.drinkId, 'see'), query.beginTime, query.endTime),
  'GET /drink/getClockInfo': ({ query, db, user }) =>
    daysOf(db, drinkFor(db, user, query.drinkId, 'see'), query.beginTime, query.endTime).map(
      ({ drinkTarget, clockList }) => ({ drinkTarget, clockList }),
    ),
})
