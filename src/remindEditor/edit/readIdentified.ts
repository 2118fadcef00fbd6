import { cleanAmount } from '@/domain/amountText.ts'
import { text } from '../form/prefill.ts'

/** What the shell has read on a photo. Each may be empty. */
export interface Identified {
  medicineName: string
  dose: string
  unit: string
  oneDayCount: string
}

/** The amount in "0.5片", and 1000 in "1,000IU"; empty for "1-2片". */
const amountIn = (text: string): string => cleanAmount(text.replace(/([1-9]\d{0,2}),(?=\d{3}(?!\d))/, '$1'))

/** The shell's answer is a record or its JSON text, in which line breaks may stand as they are. Undefined: nothing was read. */
export function readIdentified(answer: unknown): Identified | undefined {
  const found = typeof answer === 'string' ? parse(answer) : answer
  if (typeof found !== 'object' || found === null) return undefined
  const { drugName, allData, drugDosage, dosageUnit, oneDayCount, 药品名称: name } = found as Record<string, unknown>
  return {
    medicineName: text(drugName) || text(allData).split('\n')[0] || text(name),
    dose: amountIn(text(drugDosage)),
    unit: text(dosageUnit),
    oneDayCount: oneDayCount === 'error' ? '' : text(oneDayCount),
  }
}

function parse(answer: string): unknown {
  for (const json of [answer, answer.replaceAll('\r', '\\r').replaceAll('\n', '\\n')]) {
    try {
      return JSON.parse(json)
    } catch {
      // The other form, or nothing.
    }
  }
}
