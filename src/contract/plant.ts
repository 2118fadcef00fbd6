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

export interface PlantEndpoints {
  /** Claims today's plant. Asked again on the same day, it is the same plant. */
  'POST /plant/clockIn': { data: PlantClockResult }
}
