import type { Directive } from 'vue'
import type { PhoneModel } from '@/contract/native.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'

/**
 * Takes a control off the page on shells that don't support it. The value lists the shells that do; an empty or
 * missing list means every shell. Asked once, when the element is inserted.
 *
 * The element stays in its place, neither drawn nor read out: Vue finds neighbours by it, and a list or a `v-if`
 * that changes beside a node that somebody removed breaks the whole screen.
 */
export const btnPermission: Directive<HTMLElement, readonly PhoneModel[] | undefined> = {
  mounted(element, { value: shells }) {
    const shell = currentPhoneModel()
    if (shells?.length && !(shell && shells.includes(shell))) element.hidden = true
  },
}
