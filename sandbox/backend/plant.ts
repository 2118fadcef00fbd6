/*
 * Derives each user's plants from the number of days on which he clocked in. Only the days are
 * stored; plants take them in catalogue order, plantStages days each. Clocking in adds today and
 * answers with the plant now growing, while the list works out every plant's progress anew.
 */
import type { Plant, PlantEndpoints } from '../../src/contract/plant.ts'
import type { Account } from './accounts.ts'
import { knownPlants } from './catalogue/plants.ts'
import { serverDay } from './dates.ts'
import type { Db, Row } from './db.ts'
import { table } from './db.ts'
import { handlers } from './define.ts'
import { plantAddress } from './pictures.ts'
import { plantStages } from './plantPicture.ts'

/**
 * At most one row per user and day, which clocking in ensures. A duplicate would count as another
 * day of growth.
 */
export const plantDays = table<Row & { userId: number; day: string }>('plantDays')

/**
 * toPlant picks dates by position, so the days must come in the order in which they were added.
 */
const daysOf = (db: Db, user: Account) =>
  db
    .rows(plantDays)
    .filter(({ userId }) => userId === user.id)
    .map(({ day }) => day)

/** A plant grows by one stage a day, and the next one begins once it is in flower. */
function toPlant(days: string[], at: number): Plant {
  const { name, ename, tags, rare, meaning, story, picture } = knownPlants[at]!
  const first = at * plantStages
  // The day of the plant's last stage, or undefined before that. With 5 stages, the second plant
  // starts at index 5 and is collected on days[9]; after 7 days its count is 2.
  const grown = days[first + plantStages - 1]
  return {
    id: at + 1,
    name,
    ename,
    tags,
    rare,
    meaning,
    story,
    stages: Array.from({ length: plantStages }, (_, stage) => plantAddress(picture, stage)),
    clockCount: Math.min(Math.max(days.length - first, 0), plantStages),
    unlockMission: at ? `按时服药满${first + 1}天唤醒它` : '按时服完一天的药唤醒它',
    collectedAt: grown ?? null,
    clockDate: grown ?? null,
  }
}

export default handlers<PlantEndpoints>({
  'GET /plant/list': ({ query, db, user }) => {
    const days = daysOf(db, user)
    const all = knownPlants.map((_, at) => toPlant(days, at))
    const collected = all.filter(({ collectedAt }) => collectedAt)
    // 1 keeps collected plants, any other number those not yet begun. A plant halfway appears only
    // without a status.
    const status = query.status === undefined ? undefined : Number(query.status)
    return {
      collectedCount: collected.length,
      collectedRareCount: collected.filter(({ rare }) => rare !== '普通').length,
      totalClockCount: days.length,
      list: all.filter(
        ({ name, clockCount, collectedAt }) =>
          name.includes(query.name.trim()) &&
          (status === undefined || (status === 1 ? Boolean(collectedAt) : !clockCount)),
      ),
    }
  },
  'POST /plant/clockIn': ({ db, user }) => {
    const today = serverDay()
    if (!daysOf(db, user).includes(today)) db.insert(plantDays, { userId: user.id, day: today })
    // Counts from 0, and today's row exists by now, so it is never negative. Seven days give 6:
    // second plant, stage 1. Past the catalogue's end the plants start over.
    const grown = daysOf(db, user).length - 1
    const { name, meaning, picture } = knownPlants[Math.floor(grown / plantStages) % knownPlants.length]!
    const weather = Number(today.slice(-2)) % 3 === 0 ? '小雨' : '晴'
    return { name, meaning, stage: plantAddress(picture, grown % plantStages), animation: weather, weather }
  },
})
