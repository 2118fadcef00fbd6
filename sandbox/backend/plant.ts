import type { PlantEndpoints } from '../../src/contract/plant.ts'
import { knownPlants } from './catalogue/plants.ts'
import { serverDay } from './dates.ts'
import type { Row } from './db.ts'
import { table } from './db.ts'
import { handlers } from './define.ts'
import { plantAddress } from './pictures.ts'
import { plantStages } from './plantPicture.ts'

const plantDays = table<Row & { userId: number; day: string }>('plantDays')

export default handlers<PlantEndpoints>({
  // A plant grows by one stage a day, and the next one begins once it is in flower.
  'POST /plant/clockIn': ({ db, user }) => {
    const today = serverDay()
    const days = () => db.rows(plantDays).filter(({ userId }) => userId === user.id)
    if (!days().some(({ day }) => day === today)) db.insert(plantDays, { userId: user.id, day: today })
    const grown = days().length - 1
    const { name, meaning, picture } = knownPlants[Math.floor(grown / plantStages) % knownPlants.length]!
    const weather = Number(today.slice(-2)) % 3 === 0 ? '小雨' : '晴'
    return { name, meaning, stage: plantAddress(picture, grown % plantStages), animation: weather, weather }
  },
})
