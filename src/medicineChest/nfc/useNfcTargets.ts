/*
 * Offers what a tag can open and keeps track of the choice. Functions with fixed targets are ready
 * at once; for the others the user's indicators, chests and cases are read as soon as this is set
 * up, and each result is merged into the list when it arrives. The selected function, its target
 * and its state are computed, so a late answer shows without further calls.
 */
import { computed, reactive, ref, shallowReactive, shallowRef } from 'vue'
import { $read } from '@/shell/backend/http.ts'
import { caseTargets, chestTargets, flagTargets, nfcFunctions } from './nfcLinks.ts'
import type { NfcFunction, Target } from './nfcLinks.ts'

type Own = 'flag' | 'medicineChest' | 'medicineCase'

async function readCases(): Promise<Target[] | undefined> {
  const [own, shared] = await Promise.all([$read('/case/caseList', { type: 1 }), $read('/case/caseList', { type: 2 })])
  // If either half is missing the whole reading counts as failed, rather than offering an
  // incomplete list.
  return own && shared && caseTargets([...own, ...shared])
}

/**
 * The keys also decide which functions need reading, since isOwn tests for them.
 */
const sources: Record<Own, () => Promise<Target[] | undefined>> = {
  flag: async () => {
    const flags = await $read('/qualitative/getFlagList')
    return flags && flagTargets(flags)
  },
  medicineChest: async () => {
    const chests = await $read('/medicine/getMedicineChestList')
    return chests && chestTargets(chests)
  },
  medicineCase: readCases,
}
const isOwn = (id: NfcFunction['id']): id is Own => id in sources

/** What can be written, and what is chosen of it. */
export function useNfcTargets() {
  const own = shallowReactive<Partial<Record<Own, Target[]>>>({})
  const loading = shallowReactive(new Set<Own>())

  const functions = computed(() =>
    nfcFunctions.map((one) => ({ ...one, targets: isOwn(one.id) ? (own[one.id] ?? []) : one.targets })),
  )
  const functionId = ref<NfcFunction['id']>('medicine-reminder')
  const selected = computed(() => functions.value.find(({ id }) => id === functionId.value)!)
  // Shallow, so that it holds the very object passed in; a deep ref would wrap it, and the
  // comparison by identity below would never match.
  const chosen = shallowRef<Target>()
  // Without a choice, or when a new reading has replaced the chosen object, the first target
  // stands in. It is undefined while the list is empty.
  const target = computed(
    () => selected.value.targets.find((each) => each === chosen.value) ?? selected.value.targets[0],
  )
  /** "ready" with an empty list: the user has none */
  const state = computed(() => {
    const { id } = selected.value
    // Targets already read count before a running or failed repeat.
    if (!isOwn(id) || own[id]) return 'ready'
    return loading.has(id) ? 'loading' : 'failed'
  })

  async function load(id: Own): Promise<void> {
    loading.add(id)
    const read = await sources[id]()
    // A failed reading stores nothing, and once loading ends that absence is what state reports as
    // "failed".
    if (read) own[id] = read
    loading.delete(id)
  }
  for (const { id } of functions.value) if (isOwn(id)) void load(id)

  function choose(id: NfcFunction['id']): void {
    functionId.value = id
    // A target belongs to one function, so switching starts again with the first of the new list.
    chosen.value = undefined
  }
  const chooseTarget = (wanted: Target): void => void (chosen.value = wanted)
  const retry = (): void => void (isOwn(functionId.value) && load(functionId.value))

  return reactive({ functions, selected, target, state, choose, chooseTarget, retry })
}
