/** The amount for the take time at a place of the list that it belongs to: one for all, or one for each joined by ";". */
export const doseAt = (dose: string, place: number): string =>
  dose.includes(';') ? (dose.split(';')[place] ?? '') : dose
