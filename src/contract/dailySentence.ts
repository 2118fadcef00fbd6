import type { Id } from './core.ts'

/** The health sentence of a day. */
export interface DailySentence {
  id: Id
  originalText: string
  /** its explanation */
  notes: string
}

export interface DailySentenceEndpoints {
  /** `title`: the sentence and where it is from, with "--" between them. */
  'GET /remind/queryTitle': { data: { id: Id; title: string } }
  'GET /remind/queryTitleById': { query: { id: Id }; data: DailySentence }
}
