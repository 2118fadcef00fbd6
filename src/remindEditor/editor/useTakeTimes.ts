import { computed, ref, watch } from 'vue'
import { $modalOverlay } from '@/shell/popups/modalOverlay.ts'
import { callDirect } from '@/shell/phone/phoneModel.ts'
import { ToastError } from '@/shell/toast/toast.ts'
import { typedAmount } from '@/shell/touch/typedAmount.ts'
import { medicineCategoryLists } from '@/widgets/medicine/medicineCategoryLists.ts'
import type { RemindForm } from '../form/remindForm.ts'
import * as takeTimes from '../form/takeTimes.ts'
import type { TakeCount, TakeTimes } from '../form/takeTimes.ts'
import type { DoseResult } from '../sheets/SettingDose.vue'

/** The take times, their doses and the unit, with the pickers that ask for them. */
export function useTakeTimes(form: RemindForm) {
  const state = (): TakeTimes => ({ ...form, dose: form.reminderData.dose })

  function apply({ takeTimeList, takeDoseList }: Pick<TakeTimes, 'takeTimeList' | 'takeDoseList'>) {
    Object.assign(form, { takeTimeList, takeDoseList })
  }

  /** Place of the take time that the keypad is asking for; -1: none. */
  const editedIndex = ref(-1)
  const takeKeypadVisible = computed(() => editedIndex.value >= 0)
  const takeTimePickerValue = computed(() => {
    const time = form.takeTimeList[editedIndex.value]
    return !time || takeTimes.isUnset(time) ? '08:15' : time
  })

  const editTakeTime = (index: number) => (editedIndex.value = index)

  function takeTimePickConfirm(time: string) {
    const before = form.takeTimeList[editedIndex.value]
    const changed = takeTimes.changeTakeTime(state(), editedIndex.value, time)
    editedIndex.value = -1
    if (!changed) return ToastError('已存在相同时间')
    apply(changed)
    if (form.kind === 'stored' && !form.isSwithRecord && time !== before) {
      $modalOverlay.alert('若修改用药时间提醒次日生效')
    }
  }

  function addTakeTime() {
    if (form.takeTimeList.length >= takeTimes.mostTakeTimes) return ToastError('最多添加9个时间')
    const { added, ...changed } = takeTimes.addTakeTime(state())
    apply(changed)
    if (takeTimes.isUnset(added)) editTakeTime(form.takeTimeList.length - 1)
  }

  function removeTakeTime(index: number) {
    if (form.takeTimeList.length <= 1) return ToastError('至少保留一个时间')
    apply(takeTimes.removeTakeTime(state(), index))
  }

  function takeCountConfirm(wanted: TakeCount) {
    const { dose, isSameDose, ...changed } = takeTimes.takeCountConfirm(state(), wanted)
    apply(changed)
    form.isSameDose = isSameDose
    form.reminderData.dose = dose
  }

  /** The shell's answer to `isApp`: anything but "false" asks for the number of take times alone. */
  const isAppFlag = ref('false')
  const readIsApp = () => (isAppFlag.value = String(callDirect('isApp') ?? 'false'))

  const doseVisible = ref(false)
  const popupVisible = ref(false)
  const doseFormData = computed(() => ({
    count: form.takeTimeList.length,
    isSame: form.isSameDose,
    startTime: takeTimes.readTakeTimes(form.takeTimeList)[0] ?? '08:15',
    times: [...form.takeTimeList],
    keepsTimes: form.kind === 'stored',
    // Nobody has chosen the eleven hours between the first two: the third take would follow them into the night.
    ...(takeTimes.areFirst(form.takeTimeList) && { interval: 4, intervalUnit: 'hour' as const }),
  }))
  const takeInfoOpen = () => ((isAppFlag.value === 'false' ? doseVisible : popupVisible).value = true)

  /** The dose-setting sheet has reported. */
  function handleSettingDose({ type, data }: DoseResult) {
    doseVisible.value = false
    if (type === 'confirm') takeCountConfirm(data)
  }

  /** The wheel that asks for the number of take times alone has reported. */
  function pickTakeCount(count: number) {
    popupVisible.value = false
    takeCountConfirm({ count })
  }

  const onDoseRowInput = (event: Event) => (form.reminderData.dose = typedAmount(event))

  function handleDoseSupplement(value: number | string, index: number) {
    form.takeDoseList[index]!.value = value
  }

  /** The sheet that asks for the unit of a stored reminder, and for its dose along with it. */
  const unitVisible = ref(false)
  function changeUnit(dose: string, unit: string) {
    unitVisible.value = false
    if (form.isSameDose) form.reminderData.dose = dose
    form.reminderData.unit = unit
  }

  const unitArr = ref<string[]>([...medicineCategoryLists.unitArr])
  watch(
    () => form.reminderData.unit,
    (unit) => {
      if (unit && !unitArr.value.join().includes(unit)) unitArr.value.push(unit)
    },
  )

  return {
    takeKeypadVisible,
    takeTimePickerValue,
    closeKeypad: () => editTakeTime(-1),
    editTakeTime,
    takeTimePickConfirm,
    addTakeTime,
    removeTakeTime,
    isAppFlag,
    readIsApp,
    doseVisible,
    doseFormData,
    popupVisible,
    takeInfoOpen,
    handleSettingDose,
    pickTakeCount,
    onDoseRowInput,
    handleDoseSupplement,
    unitVisible,
    changeUnit,
    unitArr,
  }
}
