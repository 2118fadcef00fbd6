/** The plant that a day brings on which every dose was taken. */
export interface PlantClockResult {
  name: string
  /** one line about it */
  meaning: string
  /** address of its picture as it has grown so far */
  stage: string
  /** weather on the card, in free words such as "小雨" or "sunny" */
  animation?: string
  /** the same for the full-size view: the first that is not empty */
  weather?: string
  weatherType?: string
  scene?: string
}

/** A plant of the collection, as far as the user has grown it. */
export interface Plant {
  id: number
  name: string
  /** Latin name */
  ename: string
  /** the first is its category */
  tags: string[]
  /** in words: "普通", "稀有" or more */
  rare: string
  meaning: string
  story: string
  /** addresses of its pictures, from the seed on */
  stages: string[]
  /** stages that are reached */
  clockCount: number
  /** how it is woken */
  unlockMission?: string
  /** set once it is grown */
  collectedAt?: string | null
  /** the day on which it was grown, YYYY-MM-DD and more */
  clockDate?: string | null
}

export interface PlantEndpoints {
  /** `status`: 1 only grown plants, 0 only those not woken yet */
  'GET /plant/list': {
    query: { name: string; status?: 0 | 1 }
    data: { collectedCount: number; collectedRareCount: number; totalClockCount: number; list: Plant[] }
  }
  /** Claims today's plant. Asked again on the same day, it is the same plant. */
  'POST /plant/clockIn': { data: PlantClockResult }
}
