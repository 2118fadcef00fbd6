import type { PlantEndpoints } from '../../src/contract/plant.ts'
import { knownPlants } from './catalogue/plants.ts'
import { serverDay } from './dates.ts'
import type { Row } from './db.ts'
import { table } from './db.ts'
import { handlers } from './define.ts'
import { pictureAddress } from './pictures.ts'

const plantDays = table<Row & { userId: number; day: string }>('plantDays')

/** Days that a plant needs from seed to flower. */
const daysToFlower = 5

export default handlers<PlantEndpoints>({
  'POST /plant/clockIn': ({ db, user }) => {
    const today = serverDay()
    const days = () => db.rows(plantDays).filter(({ userId }) => userId === user.id)
    if (!days().some(({ day }) => day === today)) db.insert(plantDays, { userId: user.id, day: today })
    const grown = days().length - 1
    const plant = knownPlants[Math.floor(grown / daysToFlower) % knownPlants.length]!
    const age = grown % daysToFlower
    const picture = age < 2 ? 'seedling' : age < daysToFlower - 1 ? 'potted-plant' : plant.picture
    const weather = Number(today.slice(-2)) % 3 === 0 ? '小雨' : '晴'
    return { name: plant.name, meaning: plant.meaning, stage: pictureAddress(picture), animation: weather, weather }
  },
})
