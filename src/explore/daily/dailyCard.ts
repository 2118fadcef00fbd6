import { firstOf } from '@/domain/text.ts'

/** The parts of a day's sentence that fit on the card with which it is shared. */

export const titleOf = (sentence: string): string => (sentence.length < 40 ? sentence : `${firstOf(sentence, 24)}...`)

export const contentOf = (notes: string): string => (notes.length < 144 ? notes : `${firstOf(notes, 144)}...`)
