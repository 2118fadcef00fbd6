import type { Id } from './core.ts'

/** One candidate that a bar code or a photo of a medicine box was recognised as. The mix of spellings is the peer's. */
export interface RecognitionResult {
  name?: string
  /** dose of one take; "1;2" gives one for each take time */
  dose?: string | number
  /** "无" and "null" mean none */
  unit?: string
  /** takes a day */
  takeCount?: number | string
  /** "HH:MM;HH:MM" */
  takeTime?: string
  /** quantity in the pack */
  medicineCount?: number | string
  /** shelf life in words; its first digits are the months */
  validity?: string
  /** name of a category */
  category?: string
  remark?: string
  /** web address of a picture */
  img?: string
  /** take user's id */
  takeUser?: Id
  takeStart?: string
  takeEnd?: string
  /** weekdays as the characters 一 to 日 */
  repeat_week_frequency?: string
  /** take days of a cycle */
  execute_frequency?: number | string
  /** rest days of a cycle or interval */
  repeatFrequency?: number | string
  /** set by the screen: age of the take user in years */
  age?: number
}

/** What is known of how a medicine works. */
export interface DrugDetail {
  id: Id
  /** numbered lines; "无", or a text with "不存在" or "识别失败", when nothing is known */
  result: string
  badStatus: number
  goodStatus: number
}

export interface InteractionPair {
  medicineName1: string
  medicineName2: string
  /** "严重", "中度", "轻度" or another text */
  level: string
  /** the level counts only when this is "正确" */
  accuracy: string
}

/** Two medicines that should not simply be taken together. */
export interface DrugConflict {
  drugName1: string
  drugName2: string
  warningMessage: string
}

export interface RemoteEndpoints {
  /** With an age the recommended use may differ. */
  'GET /remote/queryCode': {
    query: { code: string; age?: number }
    data: RecognitionResult | RecognitionResult[] | null
  }
  'GET /remote/queryEffect': { query: { name: string }; data: DrugDetail }
  /** Interactions of the first medicine with the others; the two lists belong together. */
  'POST /remote/interact': {
    body: { medicineName: string }[]
    data: { interactList?: InteractionPair[]; jsonArray?: InteractionPair[] }
  }
  /** The same among all names of the list, by gravity. */
  'POST /remind/conflict': { body: string[]; data: Partial<Record<'serious' | 'moderate' | 'mild', DrugConflict[]>> }
  /** Why the two medicines of the list interact, as plain text. */
  'POST /remote/interactReason': { body: { medicineName: string }[]; data: string }
}
