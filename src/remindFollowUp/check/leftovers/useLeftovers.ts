import { reactive, ref, shallowRef } from 'vue'
import { sameId } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { localIdList, remindsHere } from '@/domain/remindPhone.ts'
import { $post, $read } from '@/shell/backend/http.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { today } from '@/shell/time/now.ts'
import { replaceEntries, savedBy } from '@/shell/phoneEntries/entries.ts'
import {
  listLocalReminders,
  localIdsHere,
  otherLocalIds,
  removeLocalReminder,
} from '@/shell/phoneEntries/localReminders.ts'
import { remindEntries } from '@/shell/phoneEntries/wantedEntries.ts'
import { tellScreens } from '@/shell/state/tellScreens.ts'
import { ToastSuccess } from '@/shell/toast/toast.ts'
import { displayTakeTimeString } from '@/shell/time/tzAdapterState.ts'
import { thisPhone } from '../thisPhone.ts'
import { findLeftovers, withoutId } from './findLeftovers.ts'
import type { Leftover } from './findLeftovers.ts'

const readDrink = () => $read('/drink/getDrinkInfo', { clockDate: today.value })

/** What the phone and the records have left of each other, and its removal. */
export function useLeftovers() {
  const status = ref<'loading' | 'failed' | 'done'>('loading')
  const rows = shallowRef<readonly Leftover[]>([])
  const isDeleting = ref(false)
  /** the reminders that this phone should hold */
  let own: readonly Remind[] = []

  async function load(): Promise<void> {
    status.value = 'loading'
    const [reminds, drink, list] = await Promise.all([
      $read('/remind/getRemindList1', { clockDate: today.value }),
      readDrink(),
      listLocalReminders(),
    ])
    if (!reminds || drink === undefined || !list) {
      status.value = 'failed'
      return
    }
    own = reminds.filter((remind) => remindsHere(remind, thisPhone().account))
    // As they were set, also abroad.
    const shown = reminds.map((remind) => ({
      ...remind,
      takeTime: displayTakeTimeString(remind.takeTime, remind.takeUser),
    }))
    rows.value = findLeftovers({
      reminds: shown,
      drink,
      list,
      phone: thisPhone(),
      idsOf: localIdsHere,
      others: otherLocalIds(),
    })
    status.value = 'done'
  }

  /**
   * The server pushes nothing while a reminder has a native id left: so all of them go, and whatever else of it the phone holds.
   * An id may come from an older phone, though, and name another medicine's reminder in this one. Resolves to whether it is stored.
   */
  async function leaveToServer({ id }: Remind): Promise<boolean> {
    const remind = await $read('/remind/findRemind', { remindId: id })
    if (!remind) return false
    const held = [...localIdsHere(remind), ...localIdList(remind.localhostId)]
    const { saved } = await replaceEntries([remindEntries(remind, { only: 'local', isLocal: false })])
    if (saved !== 'stored') return false
    const others = [...otherLocalIds(), ...own.filter((other) => !sameId(other.id, id)).flatMap(localIdsHere)]
    for (const each of new Set(held)) if (!others.includes(each)) removeLocalReminder(each)
    tellScreens('reminders')
    return true
  }

  async function forgetWater(id: string): Promise<boolean> {
    const drink = await readDrink()
    if (!drink) return false
    const { clockList: _cups, ...settings } = drink
    return (await savedBy($post('/drink/updateDrink', { ...settings, ...withoutId(drink, id) }))) === 'stored'
  }

  /** The record first: what the phone has lost may be the last that reminds of it. */
  async function remove({ localhostId, owner }: Leftover): Promise<boolean> {
    if (owner && !(await (owner === 'water' ? forgetWater(localhostId) : leaveToServer(owner)))) return false
    removeLocalReminder(localhostId)
    const isGone = (row: Leftover) =>
      row.localhostId === localhostId || (typeof owner === 'object' && row.owner === owner)
    rows.value = rows.value.filter((row) => !isGone(row))
    return true
  }

  async function messageDeleteSystemReminder(row: Leftover): Promise<void> {
    if (isDeleting.value) return
    isDeleting.value = true
    const question =
      row.kind === 'missing' ? '删除后这条记录改为推送提醒，是否删除?' : '删除后手机上这条提醒不会再响，是否删除?'
    const isSure = await $modalOverlay.confirm(question)
    if (isSure) ToastSuccess((await remove(row)) ? '应用提醒删除成功！' : '删除失败，请稍后重试')
    isDeleting.value = false
  }

  void load()
  return reactive({ status, rows, isDeleting, load, messageDeleteSystemReminder })
}
