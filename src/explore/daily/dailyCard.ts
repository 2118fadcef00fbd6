/** The parts of a day's sentence that fit on the card with which it is shared. */

export const titleOf = (sentence: string): string => (sentence.length < 40 ? sentence : `${sentence.slice(0, 24)}...`)

export const contentOf = (notes: string): string => (notes.length < 144 ? notes : `${notes.slice(0, 144)}...`)
