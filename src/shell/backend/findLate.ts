/** After a lost answer: a backend that was too slow for the client is often done some seconds later. */
export async function findLate<Found>(look: () => Promise<Found | undefined>): Promise<Found | undefined> {
  for (const wait of [0, 3000, 5000]) {
    await new Promise((resolve) => window.setTimeout(resolve, wait))
    const found = await look()
    if (found) return found
  }
  return undefined
}
