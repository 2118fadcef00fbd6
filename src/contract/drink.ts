import type { Id } from './core.ts'

/** A cup of water that was drunk. */
export interface DrinkClock {
  id: number
  drinkId: number
  /** YYYY-MM-DD */
  clockDate: string
  /** HH:MM:SS */
  clockTime: string
}

/** An account's water settings. Lists in one text are joined by ";". */
export interface Drink {
  id: number
  /** HH:MM, ascending */
  drinkTime: string
  /** "1" or "0" for each time: in use, or switched off */
  drinkTimeCheckList: string
  /** "2" calendar, "3" app; empty: none */
  remindWay: string
  /** native ids of what mirrors the times in the phone */
  calendarId: string
  localhostId: string
  /** the figure that fills, "1" to "6" */
  avatar: string
  /** take users whose cards are shown; empty: the account holder alone */
  drinkUser: string
  createTime: string
}

/** One day of a water record. */
export interface DrinkDay {
  /** the day, with a time that says nothing */
  createTime: string
  /** cups to reach; 0: none was recorded */
  drinkTarget: number
  clockList: DrinkClock[]
}

export type DrinkForm = Partial<Omit<Drink, 'id' | 'createTime'>> & Pick<Drink, 'drinkTime' | 'drinkTimeCheckList'>

export interface DrinkEndpoints {
  /** With the cups of that day, in the order of their times. `userId`: a linked account; null: it has no record. */
  'GET /drink/getDrinkInfo': {
    query: { clockDate: string; userId?: Id }
    data: (Drink & { clockList: DrinkClock[] }) | null
  }
  /** An account has one record: where there is one already, it comes back as it is. */
  'POST /drink/addDrink': { body: DrinkForm; data: Drink }
  /** Fields that are not sent stay, but without a way the native ids go too. */
  'POST /drink/updateDrink': { body: Partial<DrinkForm> & { id: Id }; data: null }
  'POST /drink/updateDrinkUser': { body: { id: Id; drinkUser: string }; data: null }

  'POST /drink/clockIn': { body: Omit<DrinkClock, 'id' | 'drinkId'> & { drinkId: Id }; data: null }
  /** Finds the cup by its time. */
  'POST /drink/cancelClockIn': { body: Omit<DrinkClock, 'id' | 'drinkId'> & { drinkId: Id }; data: null }
  'POST /drink/editClockTime': { body: { id: Id; clockTime: string }; data: null }
  /** Today's target. */
  'POST /drink/drinkTargetRecord': { body: { drinkId: Id; drinkTarget: number }; data: null }

  /** One entry for each day of the span, both ends included. */
  'GET /drink/getClockListByDate': {
    query: { drinkId: Id; beginTime: string; endTime: string; userId?: Id }
    data: DrinkDay[]
  }
  'GET /drink/getClockInfo': {
    query: { drinkId: Id; beginTime: string; endTime: string }
    data: Omit<DrinkDay, 'createTime'>[]
  }
}
