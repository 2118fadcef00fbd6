import { onActivated, onBeforeUnmount, onDeactivated, onMounted, shallowReactive, shallowRef } from 'vue'
import type { Case } from '@/contract/case.ts'
import type { Remind, RemindBody } from '@/contract/remind.ts'

/** What the tour needs of the screens that it leads through, and no tap can do. */

export interface Editor {
  /** what the form would store, and for whom */
  remind: () => RemindBody
  /** the sections that miss something */
  stepMissing: () => Partial<Record<string, boolean>>
  /** Keeps a section in focus, until the tour lets go of it. */
  lightSection: (id: string | undefined) => void
  setLongTerm: () => void
}

interface Stored {
  remind: Remind
  member: { nickName?: string; isInvited: boolean }
  case: Case
}

export const offers = shallowReactive<{ editor?: Editor }>({})

/** Offers what a form can do, while it is shown. */
export function offerToTour<Name extends keyof typeof offers>(
  name: Name,
  offer: NonNullable<(typeof offers)[Name]>,
): void {
  const give = () => (offers[name] = offer)
  const take = () => offers[name] === offer && delete offers[name]
  onMounted(give)
  onActivated(give)
  onDeactivated(take)
  onBeforeUnmount(take)
}

/** What was stored last. */
export const told = shallowRef<Partial<Stored>>({})

/** Tells the tour that something is stored: by whoever has stored it, once its form is done. */
export function tellTour<Kind extends keyof Stored>(kind: Kind, record: Stored[Kind]): void {
  told.value = { [kind]: record }
}
