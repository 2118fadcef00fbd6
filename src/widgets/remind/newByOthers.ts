import { shallowRef } from 'vue'
import { onOtherPerson } from '@/shell/state/enterAccount.ts'

/**
 * Plans that another account has made for this user and that he has not seen before this run. Whoever may add them need not
 * be the one whom he takes him for: their cards say so.
 */
export const newByOthers = shallowRef<ReadonlySet<number>>(new Set())
onOtherPerson(() => (newByOthers.value = new Set()))
