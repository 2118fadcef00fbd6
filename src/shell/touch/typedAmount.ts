import { amountBeforeSign, cleanAmount } from '@/domain/amountText.ts'

/**
 * For an amount that stands there already, on the focus of its field: the next digit replaces it. Beside a 1, a 2 would
 * make 12 or 21 of it.
 */
export const chooseAmount = ({ target }: Event): void => (target as HTMLInputElement).select()

/**
 * The amount in a field after a touch of its keys, with two decimals at most. The field shows what counts, and who
 * corrects a digit in its middle goes on typing there.
 */
export function typedAmount({ target }: Event, decimals = 2): string {
  const field = target as HTMLInputElement
  const begun = amountBeforeSign(field.value)
  if (begun !== undefined) return cleanAmount(begun, decimals)
  const amount = cleanAmount(field.value, decimals)
  if (amount !== field.value) {
    const place = cleanAmount(field.value.slice(0, field.selectionStart ?? undefined), decimals).length
    field.value = amount
    field.setSelectionRange(place, place)
  }
  return amount
}
