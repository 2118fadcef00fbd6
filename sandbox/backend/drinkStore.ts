/*
 * Holds the tables of the water record and the two ways into them. `drinkFor` finds a record and
 * settles the right to it, and `cupsOf` then reads the cups of that record. `cupsOf` checks no
 * right itself, so its callers must have done so.
 */
import type { Id } from '../../src/contract/core.ts'
import type { Drink, DrinkClock } from '../../src/contract/drink.ts'
import type { Account } from './accounts.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { known, Refusal } from './define.ts'
import { isLinked } from './takeUserStore.ts'

export interface DrinkRow extends Row, Drink {
  createBy: number
}

export const drinks = table<DrinkRow>('drinks')
export const cups = table<DrinkClock>('drinkClocks')
export const drinkTargets = table<Row & { drinkId: number; day: string; drinkTarget: number }>('drinkTargets')

/** The water record, if it is the account's own or, to look at, that of a member with an account. */
export function drinkFor(db: Db, user: Account, id: Id, right: 'see' | 'own' = 'own'): DrinkRow {
  // An unknown id is refused with 1004 before the right is looked at, and a record of somebody
  // else with 1002.
  const drink = known(db.find(drinks, id))
  // A link counts only when the caller asks for 'see'. The default is 'own', so a handler that
  // names no right stays limited to the owner.
  const isAllowed = drink.createBy === user.id || (right === 'see' && isLinked(db, user, drink.createBy))
  if (!isAllowed) throw new Refusal(1002, '没有操作权限')
  return drink
}

/**
 * Both ends are included, and without `to` it is the single day `from`. `filter` returns a new
 * array, so sorting leaves the stored rows in the order of their creation.
 */
export const cupsOf = (db: Db, { id }: DrinkRow, from: string, to = from): DrinkClock[] =>
  db
    .rows(cups)
    .filter(({ drinkId, clockDate }) => drinkId === id && clockDate >= from && clockDate <= to)
    .sort((a, b) => a.clockTime.localeCompare(b.clockTime))
