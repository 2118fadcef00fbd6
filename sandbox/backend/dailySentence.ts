/*
 * Serves one sentence a day from a fixed catalogue, where an id is the sentence's position counted
 * from 1.
 */
import type { DailySentenceEndpoints } from '../../src/contract/dailySentence.ts'
import { sentences } from './catalogue/sentences.ts'
import { serverDay } from './dates.ts'
import { handlers, known } from './define.ts'

export default handlers<DailySentenceEndpoints>({
  'GET /remind/queryTitle': () => {
    // The date is parsed as midnight UTC, so the division gives a whole day number. The sentence
    // changes at midnight in UTC+8 and starts over after the last.
    const at = Math.floor(Date.parse(serverDay()) / 86_400_000) % sentences.length
    const { text, source } = sentences[at]!
    return { id: at + 1, title: `${text}--${source}` }
  },
  'GET /remind/queryTitleById': ({ query }) => {
    // An id of 0 or beyond the end finds nothing and is refused with 1004.
    const { text, notes } = known(sentences[Number(query.id) - 1])
    return { id: query.id, originalText: text, notes }
  },
})
