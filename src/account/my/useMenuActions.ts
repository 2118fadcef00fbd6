import { onActivated, shallowRef } from 'vue'
import { isSuccess } from '@/contract/core.ts'
import { enterElderMode } from '@/widgets/elder/enterElderMode.ts'
import { $post } from '@/shell/backend/http.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { callDirect } from '@/shell/phone/phoneModel.ts'
import { rateApp } from '@/shell/phone/shellCalls.ts'
import { $routPush } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { addRecord } from '@/shell/backend/usage.ts'
import type { MenuEntry } from './myMenu.ts'

/** What the entries of the "my" tab do that open no screen of the application. */
export function useMenuActions() {
  const store = useAppStore()
  /** a newer application can be had, by the rule of the offer at the start */
  const hasUpdate = shallowRef(false)
  let isRefresh = false
  function lookForUpdate(): void {
    isRefresh = localStore.get('updateVersion') === 'yes'
    hasUpdate.value = isRefresh && String(callDirect('isApp') ?? 'false') === 'false'
  }
  onActivated(lookForUpdate)

  /** The account of the Huawei watch becomes this one. */
  async function setSyncAccount(): Promise<void> {
    const huaweiId = localStore.known('huaweiId')
    if (!huaweiId) return ToastSuccess('请先用华为账号登录')
    const response = await $post('/remind/syncAccount', {}, { huaweiId }).catch(() => undefined)
    if (!response) return
    if (isSuccess(response.data)) ToastSuccess('同步成功')
    else ToastError(response.data.msg)
  }

  const actions: Record<NonNullable<MenuEntry['action']>, () => unknown> = {
    sync: setSyncAccount,
    cards: () => (store.isHOM ? $routPush('/card') : nativeBridge.openWidgetCardListPage()),
    elderMode: enterElderMode,
    water: () => callDirect('jumpDrink'),
    share: () => callDirect('shareApp'),
    services: () => callDirect('jumpNucleicAcids'),
    rate: rateApp,
  }

  function open({ path = '', action, record }: MenuEntry): void {
    if (record) addRecord(record)
    if (action) return void actions[action]()
    // The knowledge screens read their lists anew only after a change.
    if (path === '/findMedicine') localStore.remove('findRefresh')
    void $routPush(path === '/setting' && isRefresh ? '/setting?isRefresh=true' : path)
  }

  return { open, hasUpdate, lookForUpdate }
}
