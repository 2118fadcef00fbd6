import type { Directive } from 'vue'
import { amountSoFar, cleanAmount, typedOver } from '@/domain/amountText.ts'

/** In ms: an unsteady finger that taps twice means one tap. */
const oneTap = 500
/** In ms: by then the phone has put its caret into a field that was tapped. */
const caretPlaced = 100

const isChosen = (field: HTMLInputElement) => field.selectionStart === 0 && field.selectionEnd === field.value.length
const choose = (field: HTMLInputElement) => field.setSelectionRange(0, field.value.length)

/** The number that the present key replaces; undefined while it changes only a part of the text. */
let replaced: string | undefined
/** What stands in a field and may yet become another amount, and what counts meanwhile. */
const begun = new WeakMap<HTMLInputElement, { text: string; amount: string }>()

/**
 * For each field that holds an amount or a reading:
 *
 *     <input v-amount :value="dose" inputmode="decimal" @input="dose = typedAmount($event)" />
 *
 * The first tap chooses the number that stands there, as the Tab key does, and the next digit replaces it: beside a 1, a 2
 * would make 12 or 21 of it. The second tap puts the caret behind the number, for whoever adds to it, and a third one where
 * he likes.
 */
export const vAmount: Directive<HTMLInputElement, boolean | undefined> = {
  created(field, { value: isNumber = true }) {
    if (!isNumber) return
    /** when it was tapped first; 0: a key was pressed, or the caret placed, after that */
    let firstTap: number | undefined
    let isAway = false
    /** when a tap on the label around it took its focus away, to give it back at once */
    let labelTap = -oneTap
    let wasChosen = false
    const isFocused = () => document.activeElement === field
    /** What a mouse has marked stays. */
    const chooseAgain = () => field.selectionStart === field.selectionEnd && choose(field)

    field.addEventListener('focus', () => {
      // The label looks like a part of the field: another tap there is one on the field.
      if (isAway || performance.now() - labelTap < oneTap) return
      firstTap = undefined
      choose(field)
    })
    field.addEventListener('blur', () => {
      // Whoever comes back from another app goes on where he was.
      isAway = isFocused()
      if (isAway) return
      if (field.closest('label')?.matches(':active')) labelTap = performance.now()
      wasChosen = isChosen(field)
      const left = begun.get(field)
      if (left) field.value = left.amount
      begun.delete(field)
    })
    field.addEventListener('mousedown', () => {
      isAway &&= isFocused()
      wasChosen = isChosen(field)
    })
    field.addEventListener('click', ({ timeStamp }) => {
      if (firstTap === undefined) {
        firstTap = timeStamp
        chooseAgain()
        window.setTimeout(() => firstTap === timeStamp && isFocused() && chooseAgain(), caretPlaced)
      } else if (wasChosen && timeStamp - firstTap > oneTap) {
        firstTap = 0
        field.setSelectionRange(field.value.length, field.value.length)
      }
    })
    field.addEventListener('beforeinput', () => (replaced = isChosen(field) ? field.value : undefined))
    for (const type of ['keydown', 'input']) field.addEventListener(type, () => (firstTap = 0))
  },
  updated(field) {
    // A render puts the amount in place of what is still being typed.
    const typed = begun.get(field)
    if (typed?.amount === field.value) field.value = typed.text
  },
}

/** The text of a field after a touch of its keys, for a reading: what it accepts is read when it is left. */
export function typedNumber({ target }: Event): string {
  const field = target as HTMLInputElement
  const text = replaced === undefined ? field.value : typedOver(replaced, field.value)
  replaced = undefined
  if (text !== field.value) field.value = text
  return text
}

/**
 * The amount in a field after a touch of its keys, with two decimals at most. The field shows what counts, and who
 * corrects a digit in its middle goes on typing there.
 */
export function typedAmount(event: Event, decimals = 2): string {
  const field = event.target as HTMLInputElement
  const text = typedNumber(event)
  begun.delete(field)
  const soFar = amountSoFar(text)
  const amount = cleanAmount(soFar ?? text, decimals)
  if (soFar !== undefined) begun.set(field, { text, amount })
  else if (amount !== text) {
    const place = cleanAmount(text.slice(0, field.selectionStart ?? undefined), decimals).length
    field.value = amount
    field.setSelectionRange(place, place)
  }
  return amount
}
