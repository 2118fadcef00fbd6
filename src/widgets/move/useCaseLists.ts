/*
 * Holds the user's own cases and those shared with him in one list, each entry tagged with its
 * origin, and shows those of the chosen tag. Opening resets the tag and the chosen id at once,
 * then reads both lists side by side.
 */
import { computed, ref } from 'vue'
import type { Case } from '@/contract/case.ts'
import type { Id } from '@/contract/core.ts'
import { $read } from '@/shell/backend/http.ts'

/** 1: created by the user; 2: shared with him */
type Tag = 1 | 2

/** The cases that notes can be filed under. */
export function useCaseLists() {
  const cases = ref<(Case & { tag: Tag })[]>([])
  const tag = ref<Tag>(1)
  const chosenId = ref<Id>()
  const isRead = ref(false)
  let openings = 0

  const shownCases = computed(() => cases.value.filter((entry) => entry.tag === tag.value))

  async function open(caseId?: Id) {
    const mine = ++openings
    chosenId.value = caseId
    tag.value = 1
    const [own, shared] = await Promise.all([
      $read('/case/caseList', { type: 1 }),
      $read('/case/caseList', { type: 2 }),
    ])
    // A reply that a later opening has overtaken is dropped. If either list fails, the old cases
    // stay and isRead keeps its value, so half a result never shows.
    if (mine !== openings || !own || !shared) return
    const tagged = (list: Case[], of: Tag) => list.map((entry) => ({ ...entry, tag: of }))
    cases.value = [...tagged(own, 1), ...tagged(shared, 2)]
    isRead.value = true
  }

  return { tag, chosenId, isRead, shownCases, open }
}
