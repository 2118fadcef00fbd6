import { cleanAmount } from '@/domain/amountText.ts'
import { text } from '../form/prefill.ts'

/** What the shell has read on a photo. Each may be empty. */
export interface Identified {
  medicineName: string
  dose: string
  unit: string
  oneDayCount: string
}

/** The shell's answer is a record or its JSON text, in which line breaks may stand as they are. Undefined: nothing was read. */
export function readIdentified(answer: unknown): Identified | undefined {
  const found = typeof answer === 'string' ? parse(answer) : answer
  if (typeof found !== 'object' || found === null) return undefined
  const { drugName, allData, drugDosage, dosageUnit, oneDayCount, 药品名称: name } = found as Record<string, unknown>
  return {
    medicineName: text(drugName) || text(allData).split('\n')[0] || text(name),
    dose: cleanAmount(text(drugDosage)),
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
