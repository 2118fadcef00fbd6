import { computed, onActivated, onMounted, ref, watch } from 'vue'
import { onBeforeRouteLeave, useRoute } from 'vue-router'
import type { Id } from '@/contract/core.ts'
import { getKeyboardState } from '@/shell/touch/keyboardState.ts'
import { onOthersChange } from '@/shell/screen/onSeenAgain.ts'
import { loginDecided } from '@/shell/login/startLogin.ts'
import { $routPush, $routReplace, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { isTold, tellScreens } from '@/shell/state/tellScreens.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import { hiddenCategories, shownCategories, standardStatus } from '../list/listOrder.ts'
import type { ListStatus } from '../list/listOrder.ts'
import { useCategories } from './useCategories.ts'
import { useLists } from './useLists.ts'
import { useRecords } from './useRecords.ts'
import { useSearch } from './useSearch.ts'
import { allTab, useTabs } from './useTabs.ts'

const path = '/virtualMedicine'
const otherTabs = ['/remindMeds', '/healthCalendar', '/medicalRecord', '/my']

/** The backend shows a change with a delay. */
const settles = 1000

/** What the medicine chest shows, and when it reads it. */
export function useChestHome() {
  const records = useRecords()
  const tabs = useTabs(records)
  const setStatus = ref<ListStatus>(localStore.readJson('setStatus') ?? { ...standardStatus })
  const search = useSearch(() => tabs.shown.value.id === allTab)
  const lists = useLists(records, tabs, search, setStatus)
  const categories = useCategories(records, tabs, lists, setStatus)

  function changeStatus(status: ListStatus): void {
    setStatus.value = status
    localStore.writeJson('setStatus', status)
  }

  /** To the grid, or back to the list. */
  function changeView(isView: boolean): void {
    const { isContent } = setStatus.value
    const isOfGrid = isContent === shownCategories || isContent === hiddenCategories
    changeStatus({ ...setStatus.value, isView, isContent: !isView && isOfGrid ? standardStatus.isContent : isContent })
  }

  const readShown = async (): Promise<boolean> => {
    const chest = tabs.sharedChest.value
    return !chest || records.readSharedChest(chest.id)
  }

  /** Shows another tab: at once where its medicines are known. */
  function choose(id: Id): void {
    tabs.choose(id)
    lists.rebuild()
    if (setStatus.value.isContent === hiddenCategories) changeStatus({ ...setStatus.value, isContent: shownCategories })
    void readShown()
  }

  /** the login whose medicines are shown */
  let shownToken: string | null = null
  const isLoggedOut = ref(false)

  /** Chests, medicines and reminders; categories as well when something has changed. False: part of it is not known. */
  async function read(withCategories: boolean): Promise<boolean> {
    await loginDecided()
    const token = localStore.known('token')
    isLoggedOut.value = !token
    if (!token) return false
    if (token !== shownToken) records.forget()
    shownToken = token
    const wanted = [records.chests.read(), records.medicines.read(), records.reminds.read()]
    if (withCategories || !records.categories.data) {
      wanted.push(records.categories.read(), categories.readHidden())
      void records.advice.read()
    }
    const areRead = await Promise.all(wanted)
    return (await readShown()) && areRead.every(Boolean)
  }

  /** Everything anew, after a change. */
  async function reload(): Promise<void> {
    if (!(await read(true))) tellScreens('chest')
    lists.rebuild()
    void search.ask()
  }
  async function loadTop(): Promise<void> {
    await new Promise((resolve) => window.setTimeout(resolve, settles))
    await reload()
  }

  /** There is nothing to show, because it could not be read. */
  const hasFailed = computed(() => {
    const chest = tabs.sharedChest.value
    const sources = chest
      ? [records.sharedChest(chest.id)]
      : [records.medicines, setStatus.value.isView ? records.categories : undefined]
    return isLoggedOut.value || sources.some((source) => source?.hasFailed && !source.data)
  })
  /** Without a login nothing can be read: the first screen finds one. */
  const retry = () => (isLoggedOut.value ? $routPush('/') : reload())

  onMounted(() => {
    addRecord('药箱')
    getKeyboardState()
  })
  onActivated(() => {
    localStore.remove('medicineId')
    tabs.follow()
    if (isTold('chest')) void reload()
    else void read(false)
  })
  onOthersChange(reload)
  // The shell has brought a login late, or a visitor has registered.
  const store = useAppStore()
  watch(
    () => store.bindRefreshTick,
    () => router.currentRoute.value.path === path && localStore.get('token') !== shownToken && void reload(),
  )
  onBeforeRouteLeave((to) => {
    if (otherTabs.includes(to.path)) localStore.remove('setStatus')
  })

  /** A tag opens its chest each time it is touched; then the address forgets it. */
  const route = useRoute()
  watch(
    () => (route.path === path ? route.query.medicineInfo : undefined),
    (chest) => {
      if (typeof chest !== 'string') return
      choose(idIn(chest))
      void $routReplace(path)
    },
    { immediate: true },
  )

  return {
    records,
    tabs,
    setStatus,
    changeStatus,
    changeView,
    search,
    lists,
    categories,
    hasFailed,
    retry,
    choose,
    reload,
    loadTop,
  }
}
export type ChestHome = ReturnType<typeof useChestHome>

/** The id of the chest that a tag names; all medicines where it can't be read. */
function idIn(medicineInfo: string): Id {
  try {
    const { id } = JSON.parse(medicineInfo) as { id?: unknown }
    return typeof id === 'number' || typeof id === 'string' ? id : allTab
  } catch {
    return allTab
  }
}
