/*
 * Backs a screen that shifts reminder times by the difference of the device's time zone and later
 * puts them back. Switching on, realigning and restoring ask for confirmation first and then run
 * inside alone, one at a time; moveAgain skips the question. They all go through move, which reads
 * the reminders, saves the changed adapter state, moves the times and reads once more to count
 * what is still out of step. The lasting state lives in tzAdapterState; state here has to be taken
 * from it again after each save.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { isYes } from '@/contract/core.ts'
import type { Remind } from '@/contract/remind.ts'
import { getDateTime } from '@/domain/dates.ts'
import { dayOfDate } from '@/domain/days.ts'
import { isLinked } from '@/domain/linkedAccount.ts'
import { canFollow, outOfStep } from '@/domain/movedTimes.ts'
import { escapeHtml } from '@/domain/text.ts'
import { movedOn, switchedOn, userInScope } from '@/domain/tzAdapter.ts'
import { $read } from '@/shell/backend/http.ts'
import { currentPhoneModel } from '@/shell/phone/phoneModel.ts'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { endMove, keepTimes, moveTimes } from '@/shell/records/moveTimes.ts'
import { accountId } from '@/shell/user/loginState.ts'
import { minute, now, today } from '@/shell/time/now.ts'
import { serverNow } from '@/shell/time/serverClock.ts'
import { ToastError, ToastSuccess } from '@/shell/toast/toast.ts'
import * as tzAdapterState from '@/shell/time/tzAdapterState.ts'
import { askMovedBefore } from './movedBefore.ts'
import { otherDaysTexts, pushedOnOtherDays } from './moveWarnings.ts'
import { deltaText, travelMembers } from './travelMembers.ts'

/** Lets the reminders of chosen people follow the traveller's clock, and come home again. */
export function useTzAdapter() {
  // A reading of the saved state, taken again by loadMembers and move. The computed values below
  // follow this ref, so a save alone does not show on the screen.
  const state = shallowRef(tzAdapterState.getState())
  const reminds = shallowRef<readonly Remind[]>()
  const hasFailed = ref(false)
  const busy = ref(false)
  const selectedUsers = ref<string[]>([])

  // The device's zone may change while the screen is open.
  const deviceDelta = computed(() => (minute.value ? tzAdapterState.getDeltaMin() : 0))
  // Reading minute makes this and the difference above be worked out again whenever minute
  // changes.
  const device = computed(() => ({
    zone: minute.value && tzAdapterState.getDeviceTzName(),
    time: getDateTime(minute.value, true),
  }))

  const adapterOn = computed(() => Boolean(state.value?.on))
  const members = computed(() => travelMembers(reminds.value ?? [], accountId()))
  // While the adapter is on this is the difference that was saved; before that it is the one that
  // switching on would apply.
  const shift = computed(() => deltaText(adapterOn.value ? (state.value!.deltaMin ?? 0) : deviceDelta.value))
  // With 60 saved and 120 on the device this is true. During a restore it stays false, because the
  // times are then on their way back and not to a new zone.
  const needRealign = computed(
    () => adapterOn.value && !state.value!.isRestoring && state.value!.deltaMin !== deviceDelta.value,
  )
  /** what a lost answer or a refusal has left behind */
  const leftBehind = computed(() => (adapterOn.value ? outOfStep(state.value!, reminds.value ?? []).length : 0))
  // Two ids of one member give one name, an id that no member has becomes 成员, and an empty list
  // reads 全部成员.
  const enabledMembersText = computed(() => {
    const users = state.value?.users ?? []
    const names = users.map((user) => members.value.find(({ ids }) => ids.includes(user))?.name ?? '成员')
    return [...new Set(names)].join('、') || '全部成员'
  })

  /** Somebody else with an account of his own may see the reminders: true also while nobody knows. */
  const hasFamily = ref(true)
  async function loadFamily(): Promise<void> {
    const users = await $read('/remind/takeUserList', {}, { isUnseen: true })
    if (users) hasFamily.value = users.some((user) => isLinked(user) && !isYes(user.isOneself))
  }

  // On failure the last list stays and only hasFailed tells. State is taken after keepTimes, so
  // that anything this call has saved is included.
  async function loadMembers(): Promise<boolean> {
    const read = await $read('/remind/getRemindList1', { clockDate: today.value }, { skipBizToast: true })
    hasFailed.value = !read
    if (!read) return false
    reminds.value = read
    keepTimes(read)
    state.value = tzAdapterState.getState()
    return true
  }

  /** Nothing changes before the reminders were read. Resolves to how many could not be moved; undefined: none was touched. */
  async function move(change: () => void): Promise<number | undefined> {
    if (!(await loadMembers())) return undefined
    change()
    // If moveTimes reports 3 failures but the second read finds 1 reminder out of step, the result
    // is 1. Only when that read fails does the 3 count. endMove must wait for 0, and state is
    // taken again after it.
    const failures = await moveTimes(reminds.value!)
    // What was done although its answer was lost is no failure.
    const left = (await loadMembers()) ? leftBehind.value : failures
    if (!left) endMove()
    state.value = tzAdapterState.getState()
    return left
  }

  // A call that comes while another runs is dropped, not queued. The finally frees the screen even
  // if the action rejects.
  async function alone(action: () => Promise<void>): Promise<void> {
    if (busy.value) return
    busy.value = true
    await action().finally(() => (busy.value = false))
  }

  // A function, so that difference, zone and time are those of the moment at which the change is
  // saved, not of the opening of the screen.
  const here = () => ({
    deltaMin: tzAdapterState.getDeltaMin(),
    tzName: tzAdapterState.getDeviceTzName(),
    applyTime: serverNow().getTime(),
    applyDate: dayOfDate(now()),
  })

  async function align(change: () => void, success: string): Promise<void> {
    const left = await move(change)
    // Undefined has to be asked for first: it is as falsy as 0 and would otherwise be told as a
    // success.
    if (left === undefined) ToastError('调整失败，请检查网络后重试')
    else if (left) ToastError(`${left} 条提醒调整失败，可稍后回到本页重试`)
    else ToastSuccess(success, 3000)
  }

  /** What belongs to the question whether the reminders of these people shall be moved, as mark-up. */
  function warningsFor(users: string[]): string {
    const moved = (reminds.value ?? []).filter((remind) => canFollow(remind) && userInScope({ users }, remind.takeUser))
    if (!moved.length) return ''
    // During a realignment takeTime may already be shifted, so the time kept in the snapshot goes
    // first. Adding the difference to a shifted time would count it twice.
    const ownTimes = ({ id, takeTime }: Remind) => tzAdapterState.getSnapshot(id) ?? takeTime
    const onOtherDays = pushedOnOtherDays(moved, ownTimes, deviceDelta.value, today.value)
    const lines = [
      ...(hasFamily.value ? ['家人手机上显示的是中国时间，请他们不要代为打卡。'] : []),
      ...otherDaysTexts(onOtherDays, currentPhoneModel()),
    ]
    // The result is put into the message as mark-up, hence the escaping of each line.
    return lines.map((line) => `<p>${escapeHtml(line)}</p>`).join('')
  }

  async function confirmOn(): Promise<void> {
    if (tzAdapterState.isDeltaZero()) {
      await $modalOverlay.alert({ message: '当前设备已在东八区，提醒时间无需调整~', confirmButtonText: '我知道了' })
      return
    }
    // The choice is demanded only if there are members to choose from. Without any, users stays
    // empty and the message speaks of 所选用药人.
    if (members.value.length && !selectedUsers.value.length) return ToastError('请至少选择一位用药人')
    const chosen = members.value.filter(({ ids }) => ids.some((id) => selectedUsers.value.includes(id)))
    const names = escapeHtml(chosen.map(({ name }) => `「${name}」`).join('、')) || '所选用药人'
    const message = `将把${names}的提醒触发时间平移${shift.value}，以跟随当地时间。<br>界面显示不变，回国后回到这里关闭即可恢复。${warningsFor(selectedUsers.value)}`
    if (!(await $modalOverlay.confirm({ message, confirmButtonText: '开启' }))) return
    await alone(async () => {
      const users = selectedUsers.value
      const movedBefore = await askMovedBefore(tzAdapterState.getDeltaMin(), users)
      // Without an answer to this question nothing has been saved or moved yet, so leaving here
      // needs no undoing.
      if (!movedBefore) return
      // For an id in both, the time from movedBefore wins over the one already kept.
      const snapshot = { ...tzAdapterState.getState()?.snapshot, ...movedBefore }
      const begin = () =>
        tzAdapterState.saveState({ ...switchedOn(tzAdapterState.getState(), here()), users, snapshot })
      await align(begin, '已按当地时间对齐提醒\n回国后记得回来关闭哦~')
    })
  }

  async function confirmRealign(): Promise<void> {
    // The people come from the saved state, not from the present selection, which plays no part
    // once the adapter is on.
    const message = `设备时区已变化，将按当前时区重新平移提醒时间，确认继续？${warningsFor(state.value?.users ?? [])}`
    if (!(await $modalOverlay.confirm({ message, confirmButtonText: '确认' }))) return
    const realign = () => {
      tzAdapterState.saveState(movedOn(tzAdapterState.getState()!, here()))
    }
    await alone(() => align(realign, '已按当前时区重新对齐'))
  }

  /** Moves what is left behind, by the same difference. */
  const moveAgain = () => alone(() => align(() => {}, '已按当地时间对齐提醒'))

  async function confirmOff(): Promise<void> {
    const message = '将把已适配用药人的提醒恢复为最初设置的时间，确认关闭？'
    if (!(await $modalOverlay.confirm({ message, confirmButtonText: '关闭' }))) return
    await alone(async () => {
      // The state is marked and not removed: move needs it to find what is left, and calls endMove
      // only when nothing is. After a partial failure the mark therefore remains for another try.
      const left = await move(() => tzAdapterState.saveState({ ...tzAdapterState.getState()!, isRestoring: true }))
      if (left === undefined) return ToastError('恢复失败，请检查网络后重试')
      if (left) return ToastError(`${left} 条提醒恢复失败，可稍后回到本页重试`)
      chooseCompany()
      ToastSuccess('已恢复原时间')
    })
  }

  /** Whoever has a phone of his own is at home until the traveller says otherwise. */
  const chooseCompany = () =>
    (selectedUsers.value = members.value.flatMap(({ ids, isOnHisOwn }) => (isOnHisOwn ? [] : ids)))
  // Each successful load while the adapter is off sets the selection anew, replacing what was
  // picked by hand.
  const load = async () => void ((await loadMembers()) && !adapterOn.value && chooseCompany())

  void load()
  void loadFamily()
  // Refs are unwrapped in here, so users read screen.busy without .value; taking members out by
  // destructuring would lose their updates.
  return reactive({
    state,
    reminds,
    hasFailed,
    busy,
    selectedUsers,
    device,
    adapterOn,
    members,
    shift,
    needRealign,
    leftBehind,
    enabledMembersText,
    load,
    confirmOn,
    confirmRealign,
    moveAgain,
    confirmOff,
  })
}
