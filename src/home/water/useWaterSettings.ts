import { computed, ref, watch } from 'vue'
import { isSuccess, sameId } from '@/contract/core.ts'
import type { Id } from '@/contract/core.ts'
import type { Drink } from '@/contract/drink.ts'
import { drinkTimesOf, newDrink, takeNumOf } from '@/domain/water.ts'
import { $get, $post, BizError, postUnseen } from '@/shell/backend/http.ts'
import { useWayOut } from '@/shell/popups/backQuestion.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { today } from '@/shell/time/now.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import type { Places } from '@/shell/phoneEntries/entries.ts'
import { attempt } from '@/shell/phone/nativeAnswers.ts'
import * as nativeBridge from '@/shell/phone/nativeBridge.ts'
import { installCallback } from '@/shell/phone/nativeCallbacks.ts'
import { askNotificationPermission } from '@/shell/phone/notificationPermission.ts'
import { callDirect } from '@/shell/phone/phoneModel.ts'
import { refreshWidgetCard } from '@/shell/phone/shellCalls.ts'
import { waterEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import { useDrinkTimes } from './useDrinkTimes.ts'
import type { SettingMember } from './useWaterSheet.ts'

export interface SettingsHost {
  isOpen: () => boolean
  members: () => readonly SettingMember[]
  /** a save goes ahead with these members */
  saveMembers: (ids: Id[]) => void
  refreshWater: (changes: Partial<Drink>) => void
  cancelWater: () => void
}

const bizMsgOf = (error: unknown) => (error instanceof BizError ? error.bizMsg : undefined)

/** The user's own water settings: what is stored when they open, and what a save makes of record and phone. */
export function useWaterSettings(host: SettingsHost) {
  const store = useAppStore()
  const times = useDrinkTimes()
  const { timeList, remindCount } = times

  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  /** why they could not be read, in the backend's words */
  const refusedText = ref('')
  /** the stored record; none yet: the first save makes it */
  let stored: Partial<Drink> = {}
  const activeIndex = ref('1')
  /** "2" calendar, "3" app */
  const checkVal = ref<string[]>([])
  const selectedMemberIds = ref<Id[]>([])
  let memberTouched = false
  const isSaving = ref(false)

  const formText = computed(() => JSON.stringify([timeList.value, activeIndex.value, [...checkVal.value].sort()]))
  const memberText = computed(() => selectedMemberIds.value.map(String).sort().join())
  /** as they were loaded or saved last */
  const savedSnapshot = ref({ form: '', members: '' })
  const isDirty = computed(
    () =>
      state.value === 'ready' &&
      (savedSnapshot.value.form !== formText.value || savedSnapshot.value.members !== memberText.value),
  )
  const takeSnapshot = () => void (savedSnapshot.value = { form: formText.value, members: memberText.value })

  function syncMembers(): void {
    selectedMemberIds.value = host
      .members()
      .filter(({ isSelect }) => isSelect)
      .map(({ member }) => member.id)
    savedSnapshot.value = { ...savedSnapshot.value, members: memberText.value }
  }
  watch(host.members, () => memberTouched || syncMembers())

  /** A save has begun, and not succeeded: the phone may lack its entries although nothing was changed. */
  let isUnsaved = false
  const settings = {
    isChanged: () => isUnsaved || isDirty.value,
    forget: () => void (isUnsaved = false),
    isSaving: () => isSaving.value,
  }
  const { leave, isWaiting } = useWayOut(() => settings, host.isOpen)

  let showing = 0
  /** Each opening shows what is stored, and changes nothing of it. */
  async function open(): Promise<void> {
    if (isWaiting()) return
    settings.forget()
    const own = ++showing
    state.value = 'loading'
    memberTouched = times.deleteMode.value = false
    installCallback('getOpenBack', cancelEdit)
    syncMembers()
    const reply = await $get('/drink/getDrinkInfo', { clockDate: today.value }).catch(() => undefined)
    if (own !== showing) return
    if (!isSuccess(reply)) {
      refusedText.value = reply?.msg ?? ''
      return void (state.value = 'failed')
    }
    const drink = reply.data
    stored = drink ?? {}
    const { avatar, remindWay, ...shown } = drink ?? newDrink
    times.setTimes(drinkTimesOf(shown))
    activeIndex.value = avatar || '1'
    // Android has no reminders of the app: those that another phone has made end with the next save.
    checkVal.value = remindWay.split(';').filter((way) => way && way !== '0' && !(way === '3' && store.isAndroid))
    state.value = 'ready'
    takeSnapshot()
  }

  function toggleMember({ member, locked }: SettingMember): void {
    if (locked) return
    memberTouched = true
    const others = selectedMemberIds.value.filter((id) => !sameId(id, member.id))
    selectedMemberIds.value = others.length < selectedMemberIds.value.length ? others : [...others, member.id]
  }

  /** Whoever wants to be reminded by the app has to allow it. The way stays chosen: a save tells what is missing. */
  async function toggleWay(way: '2' | '3'): Promise<void> {
    const isOff = checkVal.value.includes(way)
    checkVal.value = isOff ? checkVal.value.filter((other) => other !== way) : [...checkVal.value, way]
    if (isOff || way !== '3' || (await askNotificationPermission()) !== 'denied') return
    if (store.isOpenHarmony) attempt(nativeBridge.requestNotificationsPermission)
    else if (!store.isIOS) attempt(nativeBridge.jumpPermissionSettings)
    ToastSuccess('暂无应用通知权限，请前往设置开启权限！')
  }

  async function changeEdit(): Promise<void> {
    if (isSaving.value || state.value !== 'ready') return
    isSaving.value = true
    if (checkVal.value.length || (await wantsNoReminder())) await save()
    isSaving.value = false
  }

  const wantsNoReminder = () => $modalOverlay.confirm('取消提醒将会同时删除历史设置的喝水提醒哦')

  async function save(): Promise<void> {
    isUnsaved = true
    host.saveMembers([...selectedMemberIds.value])
    const form = {
      drinkTime: timeList.value.map(({ value }) => value).join(';'),
      drinkTimeCheckList: timeList.value.map(({ isSelect }) => (isSelect ? '1' : '0')).join(';'),
      avatar: activeIndex.value,
      remindWay: checkVal.value.join(';'),
    }
    const snapshot = { form: formText.value, members: memberText.value }
    const isNew = stored.id === undefined
    if (isNew && !(await makeRecord())) return

    let changes: Partial<Drink> = form
    let refusal: string | undefined
    const { saved, places } = await replaceEntries([waterEntries({ ...stored, ...form })], {
      isEnough: ({ calendar = 'made', local = 'made' }) => calendar === 'made' && local === 'made',
      save: ([ids]) => {
        changes = { ...form, ...ids, id: stored.id! }
        const request = $post('/drink/updateDrink', { ...changes, id: changes.id! })
        request.then(
          ({ data }) => (refusal = data.msg),
          (error) => (refusal = bizMsgOf(error)),
        )
        return savedBy(request)
      },
    })
    if (saved === 'notSaved') return tellRefusal(places[0] ?? {})
    if (saved !== 'stored') return tellFailure(refusal)

    recordTarget()
    stored = { ...stored, ...changes }
    savedSnapshot.value = snapshot
    settings.forget()
    ToastSuccess(isNew ? '保存成功' : '修改成功')
    tellShell('complete')
    host.refreshWater(changes)
    // The shell may have a card for doses and one for water.
    refreshWidgetCard()
    refreshWidgetCard('water')
  }

  /** An account has one record. Where another phone has just made it, that one comes back. */
  async function makeRecord(): Promise<boolean> {
    const reply = await $post('/drink/addDrink', newDrink).then(
      ({ data }) => data,
      (error) => tellFailure(bizMsgOf(error)),
    )
    if (!reply) return false
    if (!isSuccess(reply)) tellFailure(reply.msg)
    else stored = { ...reply.data, drinkTimeCheckList: undefined }
    return isSuccess(reply)
  }

  /** Without a network the phone has said so already. */
  const tellFailure = (message?: string) => void (navigator.onLine && ToastError(message || '保存失败，请重试'))

  function tellRefusal({ calendar = 'made', local }: Places): void {
    if (calendar === 'noPermission') ToastSuccess('暂无日历权限，请前往设置开启权限！')
    else if (calendar !== 'made') ToastSuccess('日历创建失败！')
    else if (local === 'noPermission') ToastSuccess('暂无应用通知权限，请前往设置开启权限！')
    else ToastSuccess('应用提醒最多只能创建30条，创建失败！')
  }

  /** Today counts by the new times as well. */
  function recordTarget(): void {
    if (remindCount.value === takeNumOf({ drinkTimeCheckList: stored.drinkTimeCheckList ?? '' })) return
    void postUnseen('/drink/drinkTargetRecord', { drinkId: stored.id!, drinkTarget: remindCount.value })
  }

  function tellShell(action: 'complete' | 'cancel'): void {
    if (store.isHOM) callDirect('drinkSettingDone', { action })
  }

  /** The cross, and a tap beside the sheet. */
  const requestClose = () => leave(cancelEdit)

  function cancelEdit(): void {
    // A touched tag closes the settings under it.
    times.keypad.value = undefined
    tellShell('cancel')
    host.cancelWater()
  }

  return {
    times,
    state,
    refusedText,
    activeIndex,
    checkVal,
    selectedMemberIds,
    isSaving,
    open,
    toggleMember,
    toggleWay,
    changeEdit,
    requestClose,
  }
}
