import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { logCase } from '@/shell/records/activityLog.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { today } from '@/shell/time/now.ts'
import { localStore } from '@/shell/state/storage.ts'
import { remindScreen } from '@/shell/state/tellScreens.ts'
import { applyFilter, monthGroups, personsOf, readFilter, toListed } from './caseFilter.ts'
import type { CaseKind, CaseListFilter, ListedCase, Person } from './caseFilter.ts'

const readLists = async (content: string) => {
  const [own, shared] = await Promise.all(
    ([1, 2] as const).map((type) => $read('/case/caseList', content ? { type, content } : { type })),
  )
  return own && shared ? toListed(own, shared) : undefined
}

/** Old cases have no members, not even their owner: whoever opens them would have no rights there. Each is tried once a run. */
const repaired = new Set<number>()
async function bindOwners(cases: readonly ListedCase[]): Promise<void> {
  for (const { id: caseId, kind, userList, createBy, caseName, nickName } of cases) {
    if (kind !== 1 || userList?.length || repaired.has(caseId)) continue
    repaired.add(caseId)
    const response = await $post('/case/caseBindUser', { caseId, userId: createBy, userRuler: 1 }).catch(
      () => undefined,
    )
    if (isSuccess(response?.data))
      logCase(caseId, 'created', { operatorName: createBy, text: caseName, caseUser: nickName })
  }
}

/** The cases of the tab: the user's own and those that others share with him, searched, filtered and in order. */
export function useCaseList() {
  const content = ref('')
  const tab = ref<CaseKind>(1)
  const cases = shallowRef<ListedCase[]>()
  const persons = shallowRef<Person[]>([])
  const hasFailed = ref(false)
  const chosenFilter = shallowRef(readFilter(localStore.readJson('caseList')))
  let latest = 0

  /** Only the newest reading is shown; after a failure the cases before it stay. */
  async function getCaseList(): Promise<void> {
    const mine = ++latest
    const text = content.value
    const read = await readLists(text)
    if (mine !== latest) return
    hasFailed.value = !read
    if (!read) return remindScreen('cases')
    if (!text) persons.value = personsOf(read)
    cases.value = read
    if (!text) void bindOwners(read)
  }

  /** What has changed may concern cases that the search leaves out. */
  async function reload(): Promise<void> {
    if (content.value) void readLists('').then((all) => all && (persons.value = personsOf(all)))
    await getCaseList()
  }

  watch(content, getCaseList)

  const applied = computed(() => applyFilter(chosenFilter.value, cases.value ?? [], persons.value, today.value))
  const ofKind = (kind: CaseKind) => applied.value.filtered.filter((one) => one.kind === kind)
  const shown = computed(() => ofKind(tab.value))
  const isFiltered = computed(() => Boolean(applied.value.filter.username || applied.value.filter.status))
  /** cases of the tab that the filter leaves out */
  const hiddenCount = computed(
    () => (cases.value ?? []).filter(({ kind }) => kind === tab.value).length - shown.value.length,
  )

  function screenConfirm(filter: CaseListFilter): void {
    chosenFilter.value = filter
    localStore.writeJson('caseList', applied.value.filter)
  }

  return reactive({
    content,
    tab,
    cases,
    persons,
    hasFailed,
    reload,
    getCaseList,
    screenConfirm,
    shown,
    isFiltered,
    hiddenCount,
    filter: computed(() => applied.value.filter),
    groups: computed(() => monthGroups(shown.value)),
    counts: computed(() => ({ 1: ofKind(1).length, 2: ofKind(2).length })),
  })
}
export type CaseList = ReturnType<typeof useCaseList>
