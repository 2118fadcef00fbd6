/** A request that was given up may still succeed for so long: until then "not found" is no answer. */
export const doubtLasts = 3 * 60_000

/** After a lost answer: a backend that was too slow for the client is often done some seconds later. */
export async function findLate<Found>(look: () => Promise<Found | undefined>): Promise<Found | undefined> {
  for (const wait of [0, 3000, 5000]) {
    await new Promise((resolve) => window.setTimeout(resolve, wait))
    const found = await look()
    if (found) return found
  }
  return undefined
}

const looks = new Set<number>()

/** After a lost answer: looks again as long as the backend may still carry it out, whoever waits for it or not. */
export function lookLater(look: () => unknown): void {
  for (const wait of [10_000, 60_000, doubtLasts]) looks.add(window.setTimeout(look, wait))
}

/** Only tests need it: those that share a page would meet the looks of earlier ones. */
export function dropLooks(): void {
  for (const look of looks) window.clearTimeout(look)
  looks.clear()
}
