import type { ShownCard } from '@/domain/daySchedule.ts'
import { findRecordPicture, hasOwnPicture } from '@/widgets/storage/recordPicture.ts'

/** The reminders' own pictures, one after the other. `onFound` gets each with the name that its records give it. */
export function useCardPictures(onFound: (image: string, address: string) => void) {
  const found = new Map<string, string>()
  const queue = new Set<string>()
  let isRunning = false

  /** The card with its picture, if that was fetched before. */
  function withPicture<Card extends Pick<ShownCard, 'image' | 'customImg'>>(card: Card): Card {
    const customImg = found.get(card.image ?? '')
    if (customImg) return { ...card, customImg }
    if (hasOwnPicture(card.image)) queue.add(card.image)
    return card
  }

  async function fetchPictures(): Promise<void> {
    if (isRunning) return
    isRunning = true
    for (const image of queue) {
      const address = await findRecordPicture(image)
      queue.delete(image)
      if (!address) continue
      found.set(image, address)
      onFound(image, address)
    }
    isRunning = false
  }

  return { withPicture, fetchPictures }
}
