import { computed, nextTick, watch } from 'vue'
import type { Doses } from '@/widgets/doses/useDoses.ts'
import type { TimeGroup } from './timeGroups.ts'

interface Shown {
  currenTime: string
  doses: Pick<Doses, 'isQuiet'>
  foldClocked?: boolean
}

/**
 * The groups of a day's doses, each of which keeps its place until the hand rests. `build` gets those that stood there
 * before; `all` lists them.
 */
export function useHeldGroups<Groups>(
  shown: Readonly<Shown>,
  build: (before?: Groups) => Groups,
  all: (groups: Groups) => readonly TimeGroup[],
) {
  const takenIn = (groups: Groups) =>
    new Set(all(groups).flatMap(({ rows }) => rows.filter(({ slot }) => slot.isSelect).map(({ key }) => key)))

  const standing = computed<{ view: string; groups: Groups; taken: ReadonlySet<string> }>((before) => {
    const view = `${shown.currenTime} ${shown.foldClocked}`
    if (!shown.doses.isQuiet.value && before?.view === view) return { ...before, groups: build(before.groups) }
    const groups = build()
    return { view, groups, taken: takenIn(groups) }
  })
  /** keys of the doses that were taken since the hand is at work */
  const held = computed(() => {
    const { groups, taken } = standing.value
    return new Set([...takenIn(groups)].filter((key) => !taken.has(key)))
  })

  let isMoving = false
  watch(shown.doses.isQuiet, async (isQuiet) => {
    isMoving = isQuiet
    await nextTick()
    isMoving = false
  })

  return { groups: computed(() => standing.value.groups), held, isMoving: () => isMoving }
}
