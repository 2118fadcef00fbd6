import { amountBeforeSign, cleanAmount } from '@/domain/amountText.ts'

/** In ms: a click that comes sooner after the focus belongs to the same tap. */
const sameTap = 500

/**
 * For an amount that stands there already, on the focus of its field: the next digit replaces it. Beside a 1, a 2 would
 * make 12 or 21 of it. Where the phone puts its caret into the field after that, the end of the tap chooses it again;
 * the next tap is for whoever corrects a digit.
 */
export function chooseAmount({ target, timeStamp }: Event): void {
  const field = target as HTMLInputElement
  field.select()
  const end = (click: Event) => click.timeStamp - timeStamp < sameTap && field.select()
  field.addEventListener('click', end, { once: true })
}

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
