import type { Plant } from '@/contract/plant.ts'

/** How far a plant of the collection has grown. */

export const isWoken = ({ clockCount }: Plant): boolean => clockCount > 0

export const isGrown = (plant: Plant): boolean => isWoken(plant) && plant.clockCount === plant.stages.length

export const isStageLocked = ({ clockCount }: Plant, stage: number): boolean => stage > clockCount - 1

/** As it is now; one that sleeps shows what it will be. */
export const pictureOf = (plant: Plant): string | undefined => plant.stages[plant.clockCount - 1] ?? plant.stages.at(-1)

/** In the style of "普通", of "稀有", and of everything rarer. */
export function rarityOf({ rare }: Plant): 'common' | 'rare' | 'rarest' {
  if (rare.includes('普通')) return 'common'
  return rare.includes('稀有') ? 'rare' : 'rarest'
}
