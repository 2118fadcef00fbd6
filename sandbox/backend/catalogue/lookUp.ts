import type { InteractionPair, RecognitionResult } from '../../../src/contract/remote.ts'
import { knownInteractions } from './interactions.ts'
import type { KnownInteraction } from './interactions.ts'
import { knownMedicines } from './medicines.ts'
import type { KnownMedicine } from './medicines.ts'

const withoutSpace = (text: string) => text.replace(/\s/g, '')

export function findByCode(code: string): KnownMedicine | undefined {
  return knownMedicines.find((medicine) => medicine.code === code.trim())
}

/** A name as people type it: with spaces, or without the form ("二甲双胍"). */
export function findByName(name: string): KnownMedicine | undefined {
  const wanted = withoutSpace(name)
  if (wanted.length < 2) return undefined
  return (
    knownMedicines.find((medicine) => medicine.name === wanted) ??
    knownMedicines.find((medicine) => medicine.name.includes(wanted) || wanted.includes(medicine.name))
  )
}

export function namesLike(text: string): string[] {
  return knownMedicines.map(({ name }) => name).filter((name) => name.includes(withoutSpace(text)))
}

/** What a box tells; for a child the dose is the child's, or left open. */
export function toRecognition(medicine: KnownMedicine, age?: number): RecognitionResult {
  const isChild = age !== undefined && age < 12
  const { name, childDose, takeTime = '', count, unit, months, category, remark } = medicine
  return {
    name,
    dose: (isChild ? childDose : medicine.dose) ?? '',
    unit,
    takeCount: takeTime ? takeTime.split(';').length : 1,
    takeTime,
    medicineCount: count,
    validity: `${months}个月`,
    category,
    remark: isChild ? `儿童请遵医嘱；${remark}` : remark,
  }
}

/** How a medicine works, in numbered lines between a heading and a closing line; "无" when it is unknown. */
export function effectText(name: string): string {
  const medicine = findByName(name)
  if (!medicine) return '无'
  const lines = medicine.effects.map((effect, index) => `${index + 1}. ${effect}`)
  return [`**${medicine.name}的作用原理**`, ...lines, '以上内容仅供参考，请遵医嘱用药。'].join('\n')
}

export function interactionOf(one: string, other: string): KnownInteraction | undefined {
  const [a, b] = [withoutSpace(one), withoutSpace(other)]
  if (a === b) return undefined
  return knownInteractions.find(
    ({ between: [x, y] }) => (a.includes(x) && b.includes(y)) || (a.includes(y) && b.includes(x)),
  )
}

/** Interactions of the first name with each of the others. */
export function interactionsOf([first = '', ...others]: string[]): InteractionPair[] {
  return others.flatMap((other) => {
    const known = interactionOf(first, other)
    const accuracy = known?.isDoubtful ? '待核实' : '正确'
    return known ? [{ medicineName1: first, medicineName2: other, level: known.level, accuracy }] : []
  })
}
