import { computed, reactive, ref, shallowRef } from 'vue'
import type { PushSwitchInfo } from '@/contract/push.ts'
import { $post } from '@/shell/backend/http.ts'
import { savedBy } from '@/shell/phoneEntries/storeIds.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { isOff, readSwitches } from '../check/pushSwitches.ts'
import { followLater, followSwitch } from './followSwitch.ts'
import { allTurned, noRecord, switchNames, turned } from './switchRules.ts'
import type { SwitchName } from './switchRules.ts'

/** The notification switches: they show what is stored, and the phone follows only then. */
export function usePushSwitches() {
  /** undefined: not read */
  const stored = shallowRef<PushSwitchInfo>()
  const hasFailed = ref(false)
  const isSaving = ref(false)

  let following = Promise.resolve()

  async function load(): Promise<void> {
    hasFailed.value = false
    const read = await readSwitches()
    if (read !== undefined) stored.value = read ?? noRecord
    hasFailed.value = read === undefined
  }

  const isOn = (name: SwitchName) => stored.value !== undefined && !isOff(stored.value[name])
  const areAllOff = computed(() => !switchNames.some(isOn))

  /** Resolves to whether medicines are reminded of, once that has changed. */
  async function save(next: PushSwitchInfo): Promise<boolean | undefined> {
    const before = isOn('remindOneSwitch')
    const saved = await savedBy($post('/push/changeSwitch', next), ToastError)
    if (saved === 'stored') stored.value = next
    // It may have been stored all the same.
    else if (saved === 'unknown') await load()
    const after = isOn('remindOneSwitch')
    return after === before ? undefined : after
  }

  async function change(next: (switches: PushSwitchInfo) => PushSwitchInfo, isOffFollowed = true): Promise<void> {
    if (!stored.value) return ToastError('开关状态加载中，请稍后再试')
    if (isSaving.value) return
    isSaving.value = true
    const wanted = next(stored.value)
    const turnsOn = !isOff(wanted.remindOneSwitch)
    // Should the application end before the phone has followed, the home screen sees to it.
    if (turnsOn !== isOn('remindOneSwitch') && (turnsOn || isOffFollowed)) followLater()
    const isReminded = await save(wanted)
    isSaving.value = false
    // A phone can take its time. What it is asked next comes after that.
    if (isReminded || (isReminded === false && isOffFollowed))
      following = following.then(() => followSwitch(isReminded))
  }

  const onSwitch = (name: SwitchName, isOn: boolean) => change((switches) => turned(switches, name, isOn))
  /** Switching everything off leaves the phone's own reminders as they are. */
  const closePushStatus = () => change((switches) => allTurned(switches, areAllOff.value), false)

  void load()
  return reactive({ stored, hasFailed, isSaving, areAllOff, load, isOn, onSwitch, closePushStatus })
}
