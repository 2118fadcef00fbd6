import { isSuccess } from '@/contract/core.ts'
import type { PlantClockResult } from '@/contract/plant.ts'
import { postUnseen } from '../backend/http.ts'
import { accountId } from '../user/loginState.ts'
import { today } from '../time/now.ts'
import { localStore } from '../state/storage.ts'

/**
 * The plant of a day on which every dose was taken. The backend grows it in the user's collection; this device keeps it
 * for the rest of the day, for every screen on which doses are taken:
 *
 *     if (isSuccess(reply) && isEveryDoseTaken) void claimPlant()
 *     else forgetTodayPlant()          // a dose was taken back
 */
export interface TodayPlant {
  /** "list": the user has folded it away, and sees his doses */
  view: 'plant' | 'list'
  /** missing: known only to have been earned */
  plant?: PlantClockResult
}

const account = () => String(accountId())

/** Whether the user wants to see it on the home screen; it grows all the same. */
export const plantShowsAtHome = (): boolean =>
  !localStore.hasOf('plantShowOnHomePage_', account()) ||
  localStore.readJsonOf('plantShowOnHomePage_', account()) === true

export const showPlantAtHome = (isShown: boolean): void =>
  localStore.writeJsonOf('plantShowOnHomePage_', account(), isShown)

export function readTodayPlant(): TodayPlant | undefined {
  const kept = localStore.readJsonOf('todayPlantClockIn_', account())
  if (kept?.date !== today.value) return void forgetTodayPlant()
  const plant = kept.plantData as PlantClockResult | null | undefined
  return { view: kept.view, ...(plant?.name && { plant }) }
}

export function keepTodayPlant({ view, plant }: TodayPlant): void {
  localStore.writeJsonOf('todayPlantClockIn_', account(), {
    date: today.value,
    isAllCompleted: true,
    view,
    plantData: plant ?? null,
  })
}

export const forgetTodayPlant = (): void => localStore.removeOf('todayPlantClockIn_', account())

/** Each start of the application shows the plant unfolded again. */
export function unfoldTodayPlant(): void {
  const kept = readTodayPlant()
  if (kept) keepTodayPlant({ ...kept, view: 'plant' })
}

/**
 * Asks for today's plant and keeps it; asked again on the same day, it is the same one. Undefined when there is no answer,
 * or when `isWanted` says no by then: a dose may have been taken back. Nobody is told of a failure.
 */
export async function claimPlant(isWanted = () => true): Promise<PlantClockResult | undefined> {
  const [day, owner] = [today.value, account()]
  const response = await postUnseen('/plant/clockIn')
  if (!isSuccess(response?.data) || !response.data.data?.name) return undefined
  if (day !== today.value || owner !== account() || !isWanted()) return undefined
  keepTodayPlant({ view: 'plant', plant: response.data.data })
  return response.data.data
}
